import { ServiceError } from '#core/rpc';
import { lookupMessage, requestErrorText } from '#l10n';
import { showToast } from '#ui/overlay';

/** Says why a picture or sticker didn't get into the chat: in the service's words, if it has any. */
export const tellUnsent = (error: unknown): void =>
  showToast((error instanceof ServiceError && requestErrorText(error)) || lookupMessage('channel_send_msg_fail'));
