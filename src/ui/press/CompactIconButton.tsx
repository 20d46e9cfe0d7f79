import type { ComponentChildren } from 'preact';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { usePress } from './press';

interface CompactIconButtonProps {
  /** What it does, for screen readers and as a hint under the mouse */
  label: string;
  onPress?: () => unknown;
  /** For a button that switches something: whether it is on */
  pressed?: boolean;
  disabled?: boolean;
  class?: string;
  /** The icon, which also gives the button its size; taps beside it count up to 44 px. */
  children: ComponentChildren;
}

export function CompactIconButton({ label, onPress, pressed, disabled, class: className = '', children }: CompactIconButtonProps) {
  const { press, busy, failed } = usePress(onPress);
  return (
    <button
      type="button"
      title={label}
      aria-label={label}
      aria-pressed={pressed}
      aria-busy={busy}
      disabled={disabled}
      data-failed={failed || undefined}
      class={`pressable touch-target grid shrink-0 place-items-center rounded-full data-failed:animate-shake data-failed:text-danger ${className}`}
      onClick={press}
    >
      <span class={`col-start-1 row-start-1 ${busy ? 'opacity-0' : ''}`}>{children}</span>
      {busy && <LoadingMark size={16} class="col-start-1 row-start-1" />}
    </button>
  );
}
