import type { ComponentChildren } from 'preact';
import { useId } from 'preact/hooks';
import { Picture } from '#ui/pictures/Picture';
import { Switch } from '#ui/press/Switch';
import { TapGuard } from '#ui/press/TapGuard';
import { RedDot } from '#ui/tell/badges';

/** Rows that belong together, with a line between neighbours. */
export function SectionList({ children, class: className = '' }: { children: ComponentChildren; class?: string }) {
  return <div class={`divide-y divide-divider bg-surface ${className}`}>{children}</div>;
}

/** What a row is called, and in smaller words what it means */
const Heading = ({ title, caption, id }: { title: ComponentChildren; caption?: ComponentChildren; id?: string }) => (
  <span id={id} class="min-w-0 flex-1">
    <span class="line-clamp-2 font-semibold text-sm">{title}</span>
    {caption && <span class="block text-ink-quiet text-xs">{caption}</span>}
  </span>
);

interface SettingRowProps {
  title: ComponentChildren;
  caption?: ComponentChildren;
  /** Stands before the title. */
  icon?: ComponentChildren;
  /** What is set now: a word, a picture */
  value?: ComponentChildren;
  /** Something new waits behind it. */
  dot?: boolean;
  /** Without it the row only tells. */
  onTap?: () => unknown;
  /** An arrow at the end, as a rule where the row opens something */
  arrow?: boolean;
  disabled?: boolean;
}

export function SettingRow({ title, caption, icon, value, dot, onTap, arrow = Boolean(onTap), disabled = false }: SettingRowProps) {
  const content = (
    <>
      {icon}
      <Heading title={title} caption={caption} />
      {value !== undefined && (
        <span dir="auto" class="max-w-1/2 truncate text-ink-quiet text-sm">
          {value}
        </span>
      )}
      {dot && <RedDot />}
      {arrow && <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0 text-ink-faint" />}
    </>
  );
  const look = 'flex min-h-14 w-full items-center gap-3 px-4 py-2';
  if (!onTap) return <div class={look}>{content}</div>;
  return (
    <TapGuard
      onTap={onTap}
      disabled={disabled}
      class={`${look} -outline-offset-2 active:bg-fill disabled:opacity-100 disabled:*:opacity-30`}
    >
      {content}
    </TapGuard>
  );
}

interface SwitchRowProps {
  title: ComponentChildren;
  /** What it means to switch it on */
  caption?: ComponentChildren;
  checked: boolean;
  onChange: (checked: boolean) => unknown;
}

export function SwitchRow({ title, caption, checked, onChange }: SwitchRowProps) {
  const id = useId();
  return (
    <label class="flex min-h-14 cursor-pointer items-center gap-3 px-4 py-2 active:bg-fill">
      <Heading title={title} caption={caption} id={id} />
      <Switch checked={checked} onChange={onChange} labelledBy={id} />
    </label>
  );
}

interface ChoiceRowProps {
  title: ComponentChildren;
  chosen: boolean;
  onChoose: () => unknown;
}

/** One of several answers, of which one holds. */
export function ChoiceRow({ title, chosen, onChoose }: ChoiceRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native radio can't hold the row's look
    <button
      type="button"
      role="radio"
      aria-checked={chosen}
      class="pressable flex min-h-12 w-full items-center justify-between gap-3 px-4 text-start text-ink-quiet text-sm"
      onClick={() => void onChoose()}
    >
      {title}
      <Picture name={chosen ? 'assets/my/ico_list_selected.webp' : 'assets/my/ico_list_uncheck.webp'} class="size-4 shrink-0" />
    </button>
  );
}
