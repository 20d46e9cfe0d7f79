import type { JSX } from 'preact';
import { ServiceError } from '#core/rpc/serviceError';
import { lookupMessage, requestErrorText } from '#l10n';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { LoadingMark } from './LoadingMark';
import { useComeback } from './useComeback';

interface StatePlaceholderProps {
  picture: PictureName | JSX.Element;
  title: string;
  /** What the button says; without it there is none. */
  action?: string;
  onAction?: () => unknown;
  class?: string;
}

/** Stands where content would be: a picture, a sentence, a way on. */
export function StatePlaceholder({ picture, title, action, onAction, class: className = '' }: StatePlaceholderProps) {
  return (
    <div class={`my-auto flex flex-col items-center justify-center gap-4 px-12 py-10 text-center text-ink-quiet text-sm ${className}`}>
      {typeof picture === 'string' ? <Picture name={picture} class="size-26" /> : picture}
      <p class="whitespace-pre-line text-balance">{title}</p>
      {action && (
        <CapsuleButton look="dark" size="medium" class="mt-2" onPress={onAction}>
          {action}
        </CapsuleButton>
      )}
    </div>
  );
}

/** For content that is on its way. It stays unseen for a moment, so that what comes at once doesn't flicker. */
export function LoadingView({ class: className = '' }: { class?: string }) {
  return (
    <div role="status" class={`animate-appear-late ${className}`}>
      <StatePlaceholder picture={<LoadingMark size={48} class="text-accent" />} title={lookupMessage('state_loading_text')} />
    </div>
  );
}

interface NetworkErrorViewProps {
  /** Why it failed, as it was thrown or in words. */
  error: unknown;
  /** What to say when the service gave no reason; that the network is to blame, unless told otherwise. */
  otherwise?: string;
  onRetry: () => unknown;
  class?: string;
}

/** Stands where something could not be loaded, and tries again by itself when the network is back. */
export function NetworkErrorView({ error, otherwise, onRetry, class: className }: NetworkErrorViewProps) {
  useComeback(onRetry);
  const said = error instanceof ServiceError && error.localizedMessages.length > 0 && requestErrorText(error);
  const reason = typeof error === 'string' ? error : said;
  return (
    <div role="alert" class={className}>
      <StatePlaceholder
        picture="assets/default/empty_failed.webp"
        title={reason || otherwise || lookupMessage('state_error_net_error_tips_text')}
        action={lookupMessage('state_error_btn_refresh_text')}
        onAction={onRetry}
      />
    </div>
  );
}

interface EmptyStateViewProps {
  text?: string;
  /** What would stand here: one of `assets/default/empty_…`; a magnifying glass where something was sought. */
  picture?: PictureName;
  /** What the person can do about it: "Invite friends" */
  action?: string;
  onAction?: () => unknown;
  class?: string;
}

export function EmptyStateView({ text, picture = 'assets/default/no_data.webp', action, onAction, class: className }: EmptyStateViewProps) {
  return (
    <StatePlaceholder
      picture={picture}
      title={text ?? lookupMessage('asset_picker_emptyPlaceHolder')}
      action={action}
      onAction={onAction}
      class={className}
    />
  );
}
