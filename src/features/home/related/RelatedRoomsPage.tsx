/*
 * Shows the rooms a person follows and those they visited, in two tabs. `createRelatedRooms` holds
 * the state of both lists for as long as the page lives: it loads them together, refreshes them
 * together and takes out a favourite that is no longer followed. The page itself starts the
 * loading, asks for a refresh when it comes back on top, and turns taps into opened rooms and long
 * presses on favourites into the question whether to unfollow.
 */
import { computed, signal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { type PageProps, popUntilRoute } from '#core/pages';
import { selectEntertainmentSubTab, selectHomeTab } from '#core/pages/home';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import type { TopicChannelItem } from '#proto/topic_channel/room_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import type { ShownList } from '#ui/lists/pagedList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { showTwoButtonDialog } from '#ui/overlay';
import { BadgeTabBar } from '#ui/pages/BadgeTabBar';
import { BadgeTabPageView } from '#ui/pages/BadgeTabPageView';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { createTabController } from '#ui/pages/tabs';
import { useLongPress } from '#ui/press/longPress';
import { TapGuard } from '#ui/press/TapGuard';
import { openRoom } from '../rooms/openRoom';
import { idOf } from '../rooms/roomFacts';
import { createRoomList } from '../rooms/roomList';
import { RelatedRow } from './RelatedRow';
import { labelVisits, type Visit } from './visits';

/**
 * Five minutes; the lists must be older than this before coming back to the page loads them again.
 */
const STALE_MS = 300_000;

/** Rooms that the person follows, and those where they were. */
function createRelatedRooms() {
  /** From this favourite on, nobody is there. */
  const divider = signal(0);
  const favourites = createRoomList(
    () => 'favourites',
    async (count, loadMore) => {
      const answer = await unaryCall(TopicChannel.method.listTopicChannel, { count, loadMore, list: { case: 'favorListV2', value: {} } });
      // Only the first page sets the divider, since it is compared with the index in the whole
      // list. Pages loaded later leave it as it is.
      if (!loadMore && answer.list.case === 'favorListV2') divider.value = answer.list.value.dividerIndex;
      return { rooms: answer.channelItemList, loadMore: answer.loadMore };
    },
    'in order',
  );
  const visited = createRoomList(
    () => 'visited',
    async (count, loadMore) => {
      const answer = await unaryCall(TopicChannel.method.listTopicChannel, { count, loadMore, list: { case: 'recentlyList', value: {} } });
      return { rooms: answer.channelItemList, loadMore: answer.loadMore };
    },
    'in order',
  );
  // Pages and refreshes as `visited` does, but shows its rooms with labels. These are worked out
  // over the whole list whenever it changes, so a day that runs on into the next page does not get
  // its label twice.
  const visits: ShownList<Visit> = {
    ...visited,
    items: computed(() => labelVisits(visited.items.value)),
    // The items here are visits, not rooms, so the key has to be taken from the room inside.
    keyOf: ({ room }) => idOf(room),
  };

  let loadedAt = Date.now();
  const start = () => void Promise.all([favourites.start(), visited.start()]);
  /** Whichever list is pulled down, both are fresh after that. Tells it of the one that is shown. */
  async function refresh(shown: 0 | 1): Promise<boolean> {
    // Set before the answers arrive, so coming back in the meantime does not start a second
    // refresh. A refresh that fails counts as well.
    loadedAt = Date.now();
    // Both lists run at the same time, and the pulled one waits for the slower of the two.
    const areFresh = await Promise.all([favourites.refresh(), visited.refresh()]);
    return areFresh[shown];
  }
  /** So they are for who comes back after five minutes. */
  const comeBack = () => void (Date.now() - loadedAt > STALE_MS && refresh(0));

  // Asks the service first: if that fails, the error goes to the caller and the list and the
  // divider stay as they were.
  async function unfollow(room: TopicChannelItem) {
    const id = idOf(room);
    await unaryCall(Channel.method.operateFavor, { channelId: id, operation: { case: 'deleteFavor', value: {} } });
    // The place has to be found before the room is filtered out; it is -1 if a refresh has dropped
    // the room meanwhile.
    const place = favourites.items.peek().findIndex((one) => idOf(one) === id);
    // A room above the divider moves it up by one: with the divider at 3, removing place 1 makes
    // it 2, while removing place 3 leaves it. Otherwise the line would stand one room too low.
    if (place >= 0 && place < divider.peek()) divider.value--;
    favourites.items.value = favourites.items.peek().filter((one) => idOf(one) !== id);
  }

  // The lists get a `refresh` of their own here, so that pulling either one renews both and still
  // reports on the one that was pulled.
  return {
    favourites: { ...favourites, refresh: () => refresh(0) },
    visits: { ...visits, refresh: () => refresh(1) },
    divider,
    start,
    comeBack,
    unfollow,
  };
}

export default function RelatedRoomsPage({ parameters, page }: PageProps<'related_room'>) {
  // Made once per page; a new set on each render would lose the loaded rooms.
  const rooms = useMemo(createRelatedRooms, []);
  // Only an index of 1 opens the visited rooms. Any other value, or none, opens the favourites.
  const tabs = useMemo(() => createTabController(parameters.related_room_index === 1 ? 1 : 0), []);
  // Begins to load during the first render, without waiting for an effect.
  useMemo(rooms.start, []);
  const isOnTop = page.isOnTop.value;
  // Runs after the first render too, but `loadedAt` is fresh then, so nothing is loaded twice.
  useEffect(() => {
    if (isOnTop) rooms.comeBack();
  }, [isOnTop]);

  // Nothing is sent before the person confirms. A room without channel info is asked about with an
  // empty name.
  const askUnfollow = (room: TopicChannelItem) =>
    showTwoButtonDialog({
      message: lookupMessage('home_cancel_favored', { name: room.channelInfo?.name ?? '' }),
      onConfirm: () => rooms.unfollow(room),
    });

  return (
    <div class="flex size-full flex-col bg-surface">
      <ThemedTopBar title={lookupMessage('home_tab_related')} />
      <BadgeTabBar
        controller={tabs}
        label={lookupMessage('home_tab_related')}
        tabs={[{ label: lookupMessage('related_tab_favorites') }, { label: lookupMessage('home_tab_recently') }]}
        class="px-2"
      />
      <BadgeTabPageView
        controller={tabs}
        pages={[
          () => (
            <PullRefreshList list={rooms.favourites} empty={<NoRooms text={lookupMessage('home_followed_empty')} />} class="h-full">
              {(room, index) => (
                <div class="px-4 pt-1.5 pb-0.5">
                  {index > 0 && index === rooms.divider.value && <hr class="mt-2 mb-4 border-fill" />}
                  <FavouriteRoom room={room} onLongPress={() => askUnfollow(room)} />
                </div>
              )}
            </PullRefreshList>
          ),
          () => (
            <PullRefreshList list={rooms.visits} empty={<NoRooms text={lookupMessage('home_recently_empty')} />} class="h-full">
              {({ room, label }, index) => (
                <div class="px-4 pt-1.5 pb-0.5">
                  {label && index > 0 && <hr class="my-2 border-fill" />}
                  {label && <h2 class="flex min-h-9 items-center font-bold text-sm">{label}</h2>}
                  <TapGuard class="block w-full" onTap={() => openRoom(room, 104)}>
                    <RelatedRow room={room} marksFavourites />
                  </TapGuard>
                </div>
              )}
            </PullRefreshList>
          ),
        ]}
      />
    </div>
  );
}

function FavouriteRoom({ room, onLongPress }: { room: TopicChannelItem; onLongPress: () => void }) {
  // One press handler tells the two gestures apart: holding asks to unfollow, a short tap opens
  // the room.
  const press = useLongPress(onLongPress, () => openRoom(room, 102));
  return (
    <button type="button" class="pressable block w-full text-start" {...press}>
      <RelatedRow room={room} />
    </button>
  );
}

function NoRooms({ text }: { text: string }) {
  function findRoom() {
    // Both tabs are chosen before the pages above are popped, so home already stands at the party
    // when it appears.
    selectHomeTab('entertainment');
    selectEntertainmentSubTab('party');
    popUntilRoute('main');
  }
  return (
    <EmptyStateView picture="assets/default/empty_rooms.webp" text={text} action={lookupMessage('home_find_room')} onAction={findRoom} />
  );
}
