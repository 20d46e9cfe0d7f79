import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';

/** So many rooms a day, and so often in each of them */
const MOST = 3;

const today = () => new Date().toLocaleDateString('sv-SE');
const personKey = () => `${currentUserId.peek()}`;
const roomKey = (roomId: bigint) => `${personKey()}${roomId}`;

/** Kept as "2026-12-31/2": that often on that day. */
function timesAt(key: string): number {
  const [day, times = '0'] = preferenceStore.get(key, '').split('/');
  return day === today() ? Number(times) : 0;
}
const countAt = (key: string) => preferenceStore.set(key, `${today()}/${timesAt(key) + 1}`);

/** The person has given something in this room: nobody asks them for more today. A day without a number says so. */
export const noteGiven = (roomId: bigint): void => preferenceStore.set(roomKey(roomId), today());

/** Whether somebody in this room may ask the person for a gift. */
export function mayBeAsked(roomId: bigint): boolean {
  if (preferenceStore.get(roomKey(roomId), '') === today()) return false;
  const times = timesAt(roomKey(roomId));
  return times ? times < MOST : timesAt(personKey()) < MOST;
}

export function noteAsked(roomId: bigint): void {
  if (!timesAt(roomKey(roomId))) countAt(personKey());
  countAt(roomKey(roomId));
}
