import type { ComponentChildren } from 'preact';

interface ChipProps {
  /** Whether it is chosen; left out where a chip only leads somewhere */
  selected?: boolean;
  onPress: () => void;
  icon?: ComponentChildren;
  /** "accent" fills the chosen one in green, for filters that are on; "dark" marks one choice of several. */
  look?: 'dark' | 'accent' | undefined;
  disabled?: boolean;
  children: ComponentChildren;
}

/** A choice among short words. */
export function Chip({ selected, onPress, icon, look = 'dark', disabled, children }: ChipProps) {
  const chosen = look === 'dark' ? 'bg-ink text-surface' : 'bg-accent text-on-accent';
  return (
    <button
      type="button"
      aria-pressed={selected}
      disabled={disabled}
      class={`pressable touch-target inline-flex min-h-8 shrink-0 items-center gap-1 rounded-full px-4 py-1 font-semibold text-xs transition-colors ${selected ? chosen : 'bg-fill text-ink'}`}
      onClick={onPress}
    >
      {icon}
      {children}
    </button>
  );
}

interface GameTagChipProps {
  icon?: ComponentChildren;
  /** Warm colours for what has been verified */
  highlighted?: boolean;
  children: ComponentChildren;
}

/** A fact in a word or two beside a name or a picture. It can't be pressed. */
export function GameTagChip({ icon, highlighted, children }: GameTagChipProps) {
  return (
    <span
      class={`inline-flex w-fit items-center gap-0.5 rounded-full py-0.5 pe-1.5 font-semibold text-2xs ${icon ? 'ps-1' : 'ps-1.5'} ${highlighted ? 'bg-golden text-on-accent' : 'bg-ink/5 text-ink'}`}
    >
      {icon}
      <span class="line-clamp-2">{children}</span>
    </span>
  );
}
