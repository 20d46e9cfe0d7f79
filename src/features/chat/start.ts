import { untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { homeTabBadges } from '#core/pages/home';
import { ServiceError, StatusCode } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { unreadTotal } from './list/chatList';
import { sendFailed } from './sending/sending';
import { startMessaging } from './syncing/messaging';

/** Keeps the messages of whoever is signed in on this device, and says why one could not be sent. */
export function keepMessages(scope: Scope): void {
  watch(scope, () => {
    if (currentUserId.value) untracked(() => void startMessaging(sessionScope()));
  });
  watch(scope, () => {
    homeTabBadges.message.value = unreadTotal.value;
  });
  subscribeEvent(
    sendFailed,
    ({ error }) => {
      const hasNoNetwork =
        error instanceof ServiceError && [StatusCode.deadlineExceeded, StatusCode.unavailable].some((code) => code === error.code);
      if (hasNoNetwork) showLocalizedToast('im_message_error_network_toast');
      else showRequestError(error);
    },
    scope,
  );
}
