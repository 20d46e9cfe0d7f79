import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { deletedMessageId } from '../store/deletions';
import { mentionsMe } from '../store/mentions';
import { type ChatMessage, compareMessages, isMine } from '../store/message';
import { loadUnread, messagesChanged, newestIdOf } from '../store/messageStore';
import { markChatRead } from '../store/reading';
import { countsAsUnread } from '../store/visibility';

/** What has not been seen yet of an open conversation, and who is mentioned in it. */
export function createUnread(sessionId: string, scope: Scope) {
  const unread = signal<readonly ChatMessage[]>([]);
  /** The latest message that has come into view, as long as nobody but this page knows it */
  let seen = 0n;

  subscribeEvent(
    messagesChanged,
    ({ sessionId: changed, saved = [] }) => {
      if (changed !== sessionId) return;
      const known = new Set(saved.flatMap((message) => [message.serverId, deletedMessageId(message) ?? 0n]));
      // Read on another device, if one comes as read: then all before it is read too.
      const readUpTo = saved.reduce(
        (latest, message) =>
          message.hasRead && !message.isLocal && !isMine(message) && message.serverId > latest ? message.serverId : latest,
        0n,
      );
      const others = unread.peek().filter(({ serverId }) => !known.has(serverId) && serverId > readUpTo);
      const added = saved.filter(countsAsUnread);
      if (added.length || others.length !== unread.peek().length) unread.value = [...others, ...added].sort(compareMessages);
    },
    scope,
  );

  function see({ serverId }: ChatMessage) {
    const left = unread.peek().filter((message) => message.serverId > serverId);
    if (left.length === unread.peek().length) return;
    unread.value = left;
    if (serverId > seen) seen = serverId;
  }

  /** What has been seen counts as read, here and on the other devices. */
  async function keep() {
    const upTo = seen;
    seen = 0n;
    if (upTo) await markChatRead(sessionId, upTo);
  }
  scope.own(() => void keep());

  return {
    messages: unread as ReadonlySignal<readonly ChatMessage[]>,
    /** Oldest first */
    mentions: computed(() => unread.value.filter(mentionsMe)),
    async load() {
      unread.value = (await loadUnread(sessionId)).filter(countsAsUnread);
    },
    /** A message has come into view, and with it all before it. */
    see,
    keep,
    async markRead() {
      // Also what came after the last unread message and waits for nobody, such as a call that was answered
      if (seen || unread.peek().length) seen = newestIdOf(sessionId);
      if (unread.peek().length) unread.value = [];
      await keep();
    },
  };
}
