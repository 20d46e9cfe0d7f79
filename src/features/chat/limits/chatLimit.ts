/*
 * Decides whether the person may go on writing to a peer and whether a card says so. The service's
 * answer goes into two signals. It is fetched when the page comes to the front, when the person
 * stops following, and when a send is refused. As soon as the messages prove contact, that is
 * stored for this account and peer, and the service is no longer asked.
 */
import { batch, type ReadonlySignal, signal, untracked } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import { logWarn } from '#core/log';
import type { OpenPage } from '#core/pages';
import { errorCodeText, runWhenOnline, ServiceError, unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { isFollowedBy, isFollowing, relationChanged } from '#features/contacts';
import { isForeground } from '#platform/foreground';
import { BotherLimit } from '#proto/friendship/botherlimit/botherlimit_pb';
import { showRequestError } from '#ui/overlay';
import type { Conversation } from '../conversation/conversation';
import { sendFailed } from '../sending/sending';
import { type ChatMessage, isMine, MessageStatus } from '../store/message';

/** Whether a message shows that the two know each other: an answer, or a gift. */
export function isContact(message: ChatMessage): boolean {
  const { content } = message.payload;
  // An own gift counts only with normal status, so one that failed proves nothing.
  if (isMine(message)) return content.case === 'imGiftMessage' && message.status === MessageStatus.normal;
  if (message.isLocal || content.case === 'officialChatMessage') return false;
  return content.case !== 'newFollowerMessage' || !content.value.becomeFriends;
}

/** Keeps people from writing ever more to somebody who doesn't answer. */
export function createChatLimit({ peer, sessionId, messages }: Conversation, { scope, isOnTop }: Pick<OpenPage, 'scope' | 'isOnTop'>) {
  const isLimited = signal(false);
  const isCardShown = signal(false);
  // The key holds both ids, so accounts sharing a device don't inherit each other's contacts.
  const knownKey = `NoIMChattingLimit:${currentUserId.peek()}:${peer.id}`;

  async function evaluate({ again = true } = {}): Promise<void> {
    if (preferenceStore.get(knownKey, false)) return;
    try {
      const ask = () => unaryCall(BotherLimit.method.checkSendIMLimit, { toUid: peer.id }, { silent: true });
      const { isLimit } = await runWhenOnline(ask, scope, 'chat limit');
      // The card must be worked out before isLimited is overwritten, because it peeks at the old
      // value. With again false, an old limit and a closed card it gives true && (false || false
      // || false), so the card stays closed; without an old limit it opens.
      batch(() => {
        // What the person has closed stays closed.
        isCardShown.value = isLimit && (again || !isLimited.peek() || isCardShown.peek());
        isLimited.value = isLimit;
      });
    } catch (error) {
      logWarn('chat_limit', 'not known', error);
    }
  }

  subscribeEvent(
    relationChanged,
    ({ uid, relation, before }) => {
      if (uid !== peer.id) return;
      // Whom they follow from now on, they know.
      if (isFollowedBy(relation) && !isFollowedBy(before)) isLimited.value = false;
      // Other changes of the relation need no new question.
      if (isFollowing(relation) === isFollowing(before)) return;
      if (isFollowing(relation)) isLimited.value = false;
      else void evaluate();
    },
    scope,
  );
  subscribeEvent(
    sendFailed,
    ({ message, error }) => {
      // Other errors are left alone here.
      const isRefused = error instanceof ServiceError && errorCodeText(error) === 'SEND_IM_LIMIT';
      if (!isRefused || message.sessionId !== sessionId) return;
      // The service may see less in what the other side has done: then no card says why nothing is sent.
      if (preferenceStore.get(knownKey, false) || messages.peek().some(isContact)) showRequestError(error);
      else void evaluate();
    },
    scope,
  );
  watch(scope, () => {
    // Contact matters only while a limit is in force; otherwise nothing is stored.
    if (!isLimited.value || !messages.value.some(isContact)) return;
    preferenceStore.set(knownKey, true);
    isLimited.value = false;
  });
  let hasOpened = false;
  watch(scope, () => {
    // The part of evaluate before its first await runs inside this watch, so untracked keeps
    // signals read there from triggering it again.
    if (isOnTop.value && isForeground.value) untracked(() => void evaluate({ again: !hasOpened }));
    hasOpened = true;
  });

  return {
    isLimited: isLimited as ReadonlySignal<boolean>,
    isCardShown: isCardShown as ReadonlySignal<boolean>,
    showCard: () => {
      isCardShown.value = true;
    },
    hideCard: () => {
      isCardShown.value = false;
    },
  };
}

export type ChatLimit = ReturnType<typeof createChatLimit>;
