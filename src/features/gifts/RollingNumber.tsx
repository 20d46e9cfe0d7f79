/*
 * Counts by writing into the DOM, so no frame of it costs a render. The span is rendered empty,
 * and a layout effect fills it before the browser paints: at once if nothing changes or stillness
 * is wanted, otherwise frame by frame.
 */
import { useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';

interface RollingNumberProps {
  value: number;
  /** Stands before the number */
  sign: string;
  duration?: number;
  /** Lets each increase rise from the number and fade. */
  showsIncrease?: boolean;
  class?: string;
  style?: Record<string, string>;
}

const MOST_INCREASES = 3;
const swelling: Keyframe[] = [
  { scale: 1, easing: 'cubic-bezier(.215,.61,.355,1)' },
  { scale: 1.4, offset: 0.45, easing: 'cubic-bezier(.55,.055,.675,.19)' },
  { scale: 1 },
];

/** A number that counts to its new value and swells while it does. */
export function RollingNumber({ value, sign, duration = 400, showsIncrease, class: className = '', style }: RollingNumberProps) {
  const frame = useRef<HTMLSpanElement>(null);
  const text = useRef<HTMLSpanElement>(null);
  // Holds the number on the screen, not the last value asked for. If a count from 10 to 20 is
  // interrupted at 17, the next one starts at 17.
  const shown = useRef(value);
  const target = Math.max(0, value);

  useLayoutEffect(() => {
    const element = text.current!;
    const from = shown.current;
    const write = (number: number) => {
      shown.current = number;
      element.textContent = `${sign}${number}`;
    };
    if (from === target || wantsStillness()) return write(target);
    element.animate(swelling, duration);
    if (showsIncrease && target > from) rise(frame.current!, element, `+${target - from}`);
    let request = 0;
    const begin = performance.now();
    const step = (now: number) => {
      const share = Math.min((now - begin) / duration, 1);
      // Fast at first, then slower: from 0 to 80, half the time gives 1 - 0.5 ** 3 = 0.875, so 70.
      // The share ends at exactly 1, so the last number written is the target.
      write(Math.round(from + (target - from) * (1 - (1 - share) ** 3)));
      if (share < 1) request = requestAnimationFrame(step);
    };
    request = requestAnimationFrame(step);
    return () => cancelAnimationFrame(request);
  }, [target]);

  return (
    <span ref={frame} dir="ltr" class="relative inline-block">
      <span ref={text} class={`inline-block ${className}`} style={style} />
    </span>
  );
}

/**
 * The shallow clone takes over the classes and style of the number but not its text. With three
 * labels still in flight, the oldest makes room for the new one.
 */
function rise(frame: HTMLElement, like: HTMLElement, text: string): void {
  const labels = frame.querySelectorAll('[data-increase]');
  if (labels.length >= MOST_INCREASES) labels[0]!.remove();
  const label = like.cloneNode() as HTMLElement;
  label.dataset.increase = '';
  label.textContent = text;
  label.classList.add('absolute', 'end-0', '-top-3.5', 'text-sm');
  frame.append(label);
  const flight = label.animate({ opacity: [1, 0], translate: ['0 0', '0 -75%'] }, { duration: 500, easing: 'ease-out' });
  flight.onfinish = () => label.remove();
}
