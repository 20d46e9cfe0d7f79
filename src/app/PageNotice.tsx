import { goBack, openPages } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { StatePlaceholder } from '#ui/StatePlaceholder';
import { ThemedTopBar } from '#ui/ThemedTopBar';

const texts = {
  /** A link leads here, but Vemo has no such page. */
  missing: 'page_missing',
  /** Its code could not be fetched. */
  unloaded: 'page_unloaded',
  /** It failed while it was drawn. */
  broken: 'page_broken',
} as const;

interface PageNoticeProps {
  kind: keyof typeof texts;
  onRetry?: () => void;
}

/** Stands where a page can't: says why, and leads on. */
export function PageNotice({ kind, onRetry }: PageNoticeProps) {
  const canGoBack = openPages.value.length > 1;
  const action = onRetry ? 'page_retry' : canGoBack && 'control_back';
  return (
    <div class="flex size-full flex-col bg-surface in-data-[kind=dialog]:rounded-sheet">
      <div class="hidden in-data-[kind=page]:block">{canGoBack && <ThemedTopBar />}</div>
      <StatePlaceholder
        class="my-auto"
        picture={<Picture name="assets/default/no_data.webp" class="size-22.5" />}
        title={lookupMessage(texts[kind])}
        action={action ? lookupMessage(action) : undefined}
        onAction={onRetry ?? (() => void goBack())}
      />
    </div>
  );
}
