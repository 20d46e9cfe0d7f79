import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import type { Banner } from '#proto/topic_channel/banners_pb';
import type { HomePageTab } from '#proto/topic_channel/home_page_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { bannersAt } from '../banners';
import { createFilters, type FilterGroup, wishesOf } from '../filters/filters';
import { createRoomList } from '../rooms/roomList';

/** The service's number for the banners over them */
const OVER_ROOMS = 24;

/** The rooms of one game, narrowed down to what the person wants to play. */
export function createGameRooms(tab: HomePageTab) {
  const { groups, change, renew } = createFilters(`roomsOfGame${tab.id}`, tab.roomFilterList);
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

  const banners = signal<readonly Banner[]>([]);
  async function loadBanners() {
    banners.value = await bannersAt(OVER_ROOMS);
  }

  /** What the person can choose by, the banners and the rooms, all anew */
  async function refresh(next: HomePageTab | undefined) {
    if (next) renew(next.roomFilterList);
    void loadBanners().catch(() => {}); // those that are there stay
    await list.refresh();
  }

  return { tab, list, groups, banners, wishes, wish, loadBanners, refresh };
}

export type GameRooms = ReturnType<typeof createGameRooms>;
