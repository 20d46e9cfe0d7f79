import type { ComponentChildren } from 'preact';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { usePress } from './press';

const looks = {
  /** The one thing that the person most likely wants here */
  accent: 'bg-accent-bright text-on-accent disabled:bg-accent/30 disabled:text-ink-quiet disabled:opacity-100',
  /** Confirms in a dialog, tries again in an empty list */
  dark: 'bg-ink text-surface',
  /** Stands beside a stronger one: "Cancel" */
  quiet: 'bg-fill text-ink',
  outline: 'border-2 border-ink/10 text-ink',
  /** Deletes, blocks, leaves for good */
  danger: 'bg-danger text-white',
} as const;

const sizes = {
  small: 'min-h-6 px-3 py-0.5 text-xs',
  medium: 'min-h-9 px-6 py-1 text-base',
  large: 'min-h-12 px-6 py-2 text-base',
} as const;

export interface CapsuleButtonProps {
  /** A promise that it returns keeps the button busy; one that fails gives it the failed look for a moment. */
  onPress?: () => unknown;
  look?: keyof typeof looks;
  size?: keyof typeof sizes;
  /** As wide as the space around it */
  wide?: boolean;
  icon?: ComponentChildren;
  disabled?: boolean;
  /** For work that runs on elsewhere; what `onPress` starts is watched by the button itself. */
  busy?: boolean;
  /** "submit" sends the form around it, also when Enter is pressed in a field. */
  type?: 'button' | 'submit';
  class?: string;
  children: ComponentChildren;
}

/** The app's button, with round ends. */
export function CapsuleButton(props: CapsuleButtonProps) {
  const { onPress, look = 'accent', size = 'large', wide, icon, disabled, type = 'button', class: className = '', children } = props;
  const { press, busy: pressed, failed } = usePress(onPress);
  const busy = pressed || props.busy;
  return (
    <button
      type={type}
      disabled={disabled}
      aria-busy={busy}
      data-failed={failed || undefined}
      class={`pressable touch-target inline-grid place-items-center rounded-3xl font-semibold data-failed:animate-shake ${looks[look]} ${sizes[size]} ${wide ? 'w-full' : ''} ${className}`}
      onClick={(event) => (busy ? event.preventDefault() : void press(event))}
    >
      <span class={`col-start-1 row-start-1 flex items-center gap-2 text-center ${busy ? 'opacity-0' : ''}`}>
        {icon}
        {children}
      </span>
      {busy && <LoadingMark size={size === 'small' ? 14 : 20} class="col-start-1 row-start-1" />}
    </button>
  );
}
