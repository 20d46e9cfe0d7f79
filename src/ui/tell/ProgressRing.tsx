import type { ComponentChildren } from 'preact';

interface ProgressRingProps {
  /** How much is done, from 0 to 1 */
  part: number;
  /** Sets the size and, as the text's colour, the ring's. */
  class?: string;
  /** Stands inside: a number, a button */
  children?: ComponentChildren;
}

/** A ring that fills from the top on. */
export const ProgressRing = ({ part, class: className = 'size-7.5', children }: ProgressRingProps) => (
  <span class={`relative grid shrink-0 place-items-center ${className}`}>
    <span
      class="pointer-events-none absolute inset-0 rounded-full mask-[radial-gradient(closest-side,transparent_calc(100%-3px),black_calc(100%-2px))]"
      style={{ background: `conic-gradient(currentColor ${part * 100}%, rgb(128 128 128 / 0.2) 0)` }}
    />
    {children}
  </span>
);
