/*
 * Decides how the seats of a room are laid out and places the chips, the room's figures and its
 * choices around them. SeatArea draws the frame, Arrangement picks one layout by the room's kind
 * and abilities, and PartySeats works out its rows from a table keyed by the number of seats.
 * During a PK it takes a lower copy of the same arrangement and adds the scores, time and givers.
 * The strip above a game is a plain row that scrolls sideways.
 */
import { canHoldPk } from '#core/pkSides';
import { KaraokeStage } from '#features/room-media/karaoke/KaraokeStage';
import { NowPlaying } from '#features/room-media/music/NowPlaying';
import { lookupMessage } from '#l10n';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { partOnDemand } from '#ui/partOnDemand';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { hasPlaceForActivities } from '../activities/activities';
import { BoxEntrance } from '../boxes/BoxEntrance';
import { FanGroupEntrance } from '../fanGroup/FanGroupEntrance';
import { CallsChip } from '../inviting/CallsChip';
import { PkCountdown, PkScores, PkTime, PkTopGivers } from '../pk/PkBoard';
import { PublishChip } from '../publishing/PublishChip';
import type { Room } from '../room';
import { LobbyChips, NoticeChip } from '../top/LobbyChips';
import { RoomChoices } from '../top/RoomChoices';
import { RoomFigures } from '../top/RoomFigures';
import { LobbySeats } from './LobbySeats';
import { SeatGameStatus } from './marks/SeatGameStatus';
import { OrderSeats } from './OrderSeats';
import { SeatAvatar } from './SeatAvatar';
import { SeatButton, seatColumns } from './SeatButton';
import { SeatTile, type TileSize } from './SeatTile';
import { TeamSeats } from './TeamSeats';

/**
 * Its code is loaded on demand, as only rooms for hire show it.
 */
const QuickConvene = partOnDemand(() => import('#features/companions/quickOrder/QuickConvene'));

/**
 * Describes a row of leading seats, placed side by side with a gap, and a grid of equal columns
 * for the rest. For 12 seats, 2 stand above and 10 fill two rows of five; for 19, 1 stands above
 * and 18 fill three rows of six.
 */
interface Arranging {
  /** Seats that stand alone above the grid; without a number, those of the hosts. */
  first?: number;
  firstSize: TileSize;
  gap?: number;
  columns: number;
  size: TileSize;
}

const plain: TileSize = { width: 97, height: 120, avatar: 60, gap: 18 };
const big: TileSize = { width: 88, height: 116, avatar: 60, gap: 14 };
/**
 * It has no width, unlike the two above: in the grid the columns decide that.
 */
const small: TileSize = { height: 100, avatar: 52, gap: 12 };

/** How so many seats stand on the screen. */
const arrangements: Readonly<Record<number, Arranging>> = {
  2: { first: 2, firstSize: { width: 132, height: 159, avatar: 90, gap: 21 }, gap: 12, columns: 5, size: small },
  12: { first: 2, firstSize: big, gap: 10, columns: 5, size: small },
  15: { first: 0, firstSize: big, columns: 5, size: small },
  19: { first: 1, firstSize: big, columns: 6, size: { height: 88, avatar: 43, gap: 10 } },
  20: { first: 0, firstSize: big, columns: 5, size: small },
};
/**
 * Serves each number of seats that the table doesn't list. With 9 seats and one host, 1 stands
 * above and 8 fill two rows of four.
 */
const usual: Arranging = { firstSize: plain, columns: 4, size: { height: 120, avatar: 60, gap: 18 } };

/** During a PK the scores and givers take what the seats leave free, so that all of it fits a short screen. */
const low = (size: TileSize): TileSize => ({ ...size, height: Math.min(size.height - 3, 106) });
/**
 * The keys are the arrangement objects themselves, so a lookup succeeds only with the very object
 * from the table or `usual`, never with a copy. Heights lose 3 and stop at 106: 100 becomes 97,
 * while 120 and 159 both become 106. Widths, avatars and gaps stay as they were.
 */
const lowArrangements = new Map(
  [usual, ...Object.values(arrangements)].map((arranging) => [
    arranging,
    { ...arranging, firstSize: low(arranging.firstSize), size: low(arranging.size) },
  ]),
);

/**
 * The panel's code is imported at the press, so a room where nobody opens it doesn't load it.
 */
const EffectShortcut = ({ room }: { room: Room }) => (
  <CompactIconButton
    label={lookupMessage('channel_sound_effect')}
    class="size-6 rounded-full bg-white/10"
    onPress={async () => void (await import('#features/quick-chats/RoomEffects')).openRoomEffects(room)}
  >
    <Picture name="assets/channel/channel_sound_effect.webp" class="size-4" />
  </CompactIconButton>
);

/** The seats of the room as its kind arranges them. */
export function SeatArea({ room }: { room: Room }) {
  // Until there are seats nothing is drawn, not even the chips.
  if (!room.shownSeats.value.length) return null;
  // Tells whether the chips may lie over the free space beside the leading seats instead of taking
  // a row of their own. The first seat decides, or that the room is for hire.
  const hasRoomBeside = room.shownSeats.value[0]?.micType === MicType.HOST_MIC || room.info.has('hire');
  // Taps pass through the outer box and are caught again by its contents. When the chips lie over
  // the seats, their row lets taps through as well and only its buttons take them; otherwise it
  // would cover the seats below. A room for hire has its figures in the row at the top, so they
  // are left out among the chips.
  return (
    // What hangs over the upper edge of a seat, like a frame, is drawn into the margin.
    <div class="scrollbar-none pointer-events-none -mt-2 min-h-0 overflow-x-clip overflow-y-auto overscroll-contain pt-2">
      {room.info.has('hire') && (
        <div class="pointer-events-auto flex min-h-8.5 items-start justify-end px-3 pt-1">
          <RoomFigures room={room} brief={false} />
          <QuickConvene />
        </div>
      )}
      <div class="pointer-events-auto relative">
        <div
          class={`flex items-center justify-end gap-1.5 px-3 @max-[375px]:gap-1 @max-[375px]:px-2 ${hasRoomBeside ? 'pointer-events-none absolute inset-x-0 top-2 z-1 [&_button]:pointer-events-auto' : 'pb-1 empty:hidden'}`}
        >
          <NowPlaying room={room} class={hasRoomBeside ? 'absolute start-3 top-9.5' : 'shrink-0'} />
          {!room.info.has('hire') && (
            <RoomFigures room={room} brief={hasRoomBeside && arrangements[room.shownSeats.value.length]?.first === 2} />
          )}
          <LobbyChips room={room} />
          <NoticeChip room={room} class={hasRoomBeside ? 'absolute! end-3 top-13' : ''} />
          {!hasPlaceForActivities(room) && <BoxEntrance room={room} />}
          {room.seats.mine.value && room.quickChats.hasEffectShortcut.value && <EffectShortcut room={room} />}
          {!room.info.has('players') && <CallsChip room={room} />}
          <PublishChip room={room} />
          <FanGroupEntrance room={room} />
        </div>
        <RoomChoices room={room} />
        <Arrangement room={room} />
      </div>
    </div>
  );
}

function Arrangement({ room }: { room: Room }) {
  const { info } = room;
  // The first match wins, so the order of these checks matters: a room that is inside a game gets
  // the strip even if it also has a song stage. Whatever matches nothing ends with the team seats.
  if (info.kind.value === 'webGame') return null; // they stand beside the game
  if (info.has('insideGame')) return <SeatStrip room={room} />;
  if (info.has('hire')) return <OrderSeats room={room} />;
  if (info.kind.value === 'openStage') return <LobbySeats room={room} />;
  if (info.has('songStage')) return <KaraokeStage room={room} />;
  return info.kind.value === 'party' ? <PartySeats room={room} /> : <TeamSeats room={room} />;
}

/** The colours of the two teams, behind their seats. */
const teamGround =
  'pt-4 before:absolute before:inset-0 before:bg-[linear-gradient(color-mix(in_srgb,var(--color-team-blue-deep)_45%,transparent),transparent),linear-gradient(color-mix(in_srgb,var(--color-team-red-deep)_45%,transparent),transparent)] before:bg-size-[50%_100%] before:bg-no-repeat before:bg-position-[left,right] rtl:before:bg-position-[right,left]';

/** The hosts' seats above all others. */
function PartySeats({ room }: { room: Room }) {
  const seats = room.shownSeats.value;
  // Hosts are counted by type, but the row above is cut from the front of the list, so the count
  // fits only while hosts come first.
  const hosts = seats.filter((seat) => seat.micType === MicType.HOST_MIC).length;
  // A PK may run with a number of seats that can't show it; then the usual layout stays and none
  // of the PK's parts appear.
  const isPk = room.pk.running.value !== undefined && canHoldPk(seats.length);
  const arranging = arrangements[seats.length] ?? usual;
  // The default applies only where `first` is undefined, so a 0 from the table really means no row
  // above. Without any host one seat still stands there. The lookup can't miss, since
  // lowArrangements was made from the same objects that `arranging` is chosen from.
  const { first: hostCount = Math.max(1, hosts), firstSize, gap = 0, columns, size } = isPk ? lowArrangements.get(arranging)! : arranging;
  /** A seat's neighbours are those in its own row of so many. */
  const tiles = (some: readonly MicSpace[], first: number, tileSize: TileSize, inRow = some.length) =>
    some.map((seat, index) => (
      <SeatTile
        key={seat.micId}
        room={room}
        seat={seat}
        position={first + index}
        size={tileSize}
        before={index % inRow ? some[index - 1]?.micUid : 0n}
        after={(index + 1) % inRow ? some[index + 1]?.micUid : 0n}
      />
    ));
  // Positions run on from the upper row into the grid. In a grid of four columns, index 3 gets 0n
  // as the neighbour after it and index 4 gets 0n as the one before, because 4 % 4 is 0: they are
  // next to each other in the list but not on the screen. The upper row is one single row, so only
  // its ends lack a neighbour.
  return (
    <section class="relative shrink-0 px-1">
      {hostCount > 0 && (
        <div class="flex justify-center" style={{ gap }}>
          {tiles(seats.slice(0, hostCount), 0, firstSize)}
        </div>
      )}
      {isPk && <PkScores room={room} />}
      <div class={`relative grid ${isPk ? teamGround : ''}`} style={{ gridTemplateColumns: seatColumns(columns, size.avatar) }}>
        {isPk && (
          <div class="-translate-x-1/2 absolute start-1/2 top-px z-1 rtl:translate-x-1/2">
            <PkTime room={room} />
          </div>
        )}
        {tiles(seats.slice(hostCount), hostCount, size, columns)}
      </div>
      {isPk && <PkTopGivers room={room} />}
      {isPk && <PkCountdown room={room} />}
    </section>
  );
}

/** One row above a game; eight seats fill it, more are reached by scrolling. */
const SeatStrip = ({ room }: { room: Room }) => (
  <section class="scrollbar-none flex h-14 shrink-0 items-center overflow-x-auto px-1.5">
    {room.shownSeats.value.map((seat, position) => (
      <SeatButton
        key={seat.micId}
        room={room}
        seat={seat}
        position={position}
        class="grid w-[max(44px,(100cqw-14px)/8)] shrink-0 place-items-center"
      >
        <span class="relative">
          <SeatAvatar room={room} seat={seat} size={40} />
          <SeatGameStatus room={room} uid={seat.micUid} />
        </span>
      </SeatButton>
    ))}
  </section>
);
