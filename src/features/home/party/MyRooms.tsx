/*
 * Builds the head of the section of one's own rooms: the own room or an offer to create one, a
 * strip of followed rooms, and the heading for the recent ones. Nothing is fetched here: it reads
 * the signals in `lists` while drawing, so tiles come and go as loads fill them. Room tiles lead
 * on through `openRoom`, the headings and the creation tile through `openPage`.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { HeatMark } from '../rooms/HeatMark';
import { KindBadge } from '../rooms/KindBadge';
import { openRoom } from '../rooms/openRoom';
import { hasCover, idOf, isOffline } from '../rooms/roomFacts';
import type { PartyLists } from './partyLists';

/** The own room, the favourites, and the heading of the rooms visited lately. */
export function MyRooms({ lists }: { lists: PartyLists }) {
  // These are the signals themselves, not their values. Reading `.value` in the markup below is
  // what subscribes this component, so a later load redraws it without new props.
  const {
    ownRooms: { ownRoom, favourites },
    lists: { mine },
  } = lists;
  // A known own room is shown whatever state `mine` is in. Without one, the creation tile still
  // waits until `mine` is 'ready'; before that the place stays empty, so that nobody is offered a
  // new room while the page is still loading.
  return (
    <div class="pt-2">
      <div class="px-4 pb-4">
        {ownRoom.value ? <MyRoomTile room={ownRoom.value} /> : mine.state.value === 'ready' && <CreateRoomTile />}
      </div>
      {favourites.value.length > 0 && (
        <>
          <Heading title={lookupMessage('related_tab_favorites')} index={0} />
          <div class="scrollbar-none flex gap-3 overflow-x-auto px-4 pb-4">
            {favourites.value.map((room) => (
              <Favourite key={String(idOf(room))} room={room} />
            ))}
          </div>
        </>
      )}
      {mine.items.value.length > 0 && <Heading title={lookupMessage('home_tab_recently')} index={1} />}
    </div>
  );
}

/**
 * `index` goes along as `related_room_index` when "more" is tapped, 0 for the favourites and 1 for
 * the recent rooms, so it has to agree with what the `related_room` page expects.
 */
function Heading({ title, index }: { title: string; index: number }) {
  return (
    <div class="flex min-h-10.5 items-center justify-between px-4">
      <h2 class="font-bold text-sm">{title}</h2>
      <button
        type="button"
        class="pressable touch-target flex items-center font-bold text-white/80 text-xs"
        onClick={() => openPage('related_room', { related_room_index: index })}
      >
        {lookupMessage('more')}
        <Picture name="assets/home/ic_arrow_right_small.webp" class="size-4" />
      </button>
    </div>
  );
}

/**
 * A room with a cover gets an address built from its id and `avatarObjectKey`. Otherwise the logo
 * of its tab stands in, and without tab info the address is an empty string. The three infos may
 * be missing, hence the `?.` throughout, and an empty topic takes up no line.
 */
function MyRoomTile({ room }: { room: TopicChannelItem }) {
  const { channelInfo, ownerInfo, tabInfo } = room;
  return (
    <TapGuard class="flex min-h-24 w-full items-center gap-2.5 rounded-card-small bg-white/10 p-2" onTap={() => openRoom(room, 40, 0)}>
      <NetworkImageView
        address={hasCover(room) ? avatarUrl('channel', idOf(room), room.avatarObjectKey) : (tabInfo?.listLogoUri ?? '')}
        class="size-20 shrink-0 rounded-chip bg-white/10"
      />
      <span class="flex min-w-0 flex-1 flex-col gap-1.5">
        <span class="truncate text-sm">
          <bdi class="own-end">{channelInfo?.name}</bdi>
        </span>
        <span class="flex items-center gap-1">
          <span class="text-base leading-none">{ownerInfo?.countryFlag}</span>
          <KindBadge room={room} />
          <HeatMark room={room} class="ms-auto text-[#b79bff] text-xs!" />
        </span>
        {channelInfo?.topic && (
          <span class="line-clamp-2 text-white/80 text-xs">
            <bdi>{channelInfo.topic}</bdi>
          </span>
        )}
      </span>
    </TapGuard>
  );
}

/**
 * The gradient is turned round for right-to-left scripts by hand, because `bg-linear-to-r` names a
 * fixed side, unlike `ms-auto` or `inset-e-1`, which follow the direction of the text.
 */
function CreateRoomTile() {
  return (
    <TapGuard
      class="flex min-h-20 w-full items-center gap-3 rounded-card bg-linear-to-r from-violet/50 to-pink/40 px-4 rtl:bg-linear-to-l"
      onTap={() => openPage('createRoomAndPost', { tab_index: 0 })}
    >
      <Picture name="assets/home/img_home_chat_entrance.webp" class="size-12 shrink-0" />
      <span class="min-w-0 flex-1 font-bold text-base">{lookupMessage('home_related_create_my_channel')}</span>
      <Picture name="assets/home/related_my_channel_empty_create_ic.png" class="size-7 shrink-0" />
    </TapGuard>
  );
}

/**
 * An offline room is dimmed and loses its count of people, but can still be tapped. Unlike
 * `MyRoomTile`, this builds the address without asking `hasCover`, so no tab logo stands in here.
 */
function Favourite({ room }: { room: TopicChannelItem }) {
  return (
    <TapGuard
      class={`flex w-18 shrink-0 flex-col items-center gap-1 ${isOffline(room) ? 'opacity-50' : ''}`}
      onTap={() => openRoom(room, 102)}
    >
      <span class="relative">
        <NetworkImageView address={avatarUrl('channel', idOf(room), room.avatarObjectKey)} class="size-16 rounded-card bg-white/10" />
        {!isOffline(room) && (
          <span class="absolute inset-e-1 bottom-1 flex items-center gap-0.5 rounded-full bg-black/50 px-1 text-2xs">
            <Picture name="assets/home/ico_card_people.webp" class="size-2.5" />
            {room.channelInfo?.personCount}
          </span>
        )}
      </span>
      <span class="w-full truncate text-center text-2xs">
        <bdi class="own-end">{room.channelInfo?.name}</bdi>
      </span>
    </TapGuard>
  );
}
