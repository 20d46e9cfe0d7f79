import { untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { homeTabBadges } from '#core/pages/home';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope, signingOut } from '#core/session';
import { showRequestError } from '#ui/overlay';
import { unreadTotal } from './list/chatList';
import { announceMessages } from './notices/announceMessages';
import { allSent, sendFailed } from './sending/sending';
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
    homeTabBadges.message.value = unreadTotal.value;
  });
  subscribeEvent(signingOut, (waitFor) => waitFor(allSent()), scope);
  subscribeEvent(sendFailed, ({ error }) => showRequestError(error), scope);
}
