import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';
import { builtInPicture } from './builtIn';

/** The emoji that plays over a seat of this size now, if any. */
export function SeatEmoji({ room, uid, avatar }: { room: Room; uid: bigint; avatar: number }) {
  const emoji = room.seatEmojis.playing.value.get(uid);
  const picture = emoji && builtInPicture(emoji.id);
  if (!picture) return null;
  const side = Math.max(avatar - 10, 32) * 1.25;
  return (
    <span class="pointer-events-none absolute inset-0 grid place-items-center">
      <Picture key={emoji.key} name={picture} class="animate-pop-in shrink-0 drop-shadow-lg" style={{ width: side, height: side }} />
    </span>
  );
}
