import type { ComponentChildren } from 'preact';
import { useState } from 'preact/hooks';
import { comma, lookupMessage } from '#l10n';
import { MicStatus } from '#proto/channel/enums_pb';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import { useLongPress } from '#ui/press/longPress';
import { createTapGuard } from '#ui/press/press';
import type { Room } from '../room';
import { onSeatTap } from './seatMenu';

export interface SeatProps {
  room: Room;
  seat: MicSpace;
  /** Its place among the seats, from 0: what people call the seat by. */
  position: number;
}

/** What people call a seat: the first is the host's. */
export const seatName = (position: number): string => (position === 0 ? lookupMessage('am_fix_translation_67') : String(position));

/** So many seats in a row, and fewer where they would lie over each other. Widths are in pixels. */
export const seatColumns = (most: number, avatar: number, gap = 0): string =>
  `repeat(auto-fill, minmax(max((100% - ${gap * (most - 1) + 1}px) / ${most}, ${avatar}px), 1fr))`;

/** What a screen reader says: which seat it is, who sits there, and what is special about it. */
function describe({ micUid, micStatus, userInfo }: MicSpace, position: number): string {
  const state = micUid
    ? [userInfo?.nickname, micStatus === MicStatus.MUTE && lookupMessage('self_microphone_off')]
    : [lookupMessage(micStatus === MicStatus.LOCK ? 'lock_mic' : 'hold_mic')];
  return [seatName(position), ...state].filter(Boolean).join(comma());
}

interface SeatButtonProps extends SeatProps {
  class: string;
  children: ComponentChildren;
}

/** Whatever shows a seat: a tap does what the seat offers, a long press mentions who sits there, or opens the own emojis. */
export function SeatButton({ room, seat, position, class: className, children }: SeatButtonProps) {
  const { micId, micUid, userInfo } = seat;
  // The second half of a double tap would find the person on the seat already.
  const [guard] = useState(() => createTapGuard({ throttle: true }));
  const press = useLongPress(
    async () => {
      if (room.seats.mine.peek()?.micId === micId) void (await import('../emojis/openSeatEmojis')).openSeatEmojis(room);
      else if (micUid) room.input.mention(micUid, userInfo?.nickname ?? '');
    },
    (tappedAt) => void guard.run(() => onSeatTap(room, seat, position), tappedAt),
  );
  return (
    <button type="button" data-seat={micId} aria-label={describe(seat, position)} class={`pressable min-w-0 ${className}`} {...press}>
      {children}
    </button>
  );
}
