import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/lists/LoadingMark';
import { Picture } from '#ui/pictures/Picture';
import type { Room } from '../room';

/** Says why nothing is heard: because of the connection, or because the browser wants to be touched first. */
export function SoundNotice({ room: { sound } }: { room: Room }) {
  const isBroken = sound.state.value === 'broken';
  return (
    <div role="status" class="pointer-events-none relative z-10 shrink-0">
      {(isBroken || sound.isBlocked.value) && (
        <p class="absolute inset-x-0 top-1 mx-auto flex w-fit max-w-[80%] items-center gap-1.5 rounded-full bg-panel/90 px-3 py-1.5 text-xs">
          {isBroken ? <LoadingMark size={14} /> : <Picture name="assets/channel/music_volume_plus.png" class="size-4" />}
          {lookupMessage(isBroken ? 'room_sound_reconnecting' : 'channel_tap_to_hear')}
        </p>
      )}
    </div>
  );
}
