import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { builtInPicture } from './builtIn';

interface SeatEmojiProps {
  room: Room;
  uid: bigint;
  avatar: number;
  /** In pixels, when the avatar is too small for the emoji to stand out */
  side?: number;
}

/** The emoji that plays over a person's avatar now, if any. */
export function SeatEmoji({ room, uid, avatar, side = Math.max(avatar - 10, 32) * 1.25 }: SeatEmojiProps) {
  const emoji = room.seatEmojis.playing.value.get(uid);
  const picture = emoji && builtInPicture(emoji.id);
  if (!picture) return null;
  return (
    <span class="pointer-events-none absolute inset-0 grid place-items-center">
      <Picture key={emoji.key} name={picture} class="animate-pop-in shrink-0 drop-shadow-lg" style={{ width: side, height: side }} />
    </span>
  );
}
