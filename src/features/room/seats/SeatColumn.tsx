/*
 * Draws the seats of a room as a narrow scrolling column, one row for each entry of
 * room.shownSeats. The column reads that signal while drawing, so a change of seats draws it
 * again. Taps and long presses are left to SeatButton, which a row wraps around its number, icon
 * and face; the follow mark lies outside that button, so a tap on it is no tap on the seat.
 */
import { currentUserId } from '#core/session';
import { MicStatus } from '#proto/channel/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { roleIcons } from '../messages/MessageRow';
import type { Room } from '../room';
import { SeatFollowMark } from './marks/SeatFollowMark';
import { SeatAvatar } from './SeatAvatar';
import { SeatButton, type SeatProps } from './SeatButton';

/** All seats one below the other, at the edge of what fills the room. */
export const SeatColumn = ({ room }: { room: Room }) => (
  <section class="scrollbar-none w-20 shrink-0 overflow-y-auto overscroll-contain">
    {room.shownSeats.value.map((seat, position) => (
      <SeatRow key={seat.micId} room={room} seat={seat} position={position} />
    ))}
  </section>
);

function SeatRow({ room, seat, position }: SeatProps) {
  const { micUid: uid, micStatus } = seat;
  const microphone = micStatus === MicStatus.MUTE ? 'assets/channel/room_mic_off.webp' : 'assets/channel/room_mic_on.webp';
  // A role's sign takes the place of the microphone: a muted person whose role has one shows the
  // role. A free seat has uid 0 and skips the lookup, so it falls back to the microphone.
  const role = uid ? roleIcons[room.roles.roleOf(uid)] : undefined;
  return (
    <div class="relative flex h-15 justify-center">
      <SeatButton room={room} seat={seat} position={position} class="flex items-center gap-1.5">
        <span class="flex w-4 flex-col items-center gap-0.75 rounded-lg bg-white/20 py-0.5 font-semibold text-2xs text-white">
          {position}
          <Picture name={role ?? microphone} class="size-3" />
        </span>
        <SeatAvatar room={room} seat={seat} size={36} />
      </SeatButton>
      {uid > 0n && uid !== currentUserId.value && (
        <span class="absolute inset-e-6.5 top-0">
          <SeatFollowMark key={uid} uid={uid} top={40} />
        </span>
      )}
    </div>
  );
}
