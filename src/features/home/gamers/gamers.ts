import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import type { HomePageRoomFilter_Option as Option } from '#proto/topic_channel/home_page_pb';
import type { ChannelRecommendUser } from '#proto/topic_channel/recommended_users_pb';
import { GameTagType } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { createTabController } from '#ui/pages/tabs';
import { createFilters, type FilterGroup, wishesOf } from '../filters/filters';

const PER_PAGE = 50;

/** Somebody who plays, and sits in a room where one could join them. */
export type Gamer = ChannelRecommendUser;

export const uidOf = ({ userInfo }: Gamer): bigint => userInfo?.uid ?? 0n;
/** What the room plays: "Ranked", "Magic Chess". */
export const modeOf = ({ channelInfo }: Gamer) => channelInfo?.gameTagList.find(({ type }) => type === GameTagType.GAME_TAG_MODE);

/** Those who play one game, as the service recommends them. */
function createGamerList(option: Pick<Option, 'id'>, wishes: () => readonly string[]) {
  return createPagedList<Gamer, Uint8Array>({
    keyOf: uidOf,
    async load(loadMore) {
      const filterIds = [option.id, ...wishes()];
      const answer = await unaryCall(TopicChannel.method.getChannelRecommendUserList, { filterIds, limit: PER_PAGE, loadMore });
      return { items: answer.userList, next: answer.loadMore.length ? answer.loadMore : undefined };
    },
  });
}

/** People who sit in rooms and play, a list for each game, narrowed down by the same wishes. A link names the one to begin with. */
export function createGamers(firstId: string) {
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const failure = signal<unknown>(undefined);
  const tabs = createTabController();
  const games = signal<readonly { name: Option; list: ReturnType<typeof createGamerList> }[]>([]);
  let filters = createFilters('gamersInRooms', []);

  async function load() {
    state.value = 'loading';
    try {
      const { tabList, filterList } = await unaryCall(TopicChannel.method.getChannelRecommendUserConfig, {});
      filters = createFilters('gamersInRooms', filterList?.roomFilterList ?? []);
      const options = tabList?.roomFilterList[0]?.optionList ?? [];
      const wishes = () => wishesOf(filters.groups.peek());
      games.value = options.map((name) => ({ name, list: createGamerList(name, wishes) }));
      const first = options.findIndex(({ id }) => id === firstId);
      tabs.select(Math.max(first, 0));
      state.value = 'ready';
    } catch (error) {
      logWarn('gamers', 'load config fail:', error);
      failure.value = error;
      state.value = 'failed';
    }
  }

  /** Another wish counts for all games; the others are asked when they come into view. */
  function wish(next: readonly FilterGroup[]) {
    filters.change(next);
    for (const [index, { list }] of games.peek().entries()) {
      if (index === tabs.index.peek()) void list.restart();
      else list.state.value = 'new';
    }
  }

  return {
    state,
    failure,
    tabs,
    games,
    load,
    wish,
    get groups() {
      return filters.groups;
    },
  };
}
