import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { userSettingGetText, userSettingSet } from '#core/store/userSettings';
import { SelectType } from '#proto/topic_channel/enums_pb';
import type { HomePageRoomFilter, HomePageTab } from '#proto/topic_channel/home_page_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { createRoomList } from '../rooms/roomList';

/** The rooms of one game, narrowed down to what the person wants to play. */
export function createGameRooms(tab: HomePageTab) {
  const key = `matchSelectSecondaryIdList${tab.id}`;
  const wished = signal<ReadonlySet<string>>(new Set(userSettingGetText(key).split(',').filter(Boolean)));
  const list = createRoomList(
    () => `game ${tab.id} ${[...wished.peek()].sort()}`,
    async (count, loadMore) => {
      const filterIds = [tab.id, ...wished.peek()];
      const asked = wished.peek();
      const answer = await unaryCall(TopicChannel.method.listTopicChannel, {
        count,
        loadMore,
        list: { case: 'recommendationListV3', value: { filterIds } },
      });
      if (asked !== wished.peek()) throw new Error('the wishes have changed meanwhile');
      return { rooms: answer.channelItemList, loadMore: answer.loadMore };
    },
  );

  /** Wishes for something, or not any more. Where only one choice is possible, it takes the place of the one before. */
  function toggle({ selectType, optionList }: HomePageRoomFilter, id: string) {
    const next = new Set(wished.peek());
    if (next.has(id)) next.delete(id);
    else {
      if (selectType === SelectType.SINGLE) for (const option of optionList) next.delete(option.id);
      next.add(id);
    }
    wished.value = next;
    userSettingSet(key, [...next].join());
    void list.start();
  }

  return { tab, list, wished, toggle };
}

export type GameRooms = ReturnType<typeof createGameRooms>;
