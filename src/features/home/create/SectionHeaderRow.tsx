import type { ComponentChildren } from 'preact';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';

interface SectionHeaderRowProps {
  title: string;
  onTap: () => unknown;
  /** What is set now; "More" when nothing is said. */
  children?: ComponentChildren;
}

/** The title over a part of a form, with the way to all that it offers. */
export function SectionHeaderRow({ title, onTap, children = lookupMessage('more') }: SectionHeaderRowProps) {
  return (
    <div class="flex min-h-10.5 items-center justify-between gap-4 px-4 pt-3">
      <h2 class="font-bold text-sm">{title}</h2>
      <button type="button" class="pressable touch-target flex items-center gap-0.5 font-bold text-ink-quiet text-xs" onClick={onTap}>
        {children}
        <Picture name="assets/teammate/general_arrows_right.webp" class="size-4" />
      </button>
    </div>
  );
}
