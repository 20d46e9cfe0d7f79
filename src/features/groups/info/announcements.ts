/*
 * Remembers how far the person has read the announcements of their groups, in a signal for the
 * views and in a stored box for later sessions. The signal is filled from the box once, and
 * marking something as read then writes to both.
 */
import { signal } from '@preact/signals';
import type { Scope } from '#core/scope';
import { currentUserId } from '#core/session';
import { openBox } from '#core/store/box';
import { groups } from '../groups';

const openTimes = () => openBox<number>('ChatGroupAnnouncement');
const keyOf = (groupId: bigint) => `announcement_read_time${currentUserId.peek()}_${groupId}`;

/** When the announcement that the person has seen last was written */
const readTimes = signal<ReadonlyMap<string, number>>(new Map());

export async function keepAnnouncementTimes(session: Scope): Promise<void> {
  const { entries } = await openTimes();
  if (!session.ended) readTimes.value = new Map(entries);
}

/** Somebody else has announced something that the person hasn't seen. */
export function hasUnreadAnnouncement(groupId: bigint): boolean {
  const latest = groups.value.get(groupId)?.announcements[0];
  if (!latest?.text || latest.editorId === currentUserId.value) return false;
  // The comparison is strict: with 500 noted, an announcement of 500 is read and one edited at 501
  // is unread. Where nothing is noted, 0 stands in.
  return Number(latest.updateAt) > (readTimes.value.get(keyOf(groupId)) ?? 0);
}

export function markAnnouncementRead(groupId: bigint): void {
  const latest = groups.peek().get(groupId)?.announcements[0];
  if (!latest) return;
  // The Map is copied because a signal notifies its readers when it gets another value, not when
  // its Map is changed inside.
  readTimes.value = new Map(readTimes.peek()).set(keyOf(groupId), Number(latest.updateAt));
  void openTimes().then((times) => times.set(keyOf(groupId), Number(latest.updateAt)));
}
