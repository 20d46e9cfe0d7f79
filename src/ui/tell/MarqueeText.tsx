/*
 * Measures a line against its box and, when it is too long, draws a second copy behind it and
 * moves both in an endless loop. Each change of size measures again; the result decides both the
 * markup and whether an animation runs.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { useLayoutEffect, useRef } from 'preact/hooks';
import { wantsStillness } from '#ui/motion';

/** Between the end and the next beginning, in pixels */
const GAP = 40;

interface MarqueeTextProps {
  /** Pixels a second */
  speed?: number;
  /** Milliseconds that it stands still at each beginning */
  pause?: number;
  class?: string;
  children: ComponentChildren;
}

/** One line that runs through when it is too long for its place, in the direction in which it is read. */
export function MarqueeText({ speed = 50, pause = 1500, class: className = '', children }: MarqueeTextProps) {
  const box = useRef<HTMLDivElement>(null);
  const line = useRef<HTMLSpanElement>(null);
  const runs = useSignal(false);

  useLayoutEffect(() => {
    const moving = line.current!.parentElement!;
    let animation: Animation | undefined;
    let length = 0;

    // Also called when the size is first observed, so nothing else has to start it. A running
    // animation is kept while the text's width is unchanged; otherwise it would jump back to the
    // beginning.
    function measure() {
      const next = line.current!.offsetWidth;
      runs.value = next > box.current!.clientWidth && !wantsStillness();
      if (!runs.value || next !== length) animation?.cancel();
      if (!runs.value || (next === length && animation?.playState === 'running')) return;
      length = next;
      // One text and one gap: at the end the copy stands where the first began, so the restart
      // can't be seen. A width of 300 gives 340 pixels, which at the default speed and pause take
      // 6800 + 1500 = 8300 ms.
      const distance = (length + GAP) * (getComputedStyle(box.current!).direction === 'rtl' ? 1 : -1);
      const duration = (Math.abs(distance) / speed) * 1000 + pause;
      const still = { transform: 'translateX(0)' };
      animation = moving.animate([still, { ...still, offset: pause / duration }, { transform: `translateX(${distance}px)` }], {
        duration,
        iterations: Number.POSITIVE_INFINITY,
      });
    }

    const observer = new ResizeObserver(measure);
    observer.observe(box.current!);
    // The text can change its width while the box keeps its own, so both are watched.
    observer.observe(line.current!);
    return () => {
      observer.disconnect();
      animation?.cancel();
    };
  }, [speed, pause]);

  return (
    <div ref={box} dir="auto" class={`overflow-hidden whitespace-nowrap ${className}`}>
      <div class={runs.value ? 'inline-flex' : 'truncate'} style={{ gap: GAP }}>
        <span ref={line} class={runs.value ? 'shrink-0' : ''}>
          {children}
        </span>
        {runs.value && (
          <span aria-hidden="true" class="shrink-0">
            {children}
          </span>
        )}
      </div>
    </div>
  );
}
