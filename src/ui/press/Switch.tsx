import { usePress } from './press';

interface SwitchProps {
  checked: boolean;
  /** Told the new value. A promise keeps the switch busy; the owner decides what `checked` is after it. */
  onChange: (checked: boolean) => unknown;
  /** What it switches, where no text beside it says so … */
  label?: string;
  /** … or the id of the element that does. */
  labelledBy?: string;
  disabled?: boolean;
}

export function Switch({ checked, onChange, label, labelledBy, disabled }: SwitchProps) {
  const { press, busy, failed } = usePress(() => onChange(!checked));
  return (
    <button
      type="button"
      role="switch"
      aria-checked={checked}
      aria-label={label}
      aria-labelledby={labelledBy}
      aria-busy={busy}
      disabled={disabled}
      data-failed={failed || undefined}
      class={`pressable touch-target h-6 w-12 shrink-0 rounded-full transition-colors data-failed:animate-shake ${checked ? 'bg-accent' : 'bg-fill inset-ring inset-ring-divider'}`}
      onClick={press}
    >
      <span
        class={`absolute top-0.5 h-5 w-5 rounded-full bg-white shadow-float transition-[inset-inline-start] duration-200 ${checked ? 'start-6.5' : 'start-0.5'} ${busy ? 'animate-pulse' : ''}`}
      />
    </button>
  );
}
