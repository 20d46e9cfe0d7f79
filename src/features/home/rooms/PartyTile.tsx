/*
 * Draws a room as a square to tap, in layers where the later lie over the earlier: the ground, a
 * dark shade that keeps white words readable, then badges, tags and the lines at the foot.
 * `hasCover` chooses the ground: the room's picture, or else the colours and logo of its tab, with
 * the game tags on top. A tap hands room, source and position on to `openRoom`. `memo` compares
 * the props shallowly, so a room that is changed in place does not make its tile draw again; it
 * takes a new object.
 */
import { memo } from 'preact/compat';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { CyclingFaces } from './CyclingFaces';
import { HeatMark } from './HeatMark';
import { KindBadge } from './KindBadge';
import { KnownBadge } from './KnownBadge';
import { openRoom } from './openRoom';
import { freeSeatsOf, gameTagsOf, hasCover, idOf, isForPlayers } from './roomFacts';
import { SeatHolders } from './SeatHolders';

interface PartyTileProps {
  room: TopicChannelItem;
  /** Its place in the whole list, from 0 */
  position: number;
  /** Which list leads into the room */
  source: number;
}

/** A room as a square picture with its people in it; two stand side by side. */
export const PartyTile = memo(({ room, position, source }: PartyTileProps) => {
  const { channelInfo, tabInfo, ownerInfo } = room;
  // With 8 seats and 5 taken this is 3, and it never falls below 0. The words for it appear only
  // in rooms that are not for players, and not when it is 0; rooms for players draw their seats
  // instead.
  const freeSeats = freeSeatsOf(room);
  // Takes two colours or more to be drawn: `#123` and `#456` become `linear-gradient(135deg,
  // #123,#456)`. With fewer, the faint white of the tile itself stays.
  const ground = tabInfo?.backgroundUi?.linearBackgroundColor ?? [];
  return (
    <TapGuard
      class="relative block aspect-square w-full overflow-hidden rounded-card bg-white/10 text-white"
      onTap={() => openRoom(room, source, position)}
    >
      {hasCover(room) ? (
        <img
          src={avatarUrl('channel', idOf(room), room.avatarObjectKey, { size: 174 })}
          alt=""
          loading="lazy"
          draggable={false}
          class="absolute inset-0 size-full object-cover"
        />
      ) : (
        <>
          {ground.length > 1 && (
            <span class="absolute inset-0 opacity-70" style={{ background: `linear-gradient(135deg, ${ground.join()})` }} />
          )}
          {tabInfo?.listLogoUri && (
            <img
              src={tabInfo.listLogoUri}
              alt=""
              loading="lazy"
              draggable={false}
              class="absolute end-2 top-14 size-14 rotate-6 opacity-90"
            />
          )}
        </>
      )}
      <span class="absolute inset-x-0 bottom-0 h-2/3 bg-linear-to-t from-45% from-[#10002a]/75 to-transparent" />
      <span class="absolute inset-x-2 top-2 flex justify-between gap-1">
        <KindBadge room={room} class="shrink-0" />
        <CornerBadge room={room} />
      </span>
      {!hasCover(room) && <GameTags room={room} />}
      <span class="absolute inset-x-2 bottom-2 flex flex-col gap-0.5">
        <span class="flex h-[max(18px,1rem)] flex-wrap items-center gap-x-1 overflow-hidden px-px">
          {ownerInfo?.countryFlag && (
            <>
              <span class="text-base leading-none">{ownerInfo.countryFlag}</span>
              <span class="h-2.75 w-px bg-white/10" />
            </>
          )}
          {isForPlayers(room) ? (
            <SeatHolders room={room} />
          ) : (
            <>
              <CyclingFaces uids={channelInfo?.onMicUsers.map(({ uid }) => uid) ?? []} size={16} step={12} most={3} />
              {freeSeats > 0 && (
                <span class="whitespace-nowrap text-2xs">{lookupMessage('home_remain_reseats', { count: freeSeats })}</span>
              )}
            </>
          )}
        </span>
        <bdi class="max-w-full self-start truncate text-xs">{channelInfo?.name}</bdi>
        <HeatMark room={room} class="ps-0.5" />
      </span>
    </TapGuard>
  );
});

/** The best reason to come in: a contest, friends who are there, or that one likes the room. */
function CornerBadge({ room }: { room: TopicChannelItem }) {
  const { channelInfo } = room;
  // A contest takes the corner from friends and favourites. When both flags are set,
  // `isInChannelPkNow` decides which picture is shown.
  if (channelInfo?.isInChannelPkNow || channelInfo?.isPkNow) {
    return (
      <Picture
        name={channelInfo.isInChannelPkNow ? 'assets/home/home_channel_in_pk.png' : 'assets/home/home_channel_in_pk_between_channel.png'}
        class="absolute -inset-e-2 -top-2 h-4.5 w-10"
      />
    );
  }
  // `KnownBadge` returns nothing for a room that is not known, so the corner may stay empty.
  return <KnownBadge room={room} class="ms-auto min-w-0" />;
}

/** What is played, where there is no picture: "Ranked", "Epic", "2 wanted". */
function GameTags({ room }: { room: TopicChannelItem }) {
  // Shows the mode among the other tags, in the order they came; `gameTagsOf` has already put the
  // number of wanted players into words.
  return (
    <span class="absolute inset-x-2 top-8 flex flex-wrap gap-1 font-semibold text-2xs">
      {gameTagsOf(room).all.map(({ name }) => (
        <span key={name} class="rounded-chip bg-white/20 px-1.5 py-0.5">
          <bdi>{name}</bdi>
        </span>
      ))}
    </span>
  );
}
