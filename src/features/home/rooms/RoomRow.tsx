/*
 * Lays out one room as a row: a cover at the side, then a line with the name, a line on what goes
 * on, and a line of people. The kind of the room, read through `roomFacts`, decides which cover,
 * tags and seats appear. A decoration frame overrides part of that, with another line of people
 * and a heat figure. The row handles no taps itself; that is left to whatever it is placed in.
 */
import { RANKED_GAME } from '#features/people/rankedGame';
import { lookupMessage } from '#l10n';
import { TabType } from '#proto/core/enums_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { Dotted } from './Dotted';
import { FaceStack } from './FaceStack';
import { HeatMark } from './HeatMark';
import { KindBadge } from './KindBadge';
import { isKnown, KnownBadge } from './KnownBadge';
import { ModeChip } from './ModeChip';
import { freeSeatsOf, gameTagsOf, hasCover, idOf, isForPlayers, isPlaying, isPublishing, kindOf, programmeOf } from './roomFacts';
import { SeatHolders } from './SeatHolders';

/** A room in a list on white: its picture, its name, what they do there, who sits there and how many there are. */
export function RoomRow({ room }: { room: TopicChannelItem }) {
  const { channelInfo, ownerInfo, channelDecoration } = room;
  // Only teams get the chip. The remaining tags go to `Description`, so the mode is not repeated
  // in the second line.
  const mode = kindOf(room) === TabType.TEAM_GAME ? gameTagsOf(room).mode : undefined;
  // An address here changes the whole row: more room at the top, a background picture, no flag,
  // host and guests in place of the seats, and the heat figure. The frame itself is drawn last,
  // over everything, and lets taps through.
  const frame = channelDecoration?.resourceUrl;
  return (
    // A frame has its crown where the first line would begin.
    <span class={`relative isolate flex min-h-22 items-center gap-3 rounded-card bg-fill px-2 pb-2 ${frame ? 'pt-4' : 'pt-2'}`}>
      {frame && <Picture name="assets/home/home_channel_item_bg.webp" fit="cover" class="absolute inset-0 -z-10 size-full rounded-card" />}
      {hasCover(room) && <Cover room={room} />}
      <span class="flex min-w-0 flex-1 flex-col gap-1.5">
        {/* A badge in the corner needs its place. */}
        <span class={`flex min-w-0 items-center gap-1 font-bold text-sm ${isKnown(room) ? 'pe-16' : ''}`}>
          <ModeChip tag={mode} />
          <PowerChip room={room} />
          {!frame && ownerInfo?.countryFlag && <span class="shrink-0 font-normal">{ownerInfo.countryFlag}</span>}
          <bdi class="truncate">{channelInfo?.name}</bdi>
        </span>
        <Description room={room} />
        <span class="flex items-center gap-2">
          {frame ? <HostAndGuests room={room} /> : isForPlayers(room) ? <SeatHolders room={room} counted /> : <People room={room} />}
          <span class="ms-auto flex items-center gap-2">
            {isPlaying(room) && <Dotted text={lookupMessage('tip_home_playing')} class="bg-accent-bright/30" />}
            {!isPlaying(room) && isPublishing(room) && <Picture name="assets/home/ic_home_channel_state.gif" class="size-4" />}
            {frame && <HeatMark room={room} class="text-accent text-2xs!" />}
          </span>
        </span>
      </span>
      <KnownBadge room={room} class="absolute inset-e-2 top-2" />
      {frame && <NetworkImageView address={frame} fit="fill" class="pointer-events-none absolute! -inset-x-1.75 -inset-y-1.5" />}
    </span>
  );
}

/** How strong the host is, in the game whose players ask for it */
const PowerChip = ({ room: { channelInfo, tabInfo } }: { room: TopicChannelItem }) =>
  channelInfo?.power && tabInfo?.tagCollectionId === RANKED_GAME ? (
    <span class="flex shrink-0 items-center rounded bg-gold/10 px-1 py-0.5 font-semibold text-2xs text-gold">
      <Picture name="assets/entertainment/ic_power.webp" class="size-3" />
      <span class="sr-only">{lookupMessage('mlbb_tag_power')}</span>
      {channelInfo.power}
    </span>
  ) : null;

/** Of a film: 16 to 9 */
const wide = 'h-16 w-28.5 rounded-chip';

/**
 * Tries the film's own cover first, then for a `RANK_LOBBY` room without one a logo on black of
 * the same size, and else the room's picture as a square. `RoomRow` leaves it out where `hasCover`
 * says no, so a team's row begins with its words.
 */
function Cover({ room }: { room: TopicChannelItem }) {
  const { channelInfo, video } = room;
  return (
    <span class="relative shrink-0">
      {video?.cover ? (
        <NetworkImageView address={video.cover} class={wide} />
      ) : kindOf(room) === TabType.RANK_LOBBY ? (
        <span class={`grid place-items-center bg-black text-white ${wide}`}>
          <Picture name="assets/channel/logo_youtube.webp" class="h-7 w-24" />
        </span>
      ) : (
        <NetworkImageView address={avatarUrl('channel', idOf(room), room.avatarObjectKey)} class="size-18 rounded-chip" />
      )}
      {channelInfo?.isPkNow && (
        <span class="absolute inset-s-0 top-0 rounded-ss-chip rounded-ee bg-black/50">
          <Picture name="assets/lottie/pk_game/pk_gameing/data.json" class="h-5 w-6.25" />
        </span>
      )}
      <span class="absolute inset-x-0 -bottom-1.5 flex justify-center">
        <KindBadge room={room} class="rounded-full border-2 border-white bg-white" />
      </span>
    </span>
  );
}

/**
 * A `topic` has no entry, so it gets no icon; its text begins with "#" already.
 */
const programmeIcons: Record<string, PictureName> = {
  video: 'assets/entertainment/ic_room_video.webp',
  music: 'assets/entertainment/ic_room_music.webp',
};

/** The film, topic or song of a room, or what its team plays; else whether there is a seat. */
function Description({ room }: { room: TopicChannelItem }) {
  const programme = programmeOf(room);
  // Without the mode, which stands in the first line. For other kinds the list is empty, and the
  // line falls through to programme or seats.
  const tags = kindOf(room) === TabType.TEAM_GAME ? gameTagsOf(room).others : [];
  // Tags hide no programme, because `programmeOf` has none for a team.
  if (tags.length) {
    return (
      <span class="scrollbar-none flex min-w-0 gap-1 overflow-x-auto">
        {tags.map(({ name }) => (
          <bdi key={name} class="shrink-0 rounded bg-ink/5 px-1 py-0.5 font-semibold text-2xs text-ink/80">
            {name}
          </bdi>
        ))}
      </span>
    );
  }
  // Used only where there is no programme. With 8 seats and 6 taken, the text is given a count of
  // 2; with none free, another text without a count is taken.
  const free = freeSeatsOf(room);
  const icon = programme && programmeIcons[programme.kind];
  const seats = free ? lookupMessage('channel_tile_desc_text2', { count: free }) : lookupMessage('channel_tile_desc_text1');
  return (
    <span class="flex min-w-0 items-center gap-1 font-semibold text-2xs text-ink-quiet">
      {icon && <Picture name={icon} class="size-3 shrink-0" />}
      {programme ? <bdi class="truncate">{programme.text}</bdi> : seats}
    </span>
  );
}

/**
 * Compared with `micId`, so it is the number of a seat and not an index into `onMicUsers`.
 */
const HOST_SEAT = 1;

/** Who keeps the room, with a bar of gold, and those with them. */
function HostAndGuests({ room: { channelInfo } }: { room: TopicChannelItem }) {
  // The host is whoever sits on that seat, not the owner of the room. When it is empty, an empty
  // face stands beside the bar.
  const host = channelInfo?.onMicUsers.find(({ micId }) => micId === HOST_SEAT)?.uid;
  // Takes the host out so that nobody is shown twice: members 7, 9 and 12 with host 9 leave 7 and
  // 12. Without a host all members stay.
  const guests = channelInfo?.memberUids.filter((uid) => uid !== host) ?? [];
  return (
    <span class="flex items-center gap-1.5" aria-hidden="true">
      <i class="h-4.5 w-1.75 rounded bg-linear-to-b from-[#ff9a57] to-[#ffcb60]" />
      {host ? <FaceStack uids={[host]} size={20} step={0} /> : <Picture name="assets/home/ic_avatar_holder_disable.webp" class="size-5" />}
      <FaceStack uids={guests} size={16} step={13} />
    </span>
  );
}

/**
 * The number of circles is fixed, so that rows keep the same width however many are there.
 */
const FACES = 5;

/** How many are in the room, and the faces of those who sit. */
function People({ room: { channelInfo } }: { room: TopicChannelItem }) {
  return (
    <>
      <span class="flex min-h-5 items-center gap-0.5 rounded-full bg-deep ps-1 pe-1.5 font-semibold text-2xs text-white">
        <Picture name="assets/channel/ic_under_mic_people.webp" class="size-3" />
        {channelInfo?.personCount}
      </span>
      <span class="flex gap-1" aria-hidden="true">
        {Array.from({ length: FACES }, (_, place) => {
          // Past the end of the list this is undefined and an empty circle is drawn: two members
          // give two faces and three empty circles. The figure before them is `personCount`, which
          // doesn't depend on these faces.
          const uid = channelInfo?.memberUids[place];
          return (
            <span
              key={place}
              class="grid size-5 place-items-center overflow-hidden rounded-full border border-ink/5 bg-ink/5 text-ink-faint"
            >
              {uid ? (
                <img src={avatarUrl('user', uid, '', { size: 'small' })} alt="" draggable={false} class="size-full" />
              ) : (
                <Picture name="assets/home/ic_avatar_holder_disable.webp" class="size-2" />
              )}
            </span>
          );
        })}
      </span>
    </>
  );
}
