import { twoDigits } from '#core/clock';

/** "01:02:05", each number in a box of its own; hours are not made days. */
export function TimeLeft({ seconds, boxClass }: { seconds: number; boxClass: string }) {
  const parts = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60];
  return (
    <span dir="ltr" class="flex items-center gap-0.5 font-semibold text-2xs">
      {parts.map((part, index) => (
        <>
          {index > 0 && ':'}
          <span class={`grid min-w-[1.6em] place-items-center rounded-sm leading-[1.5] tabular-nums ${boxClass}`}>{twoDigits(part)}</span>
        </>
      ))}
    </span>
  );
}
