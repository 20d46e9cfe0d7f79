import { preferenceStore } from '#core/store/settings';

/** What the service says of a picture that it still looks at. */
const IN_REVIEW = 'audit/replace2.png';
/** Who has chosen it sees it for so long all the same. */
const LONGEST_MS = 600_000;

const keyPlace = (roomId: bigint) => `channel_${roomId}_modify_avatar_key`;
const timePlace = (roomId: bigint) => `group_default_${roomId}_modify_avatar_key`;

/** Remembers on this device which picture the person has given their room. */
export function noteNewPicture(roomId: bigint, key: string, now = Date.now()): void {
  preferenceStore.set(keyPlace(roomId), key);
  preferenceStore.set(timePlace(roomId), now);
}

/** The key of the picture that a room shows here: `told` by the service, or the one that the person has just chosen. */
export function roomPictureKey(roomId: bigint, told: string, now = Date.now()): string {
  const chosen = preferenceStore.get(keyPlace(roomId), '');
  if (!chosen) return told;
  if (told === IN_REVIEW && now - preferenceStore.get(timePlace(roomId), 0) < LONGEST_MS) return chosen;
  if (told !== IN_REVIEW) preferenceStore.remove(keyPlace(roomId));
  return told;
}
