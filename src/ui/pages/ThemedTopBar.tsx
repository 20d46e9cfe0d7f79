import type { ComponentChildren } from 'preact';
import { goBack } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { usePress } from '#ui/press/press';

interface ThemedTopBarProps {
  title?: ComponentChildren;
  /** Goes back, unless told otherwise. */
  onBack?: () => void;
  /** Stands at the start in place of the back arrow; `null` for a page that one can't go back from. */
  leading?: ComponentChildren;
  /** Icon buttons or a `TopBarAction` at the end */
  actions?: ComponentChildren;
  /** How much the bar covers what is under it: 0 not at all, 1 wholly. */
  solid?: number;
}

/**
 * The top of a page: way back, centred title, actions. It stays clear of the phone's status bar. An element around
 * several pages can give all their bars another ground: `[--top-bar-ground:transparent]`.
 */
export function ThemedTopBar({ title, onBack = goBack, leading, actions, solid = 1 }: ThemedTopBarProps) {
  return (
    <header
      class={`sticky top-0 z-10 grid shrink-0 grid-cols-[minmax(max-content,1fr)_minmax(0,auto)_minmax(max-content,1fr)] items-center gap-2 px-2 pt-[env(safe-area-inset-top)] bg-[color-mix(in_srgb,var(--top-bar-ground,var(--color-surface))_calc(var(--solid)*100%),transparent)] ${solid > 0 && solid < 1 ? 'backdrop-blur-md' : ''}`}
      style={{ '--solid': solid }}
    >
      <div class="flex min-h-14 items-center lowest:min-h-10">
        {leading === undefined ? (
          <CompactIconButton label={lookupMessage('control_back')} class="size-10" onPress={onBack}>
            <Picture name="assets/common/general_return.webp" class="size-6" />
          </CompactIconButton>
        ) : (
          leading
        )}
      </div>
      {/* A name in another script than the page's is cut at its own end; faces and icons beside it stay where they are. */}
      {title ? (
        <h1 dir={typeof title === 'string' ? 'auto' : undefined} class="truncate text-center font-bold text-base">
          {title}
        </h1>
      ) : (
        <span />
      )}
      <div class="flex items-center justify-end gap-3 pe-2">{actions}</div>
    </header>
  );
}

interface TopBarActionProps {
  onPress: () => unknown;
  disabled?: boolean;
  children: ComponentChildren;
}

/** A word at the end of the top bar: "Confirm", "Save". */
export function TopBarAction({ onPress, disabled, children }: TopBarActionProps) {
  const { press, busy, failed } = usePress(onPress);
  return (
    <button
      type="button"
      disabled={disabled}
      aria-busy={busy}
      data-failed={failed || undefined}
      class="pressable touch-target rounded-chip font-semibold text-accent text-sm disabled:text-ink aria-busy:animate-pulse data-failed:animate-shake data-failed:text-danger"
      onClick={press}
    >
      {children}
    </button>
  );
}
