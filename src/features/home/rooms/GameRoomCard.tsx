/*
 * Draws a room with a game as a card: its mode and name on top, further tags below if there are
 * any, and a row of seats at the bottom. `GameRoomCard` splits the tags with `gameTagsOf` and
 * leaves the places to `Seats`. A tap opens the room, unless the caller passes an `onTap`, which
 * then replaces that entirely.
 */
import { SpecialFlag, type TopicChannelItem } from '#proto/topic_channel/room_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { ModeChip } from './ModeChip';
import { openRoom } from './openRoom';
import { gameTagsOf } from './roomFacts';

const SOURCE = 4;
/**
 * The most places drawn one by one; a room with more gets a count after them.
 */
const SEATS = 5;

interface GameRoomCardProps {
  room: TopicChannelItem;
  /** Instead of going straight in */
  onTap?: () => unknown;
  class?: string;
}

/** One room with a game on a dark ground: what is played there, and who has taken a place. */
export function GameRoomCard({ room, onTap = () => openRoom(room, SOURCE), class: className = '' }: GameRoomCardProps) {
  // Either may be absent, hence the optional access below: the card then goes without name, badge
  // or logo.
  const { channelInfo, tabInfo } = room;
  // The mode has its own chip beside the name, so only the others form the second row, which is
  // left out when empty.
  const { mode, others } = gameTagsOf(room);
  return (
    <TapGuard class={`flex flex-col gap-1.5 rounded-card bg-white/10 p-2 text-white ${className}`} onTap={onTap}>
      <span class="flex min-h-5 w-full items-center gap-1">
        <ModeChip tag={mode} onDark />
        {channelInfo?.specialFlag === SpecialFlag.OFFICIAL && <Picture name="assets/home/img_official.png" class="size-5 shrink-0" />}
        <bdi class="min-w-0 flex-1 truncate font-bold text-sm">{channelInfo?.name}</bdi>
        {tabInfo?.listLogoUri && <NetworkImageView address={tabInfo.listLogoUri} label={tabInfo.tabName} class="size-4.5 shrink-0" />}
      </span>
      {others.length > 0 && (
        <span class="flex flex-wrap gap-1">
          {others.map(({ name }) => (
            <bdi key={name} class="max-w-full truncate rounded bg-white/5 px-1 py-0.5 font-semibold text-2xs text-white/80">
              {name}
            </bdi>
          ))}
        </span>
      )}
      <Seats room={room} />
    </TapGuard>
  );
}

function Seats({ room: { channelInfo } }: { room: TopicChannelItem }) {
  // Without channel info there are no places and no count, but the row keeps its height.
  const { micCount = 0, onMicCount = 0, onMicUsers = [] } = channelInfo ?? {};
  // With 8 places and 3 people listed, three faces, two vacant places and "3/8" appear. With 4
  // places there are four circles and no count.
  return (
    <span class="flex min-h-8 items-center gap-1 min-[380px]:gap-2">
      {Array.from({ length: Math.min(micCount, SEATS) }, (_, place) => {
        // Faces fill the row from its start in the order of the list; past its end this is
        // undefined, which draws a vacant place.
        const person = onMicUsers[place];
        return person ? (
          <AvatarImage
            key={place}
            uid={person.uid}
            url={avatarUrl('user', person.uid, '', { size: 'small' })}
            size={32}
            class="rounded-full ring-1 ring-white/50"
          />
        ) : (
          <span key={place} class="grid size-8 shrink-0 place-items-center rounded-full border border-white/5 bg-white/10">
            <Picture name="assets/home/ic_home_vacancy_add_light.webp" class="size-3.75" />
          </span>
        );
      })}
      {micCount > SEATS && (
        <span class="grid size-8 shrink-0 place-items-center rounded-full bg-white/10 text-2xs text-white/70">
          {onMicCount}/{micCount}
        </span>
      )}
    </span>
  );
}
