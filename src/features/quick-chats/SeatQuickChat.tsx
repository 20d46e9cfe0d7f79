/*
 * Lays the quick chat that the room is showing over its sender's seat, as a name for a sound and
 * as a picture otherwise.
 */
import type { Room } from '#features/room/room';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { imageOf, soundOf } from './catalogue';

/** The quick chat of somebody on a seat, while it is heard or seen. */
export function SeatQuickChat({ room, uid, avatar }: { room: Room; uid: bigint; avatar: number }) {
  const now = room.quickChats.shown.value;
  // Also covers the time when nothing is shown: undefined never equals a uid.
  if (now?.uid !== uid) return null;
  const voice = soundOf(now.item);
  // Larger than most avatars, with a lower limit: an avatar of 60 gives 50 * 1.5 = 75, one of 40
  // gives 32 * 1.5 = 48.
  const size = Math.max(avatar - 10, 32) * 1.5;
  // The message id as key makes a new element for each message, so the pop-in animation starts
  // again when the same person sends twice.
  return (
    <span key={now.messageId} class="pointer-events-none absolute inset-0 z-1 grid place-content-center">
      {voice ? (
        <span
          dir="auto"
          class="w-max max-w-24 animate-pop-in truncate rounded-full bg-accent px-2 py-0.5 text-center font-semibold text-2xs text-on-accent shadow-float"
        >
          {voice.voiceName}
        </span>
      ) : (
        <span class="grid animate-pop-in drop-shadow-lg *:size-full" style={{ width: size, height: size }}>
          <NetworkImageView address={imageOf(now.item)} fit="contain" />
        </span>
      )}
    </span>
  );
}
