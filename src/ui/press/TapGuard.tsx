import type { ComponentChildren, CSSProperties } from 'preact';
import { usePress } from './press';

interface TapGuardProps {
  onTap?: () => unknown;
  /** What a screen reader says, where the content has no text of its own. */
  label?: string;
  disabled?: boolean;
  class?: string;
  style?: CSSProperties;
  children: ComponentChildren;
}

/**
 * Makes any content one thing to tap: a card, a picture, a line of a list. A second tap within a second is
 * ignored, so that nobody opens a page twice.
 */
export function TapGuard({ onTap, label, disabled, class: className = '', style, children }: TapGuardProps) {
  const { press, busy, failed } = usePress(onTap, { throttle: true });
  return (
    <button
      type="button"
      aria-label={label}
      aria-busy={busy}
      disabled={disabled}
      data-failed={failed || undefined}
      class={`pressable text-start data-failed:animate-shake ${className}`}
      style={style}
      onClick={press}
    >
      {children}
    </button>
  );
}
