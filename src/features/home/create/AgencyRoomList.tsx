/*
 * Wraps one request for the agency's rooms as a room list, so that the usual pull-to-refresh view
 * can show it. The list is made and started once when the view first renders; a tap on a row
 * passes its room and position on to be opened.
 */
import { useMemo } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { PullRefreshList } from '#ui/lists/PullRefreshList';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { TapGuard } from '#ui/press/TapGuard';
import { openRoom } from '../rooms/openRoom';
import { RoomRow } from '../rooms/RoomRow';
import { createRoomList } from '../rooms/roomList';

/** The rooms of those who work with the same agency. */
export function AgencyRoomList() {
  // Kept for the life of the view: a new list at each render would start the request over and
  // over.
  const list = useMemo(() => {
    const rooms = createRoomList(
      () => 'agency',
      async () => ({ rooms: (await unaryCall(TopicChannel.method.getMyClanChannel, {})).data, loadMore: new Uint8Array() }),
    );
    void rooms.start();
    return rooms;
  }, []);
  return (
    <PullRefreshList
      list={list}
      class="h-full"
      empty={<EmptyStateView picture="assets/default/empty_rooms.webp" text={lookupMessage('home_select_empty')} />}
    >
      {(room, position) => (
        <div class="px-4 pt-1 pb-3">
          <TapGuard class="block w-full" onTap={() => openRoom(room, 37, position)}>
            <RoomRow room={room} />
          </TapGuard>
        </div>
      )}
    </PullRefreshList>
  );
}
