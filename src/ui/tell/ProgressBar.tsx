import type { ComponentChildren } from 'preact';

interface ProgressBarProps {
  /** From 0 to 1 */
  part: number;
  /** What is on its way, where no text beside it says so */
  label?: string;
  /** The line: its height, its ground */
  class?: string;
  /** The part that is done: a colour or a gradient */
  fill?: string;
  colour?: string;
  /** Goes along above the end of what is done. */
  children?: ComponentChildren;
}

/** A line that fills in the direction in which one reads. */
export function ProgressBar({ part, label, class: className = 'h-1 bg-ink/15', fill = 'bg-accent', colour, children }: ProgressBarProps) {
  const percent = Math.min(1, Math.max(0, part || 0)) * 100;
  return (
    <span role="progressbar" aria-label={label} aria-valuenow={Math.round(percent)} class={`relative block rounded-full ${className}`}>
      <span
        class={`block h-full rounded-full transition-[width] duration-300 ${fill}`}
        style={{ width: `${percent}%`, background: colour }}
      />
      {children !== undefined && (
        <span
          class="-translate-x-1/2 absolute bottom-full transition-[inset-inline-start] duration-300 rtl:translate-x-1/2"
          style={{ insetInlineStart: `clamp(24px, ${percent}%, calc(100% - 24px))` }}
        >
          {children}
        </span>
      )}
    </span>
  );
}
