/*
 * Keeps a paged list of the image messages of one group and derives from it a second list, grouped
 * by month. Pages come from the message store, with a server id as the cursor; later changes to
 * loaded messages are laid over them through an event. Both lists rest on the same items, so a
 * deleted picture leaves its month as well.
 */
import { computed } from '@preact/signals';
import { twoDigits } from '#core/clock';
import { subscribeEvent } from '#core/events';
import type { Scope } from '#core/scope';
import { createPagedList, type ShownList } from '#ui/lists/pagedList';
import { type ChatMessage, MessageStatus } from '../store/message';
import { loadOfKind, messagesChanged } from '../store/messageStore';
import { groupPeer, sessionIdOf } from '../store/session';

const PAGE = 20;

interface MonthOfPhotos {
  /** "07 - 2024" */
  month: string;
  photos: ChatMessage[];
}

const monthOf = ({ time }: ChatMessage): string => {
  const date = new Date(time);
  return `${twoDigits(date.getMonth() + 1)} - ${date.getFullYear()}`;
};

/** The pictures that were sent in a group, as far as this device has them: the newest first, month by month. */
export function createGroupPhotos(groupId: bigint, scope: Scope) {
  const sessionId = sessionIdOf(groupPeer(groupId));
  const list = createPagedList<ChatMessage, bigint>({
    async load(before) {
      const items = await loadOfKind(sessionId, 'imageMessage', before, PAGE);
      // A full page may have more behind it, so its last id becomes the next cursor; a shorter one
      // ends the list.
      return { items, next: items.length === PAGE ? items.at(-1)!.serverId : undefined };
    },
    keyOf: ({ serverId }) => serverId,
  });
  subscribeEvent(
    messagesChanged,
    (change) => {
      if (change.sessionId !== sessionId) return;
      const changed = new Map(change.saved?.map((message) => [message.key, message]));
      // Loaded pictures are replaced by key first and filtered afterwards, so that the new status
      // decides whether one stays.
      list.items.value = list.items.value
        .map((photo) => changed.get(photo.key) ?? photo)
        .filter(({ status }) => status !== MessageStatus.deleted);
    },
    scope,
  );
  const months = computed(() => {
    const found = new Map<string, ChatMessage[]>();
    // A Map keeps its keys in the order they were first set, so the months follow the order of the
    // pictures.
    for (const photo of list.items.value) found.set(monthOf(photo), [...(found.get(monthOf(photo)) ?? []), photo]);
    return [...found].map(([month, photos]) => ({ month, photos }));
  });
  const byMonth: ShownList<MonthOfPhotos> = { ...list, items: months, keyOf: ({ month }) => month };
  return { messages: list.items, byMonth };
}
