import { useLayoutEffect, useRef } from 'preact/hooks';

const ITEM = 40;
const HEIGHT = 176;

interface WheelProps {
  /** What is chosen here, for screen readers */
  label: string;
  values: readonly number[];
  value: number;
  /** What stands for a number, when it isn't shown itself */
  nameOf?: (value: number) => string;
  onChange: (value: number) => void;
}

/** Numbers on a wheel that a finger turns; the one in the middle is chosen. */
export function Wheel({ label, values, value, nameOf = String, onChange }: WheelProps) {
  const wheel = useRef<HTMLDivElement>(null);
  const place = Math.max(values.indexOf(value), 0);
  const turnTo = (index: number) => onChange(values[Math.min(Math.max(index, 0), values.length - 1)] ?? value);

  // Also when the numbers change under it, the chosen one stays in the middle.
  useLayoutEffect(() => {
    const { current } = wheel;
    if (current && Math.round(current.scrollTop / ITEM) !== place) current.scrollTop = place * ITEM;
  }, [place, values.length]);

  return (
    <div class="relative flex-1">
      <div class="pointer-events-none absolute inset-x-0 top-1/2 h-10 -translate-y-1/2 rounded-card-small bg-fill" />
      <div
        ref={wheel}
        role="spinbutton"
        tabIndex={0}
        aria-label={label}
        aria-valuenow={value}
        aria-valuetext={nameOf(value)}
        aria-valuemin={values[0]}
        aria-valuemax={values.at(-1)}
        class="scrollbar-none relative snap-y snap-mandatory overflow-y-auto"
        style={{ height: HEIGHT, paddingBlock: (HEIGHT - ITEM) / 2 }}
        onScroll={({ currentTarget }) => {
          const next = Math.round(currentTarget.scrollTop / ITEM);
          if (next !== place) turnTo(next);
        }}
        onKeyDown={(event) => {
          const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
          if (!step) return;
          event.preventDefault();
          turnTo(place + step);
        }}
      >
        {values.map((one) => (
          <div
            key={one}
            class={`flex h-10 snap-center items-center justify-center text-base tabular-nums transition-opacity ${one === value ? 'font-bold' : 'opacity-40'}`}
          >
            <span class="truncate">{nameOf(one)}</span>
          </div>
        ))}
      </div>
    </div>
  );
}
