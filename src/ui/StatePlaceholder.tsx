import type { ComponentChildren } from 'preact';
import { ServiceError } from '#core/rpc/serviceError';
import { lookupMessage, requestErrorText } from '#l10n';
import { CapsuleButton } from './CapsuleButton';
import { LoadingMark } from './LoadingMark';
import { Picture } from './pictures/Picture';
import { useComeback } from './useComeback';

interface StatePlaceholderProps {
  picture: ComponentChildren;
  title: string;
  /** What the button says; without it there is none. */
  action?: string;
  onAction?: () => unknown;
  class?: string;
}

/** Stands where content would be: a picture, a sentence, a way on. */
export function StatePlaceholder({ picture, title, action, onAction, class: className = '' }: StatePlaceholderProps) {
  return (
    <div class={`flex flex-col items-center gap-6 px-12 py-10 text-center text-ink-quiet text-sm ${className}`}>
      {picture}
      <p class="text-balance">{title}</p>
      {action && (
        <CapsuleButton look="dark" size="medium" onPress={onAction}>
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
        picture={<Picture name="assets/default/no_data.webp" class="size-22.5" />}
        title={reason || otherwise || lookupMessage('state_error_net_error_tips_text')}
        action={lookupMessage('state_error_btn_refresh_text')}
        onAction={onRetry}
      />
    </div>
  );
}

interface EmptyStateViewProps {
  text?: string;
  picture?: ComponentChildren;
  /** What the person can do about it: "Invite friends" */
  action?: string;
  onAction?: () => unknown;
  class?: string;
}

export function EmptyStateView({ text, picture, action, onAction, class: className }: EmptyStateViewProps) {
  return (
    <StatePlaceholder
      picture={picture ?? <Picture name="assets/default/no_data.webp" class="size-22.5" />}
      title={text ?? lookupMessage('asset_picker_emptyPlaceHolder')}
      action={action}
      onAction={onAction}
      class={className}
    />
  );
}
