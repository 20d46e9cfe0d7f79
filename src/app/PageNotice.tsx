import { goBack, openPages } from '#core/pages';
import { lookupMessage } from '#l10n';
import { StatePlaceholder } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { CapsuleButton } from '#ui/press/CapsuleButton';

const kinds = {
  /** A link leads here, but Vemo has no such page. */
  missing: { text: 'page_missing', picture: 'assets/default/empty_gone.webp' },
  /** Its code could not be fetched. */
  unloaded: { text: 'page_unloaded', picture: 'assets/default/empty_failed.webp' },
  /** It failed while it was drawn. */
  broken: { text: 'page_broken', picture: 'assets/default/empty_gone.webp' },
} as const;

interface PageNoticeProps {
  kind: keyof typeof kinds;
  onRetry?: () => void;
  /** What went wrong, for those who look after Vemo */
  error?: unknown;
}

/** For a `SafePart` around a page */
export const brokenPage = (error: unknown, retry: () => void) => <PageNotice kind="broken" error={error} onRetry={retry} />;

/** Stands where a page can't: says why, and leads on. */
export function PageNotice({ kind, onRetry, error }: PageNoticeProps) {
  const canGoBack = openPages.value.length > 1;
  const action = onRetry ? 'page_retry' : canGoBack && 'control_back';
  return (
    <div class="flex size-full flex-col bg-surface in-data-[kind=dialog]:rounded-sheet">
      <div class="hidden in-data-[kind=page]:block">{canGoBack && <ThemedTopBar />}</div>
      <div class="my-auto flex flex-col items-center">
        <StatePlaceholder
          picture={kinds[kind].picture}
          title={lookupMessage(kinds[kind].text)}
          action={action ? lookupMessage(action) : undefined}
          onAction={onRetry ?? (() => void goBack())}
        />
        {error !== undefined && (
          <div class="flex flex-col items-center gap-4 px-12 text-center text-ink-quiet text-sm">
            <p class="text-balance">{lookupMessage('ui_feedback_tips')}</p>
            <CapsuleButton look="quiet" size="medium" onPress={async () => (await import('./tellAboutFault')).tellAboutFault(error)}>
              {lookupMessage('my_submit')}
            </CapsuleButton>
          </div>
        )}
      </div>
    </div>
  );
}
