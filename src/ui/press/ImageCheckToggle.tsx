import type { ComponentChildren } from 'preact';
import { Picture } from '#ui/pictures/Picture';

interface ImageCheckToggleProps {
  value: boolean;
  onChange: (value: boolean) => void;
  /** What one agrees to or chooses */
  children: ComponentChildren;
}

/** A tick with its text: a choice among many, or a condition to agree to. */
export function ImageCheckToggle({ value, onChange, children }: ImageCheckToggleProps) {
  return (
    <label class="pressable touch-target flex items-center gap-2 rounded-chip text-start text-sm outline-offset-2 has-focus-visible:outline-2 has-focus-visible:outline-link">
      <input type="checkbox" checked={value} class="sr-only" onChange={() => onChange(!value)} />
      {value ? (
        <Picture name="assets/component/ic_choose_on.webp" class="size-4 shrink-0" />
      ) : (
        <Picture name="assets/component/ic_choose_off.webp" class="size-4 shrink-0" />
      )}
      {children}
    </label>
  );
}
