import { untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { homeTabBadges } from '#core/pages/home';
import { errorCodeText, isAnswerLost, ServiceError } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope, signingOut } from '#core/session';
import { offeredFollowers } from '#features/contacts/newFollowers';
import { showLocalizedToast, showRequestError } from '#ui/overlay';
import { unreadTotal } from './list/chatList';
import { announceMessages } from './notices/announceMessages';
import { isReading } from './openChat';
import { allSent, sendFailed } from './sending/sending';
import { peerOfSession } from './store/session';
import { startMessaging } from './syncing/messaging';

/** Keeps the messages of whoever is signed in on this device, and says why one could not be sent. */
export function keepMessages(scope: Scope): void {
  watch(scope, () => {
    if (currentUserId.value)
      untracked(() => {
        announceMessages(sessionScope());
        void startMessaging(sessionScope());
      });
  });
  watch(scope, () => {
    // As many as the rows behind the tab say
    homeTabBadges.message.value = unreadTotal.value + offeredFollowers.value.length;
  });
  subscribeEvent(signingOut, (waitFor) => waitFor(allSent()), scope);
  subscribeEvent(
    sendFailed,
    ({ message, error }) => {
      // In its conversation, a card tells more.
      const hasCard =
        error instanceof ServiceError && errorCodeText(error) === 'SEND_IM_LIMIT' && isReading(peerOfSession(message.sessionId));
      if (error instanceof ServiceError && isAnswerLost(error)) showLocalizedToast('im_message_error_network_toast');
      else if (!hasCard) showRequestError(error);
    },
    scope,
  );
}
