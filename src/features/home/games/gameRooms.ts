import { unaryCall } from '#core/rpc';
import type { HomePageTab } from '#proto/topic_channel/home_page_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { createFilters, type FilterGroup, wishesOf } from '../filters/filters';
import { createRoomList } from '../rooms/roomList';

/** The rooms of one game, narrowed down to what the person wants to play. */
export function createGameRooms(tab: HomePageTab) {
  const { groups, change } = createFilters(`matchSelectSecondaryIdList${tab.id}`, tab.roomFilterList);
  const wishes = () => wishesOf(groups.peek());
  const list = createRoomList(
    () => `game ${tab.id} ${wishes().sort()}`,
    async (count, loadMore) => {
      const asked = groups.peek();
      const filterIds = [tab.id, ...wishes()];
      const answer = await unaryCall(TopicChannel.method.listTopicChannel, {
        count,
        loadMore,
        list: { case: 'recommendationListV3', value: { filterIds } },
      });
      if (asked !== groups.peek()) throw new Error('the wishes have changed meanwhile');
      return { rooms: answer.channelItemList, loadMore: answer.loadMore };
    },
  );

  function wish(next: readonly FilterGroup[]) {
    change(next);
    void list.start();
  }

  return { tab, list, groups, wishes, wish };
}

export type GameRooms = ReturnType<typeof createGameRooms>;
