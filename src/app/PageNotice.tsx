import { goBack, openPages } from '#core/pages';
import { lookupMessage } from '#l10n';
import { CapsuleButton } from '#ui/CapsuleButton';

const texts = {
  /** No part of the app draws this page yet. */
  unbuilt: ['page_unbuilt_title', 'page_unbuilt_text'],
  /** Its code could not be fetched. */
  unloaded: ['page_unloaded_title', 'page_unloaded_text'],
  /** It failed while it was drawn. */
  broken: ['page_broken_title', 'page_broken_text'],
} as const;

interface PageNoticeProps {
  kind: keyof typeof texts;
  onRetry?: () => void;
}

/** Stands where a page can't: says why, and leads on. */
export function PageNotice({ kind, onRetry }: PageNoticeProps) {
  const [title, text] = texts[kind];
  return (
    <div class="flex size-full flex-col items-center justify-center gap-2 bg-surface p-8 text-center">
      <h1 class="font-semibold text-xl">{lookupMessage(title)}</h1>
      <p class="text-ink-quiet text-sm">{lookupMessage(text)}</p>
      <div class="mt-6 flex gap-4">
        {openPages.value.length > 1 && (
          <CapsuleButton look={onRetry ? 'quiet' : 'dark'} onPress={() => void goBack()}>
            {lookupMessage('control_back')}
          </CapsuleButton>
        )}
        {onRetry && (
          <CapsuleButton look="dark" onPress={onRetry}>
            {lookupMessage('page_retry')}
          </CapsuleButton>
        )}
      </div>
    </div>
  );
}
