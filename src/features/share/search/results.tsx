/*
 * Draws what a search has found, with a row layout for each kind of result. Rows picks the entry
 * of its kind from views, takes the list key from keyOf and calls draw for the content of each
 * line. An agency isn't one of the kinds, so AgencySection stands on its own and reuses the room
 * row for the rooms of the house. The one signal created here tells whether an agency's rooms are
 * all shown.
 */
import { useSignal } from '@preact/signals';
import type { ComponentChildren } from 'preact';
import { openPage } from '#core/pages';
import { newContact, Relation } from '#features/contacts';
import { FollowButton } from '#features/contacts/FollowButton';
import { PersonRow } from '#features/contacts/PersonRow';
import { GroupAvatar } from '#features/groups/GroupAvatar';
import { EnterGroupButton } from '#features/groups/joining/EnterGroupButton';
import { openGroupChat } from '#features/groups/openGroupChat';
import { PostListItem } from '#features/posts/PostListItem';
import { openRoomByLink } from '#features/room';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import type { GroupInfo } from '#proto/group/group_info_pb';
import type { TopicInfo } from '#proto/ugc/post_pb';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { avatarUrl } from '#ui/pictures/addresses';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { formatShort } from '#ui/tell/compactNumber';
import type { Agency, Found, FoundRoom, SearchKind } from './search';

/** Where people come from, for the statistics */
const FROM_SEARCH = 2;

/**
 * Serves twice: as a component in AgencySection and as a plain function that Rows calls through
 * views. Keep hooks out of it, since in a plain call they would belong to Rows and their number
 * would change with the number of results. Rooms open by channelId, while displayId is only shown.
 */
function RoomRow({ channelId, displayId, name, people }: FoundRoom) {
  return (
    <TapGuard
      class="flex w-full items-center gap-3 px-4 py-2 text-start"
      onTap={() => openRoomByLink(channelId, { channel_source: FROM_SEARCH })}
    >
      <AvatarImage uid={channelId} url={avatarUrl('channel', channelId, '')} size={48} />
      <span class="min-w-0 flex-1">
        <bdi class="block truncate font-semibold text-sm">{name}</bdi>
        <span class="text-ink-quiet text-xs">{lookupMessage('search_room_id_desc', { room_id: String(displayId) })}</span>
      </span>
      <span class="flex items-center gap-1 text-ink-quiet text-xs">
        <Picture name="assets/ugc/tab_me.webp" class="size-3.5" />
        {people}
      </span>
    </TapGuard>
  );
}

/**
 * The enter button stands beside the TapGuard, not in it, so a press on it doesn't bubble up to
 * the tap that opens the chat. An empty placeName falls through to the city of placeMark, and
 * without either the place and its icon are left out.
 */
function GroupRow(group: GroupInfo) {
  const { groupId, name, groupDisplayId, memberNumber, groupLabels, placeName, placeMark } = group;
  const place = placeName || placeMark?.cityName;
  const open = () => openGroupChat(group, { from_function: 'search_result' });
  return (
    <div class="flex items-center gap-3 px-4 py-2">
      <TapGuard class="flex min-w-0 flex-1 items-center gap-3 text-start" onTap={open}>
        <GroupAvatar group={group} size={48} />
        <span class="min-w-0 flex-1">
          <bdi class="block truncate font-semibold text-sm">{name}</bdi>
          <span class="block truncate text-ink-quiet text-xs">{lookupMessage('search_group_id_prefix', { content: groupDisplayId })}</span>
          <span class="flex items-center gap-2 overflow-hidden whitespace-nowrap text-ink-quiet text-xs">
            <span class="flex items-center gap-1">
              <Picture name="assets/ugc/tab_me.webp" class="size-3.5" />
              {memberNumber}
            </span>
            {place && (
              <span class="flex items-center gap-0.5">
                <Picture name="assets/group/ic_positioning.webp" class="size-3.5" />
                {place}
              </span>
            )}
            {groupLabels.map(({ text }) => (
              <span key={text} class="rounded-full bg-accent/10 px-2">
                {text}
              </span>
            ))}
          </span>
        </span>
      </TapGuard>
      <EnterGroupButton groupId={groupId} name={name} />
    </div>
  );
}

/**
 * The # is put before the name for display only; the topic page gets the bare name along with the
 * id.
 */
const TopicRow = ({ id, name, postCount }: TopicInfo) => (
  <TapGuard
    class="flex min-h-11 w-full items-center gap-3 px-4 text-start"
    onTap={() => openPage('ugcTopicPost', { topicId: id, topicName: name })}
  >
    <span dir="auto" class="min-w-0 flex-1 truncate font-semibold text-sm">
      #{name}
    </span>
    <span class="text-ink-quiet text-xs">{lookupMessage('ugc_topic_detail_number_post', { number: formatShort(Number(postCount)) })}</span>
    <Picture name="assets/channel/ic_general_arrows_right_black.webp" class="size-4 text-ink-faint" />
  </TapGuard>
);

/**
 * Decides both whether the list starts whole and where it is cut, so the two agree: 3 rooms are
 * all shown without a button, 4 show the first 3 and the button.
 */
const AGENCY_ROOMS = 3;

/** A house with its rooms, some of them until one asks for all. */
export function AgencySection({ agency: { info, rooms } }: { agency: Agency }) {
  // The starting value counts on the first render only; useSignal keeps the same signal
  // afterwards, so rooms that change later don't fold or unfold the list.
  const hasAll = useSignal(rooms.length <= AGENCY_ROOMS);
  return (
    <section class="pt-4">
      <h2 class="px-4 pb-2 font-bold text-base">{lookupMessage('search_clan')}</h2>
      <div class="mx-4 flex items-center gap-3 rounded-card bg-gradient-play deepened p-3 text-white">
        <NetworkImageView address={info.agentAvatar} class="size-11" />
        <span class="min-w-0 flex-1">
          <bdi class="own-end font-bold text-base">{info.agentName}</bdi>
          <span class="text-xs">{lookupMessage('relationship_show_id', { showId: String(info.clanId) })}</span>
        </span>
        <span class="flex items-center gap-1 text-sm">
          <Picture name="assets/ugc/tab_me.webp" class="size-4" />
          {info.anchorCount}
        </span>
      </div>
      <ul>
        {(hasAll.value ? rooms : rooms.slice(0, AGENCY_ROOMS)).map((room) => (
          <li key={room.channelId}>
            <RoomRow {...room} />
          </li>
        ))}
      </ul>
      {!hasAll.value && (
        <button
          type="button"
          class="pressable flex min-h-10 w-full items-center justify-center text-ink-quiet text-xs"
          onClick={() => {
            // Nothing sets this back. The section reads the signal while rendering, so the write
            // draws it again with all rooms and without the button.
            hasAll.value = true;
          }}
        >
          {lookupMessage('search_all_clan_channel_title')}
        </button>
      )}
    </section>
  );
}

/** How each kind is called, and how one result of it looks */
export const views: {
  /**
   * Mapping over SearchKind makes a kind without a view a type error, and Found[Kind][number]
   * gives both functions the item type of their own list, such as a Post for 'post'.
   */
  readonly [Kind in SearchKind]: {
    title: PlainMessageKey;
    keyOf(item: Found[Kind][number]): bigint;
    draw(item: Found[Kind][number]): ComponentChildren;
  };
} = {
  topic: { title: 'search_topic', keyOf: ({ id }) => id, draw: TopicRow },
  post: { title: 'search_post', keyOf: (post) => post.peek().id, draw: (post) => <PostListItem post={post} /> },
  channel: { title: 'search_room', keyOf: ({ channelId }) => channelId, draw: RoomRow },
  user: {
    title: 'search_user',
    keyOf: ({ uid }) => uid,
    // The contact is made with an undefined relation, so nothing passed here says whether the two
    // follow each other; FollowButton gets the uid. The number shown is the username, not the uid.
    draw: (user) => (
      <PersonRow
        contact={newContact(user, Relation.RELATION_UNDEFINED)}
        facts={<span class="text-ink-quiet text-xs">{lookupMessage('relationship_show_id', { showId: user.username })}</span>}
      >
        <FollowButton uid={user.uid} source="search_list" />
      </PersonRow>
    ),
  },
  group: { title: 'search_group', keyOf: ({ groupId }) => groupId, draw: GroupRow },
};

/** Some results of one kind */
export function Rows<Kind extends SearchKind>({ kind, items }: { kind: Kind; items: readonly Found[Kind][number][] }) {
  // Looking up by the generic Kind keeps both functions tied to the type of items.
  const { keyOf, draw } = views[kind];
  return (
    <ul>
      {items.map((item) => (
        <li key={keyOf(item)}>{draw(item)}</li>
      ))}
    </ul>
  );
}
