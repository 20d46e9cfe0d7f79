/*
 * Two small red markers drawn as plain spans, without state of their own. The dot has a label for
 * screen readers, while the counter shows its content as text.
 */
import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';

interface RedDotProps {
  size?: number;
  class?: string;
}

/** Something new waits here. */
export function RedDot({ size = 6, class: className = '' }: RedDotProps) {
  return (
    <span
      role="img"
      aria-label={lookupMessage('control_unread')}
      class={`block rounded-full bg-danger ${className}`}
      style={{ width: size, height: size }}
    />
  );
}

interface CountBadgeProps {
  count: number;
  class?: string;
  /** Stands there instead of the number. */
  children?: ComponentChildren;
}

/** How many wait: the number up to 99, then "99+". */
export function CountBadge({ count, class: className = '', children }: CountBadgeProps) {
  // A count of 99 is still written out and 100 becomes "99+". Zero is drawn too, so hiding an
  // empty badge is up to the caller.
  return (
    <span
      dir="ltr"
      class={`inline-flex h-[1.25em] min-w-[1.25em] items-center justify-center rounded-full bg-danger px-[0.3em] font-semibold text-white text-xs tabular-nums ${className}`}
    >
      {children ?? (count > 99 ? '99+' : count)}
    </span>
  );
}
