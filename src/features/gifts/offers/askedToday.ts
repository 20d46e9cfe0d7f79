import { currentUserId } from '#core/session';
import { preferenceStore } from '#core/store/settings';
import { setTimesToday, timesToday } from '#core/store/today';

/** So many rooms a day, and so often in each of them */
const MOST = 3;

const personKey = () => `${currentUserId.peek()}`;
const roomKey = (roomId: bigint) => `${personKey()}${roomId}`;
const timesAt = (key: string) => timesToday(key, preferenceStore);
const countAt = (key: string) => setTimesToday(key, timesAt(key) + 1, preferenceStore);

/** The person has given something in this room: they have been asked enough there today. */
export const noteGiven = (roomId: bigint): void => setTimesToday(roomKey(roomId), MOST, preferenceStore);

/** Whether somebody in this room may ask the person for a gift. */
export function mayBeAsked(roomId: bigint): boolean {
  const times = timesAt(roomKey(roomId));
  return times ? times < MOST : timesAt(personKey()) < MOST;
}

export function noteAsked(roomId: bigint): void {
  if (!timesAt(roomKey(roomId))) countAt(personKey());
  countAt(roomKey(roomId));
}
