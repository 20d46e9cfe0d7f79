import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { deletedMessageId } from '../store/commands';
import { mentionsMe } from '../store/mentions';
import { type ChatMessage, isMine } from '../store/message';
import { loadUnread, messagesChanged } from '../store/messageStore';
import { markChatRead } from '../store/reading';
import { countsAsUnread } from '../store/visibility';

/** What has not been seen yet of an open conversation, and who is mentioned in it. */
export function createUnread(sessionId: string, scope: Scope) {
  const unread = signal<readonly ChatMessage[]>([]);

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
      if (added.length || others.length !== unread.peek().length) unread.value = [...others, ...added];
    },
    scope,
  );

  return {
    messages: unread as ReadonlySignal<readonly ChatMessage[]>,
    /** Oldest first */
    mentions: computed(() => unread.value.filter(mentionsMe)),
    async load() {
      unread.value = (await loadUnread(sessionId)).filter(countsAsUnread);
    },
    async markRead() {
      const latest = unread.peek().at(-1);
      if (!latest) return;
      unread.value = [];
      await markChatRead(sessionId, latest.serverId);
    },
  };
}
