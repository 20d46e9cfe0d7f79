import { lookupMessage } from '#l10n';
import { LoadingMark } from '#ui/LoadingMark';
import type { Room } from '../room';

/** Says that nothing is heard because of the connection. */
export const SoundNotice = ({ room }: { room: Room }) => (
  <div role="status" class="pointer-events-none relative z-10 shrink-0">
    {room.sound.state.value === 'broken' && (
      <p class="absolute inset-x-0 top-1 mx-auto flex w-fit max-w-[80%] items-center gap-1.5 rounded-full bg-panel/90 px-3 py-1.5 text-xs">
        <LoadingMark size={14} />
        {lookupMessage('room_sound_reconnecting')}
      </p>
    )}
  </div>
);
