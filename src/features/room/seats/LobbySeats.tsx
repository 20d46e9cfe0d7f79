/*
 * Draws the seats of a room with an open stage and, below them, the audience. With fixed seats
 * each one is shown, free or not; otherwise the free ones give way to a single entry to the queue.
 * Reading the signals while rendering makes the components follow each change.
 */
import { lookupMessage } from '#l10n';
import { MicSpaceMode } from '#proto/channel/enums_pb';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { AudienceGrid } from '../members/AudienceGrid';
import type { Room } from '../room';
import { onMicEntryTapped } from './managing/QueueSheet';
import { SeatTile, type TileSize } from './SeatTile';

/**
 * QueueEntry repeats these measures in its classes: h-30 and w-25 are 120 and 100, size-16 is 64.
 * Change them together, or the entry won't line up with the seats.
 */
const tile: TileSize = { width: 100, height: 120, avatar: 64, gap: 18 };

/**
 * Three seats in a row. Where people queue for a seat, only those who sit are shown, and behind them the way into
 * the queue. Below them are those who listen.
 */
export function LobbySeats({ room }: { room: Room }) {
  const isFixed = room.seats.spaceMode.value === MicSpaceMode.FIXED_MODE;
  // The position is noted before free seats are dropped. If only the third of three is taken, its
  // tile still gets position 2, not 0.
  const seats = room.shownSeats.value.map((seat, position) => ({ seat, position }));
  const shown = isFixed ? seats : seats.filter(({ seat }) => seat.micUid > 0n);
  return (
    <>
      <section class="grid shrink-0 grid-cols-3 justify-items-center gap-y-2.5 px-4.5">
        {shown.map(({ seat, position }) => (
          <SeatTile key={seat.micId} room={room} seat={seat} position={position} size={tile} />
        ))}
        {!isFixed && shown.length < seats.length && <QueueEntry room={room} />}
      </section>
      <AudienceGrid room={room} />
    </>
  );
}

function QueueEntry({ room }: { room: Room }) {
  const { all, amWaiting } = room.waitList;
  const isManager = room.roles.isManager.value;
  // The number is that of everybody waiting, and it appears only for someone who waits and is no
  // manager.
  const count = all.value.length;
  return (
    <TapGuard
      label={lookupMessage('hold_mic')}
      onTap={() => onMicEntryTapped(room)}
      class="flex h-30 w-25 flex-col items-center gap-1.5 pt-2 text-xs"
    >
      <span class="grid size-16 place-items-center rounded-full border-2 border-white/20 border-dashed">
        <Picture name="assets/channel/ic_28_mic_add.webp" class="size-6" />
      </span>
      {!isManager && amWaiting.value && lookupMessage('x_waiting', { n: count })}
    </TapGuard>
  );
}
