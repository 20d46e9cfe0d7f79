import { batch, computed, signal } from '@preact/signals';
import { isHomeFilled } from '#core/pages/home';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval, watch } from '#core/scope';
import { currentLanguage } from '#l10n';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { type ListTopicChannelResp, ListTopicChannelRespSchema } from '#proto/topic_channel/room_lists_pb';
import type { ActivityRoomInfo } from '#proto/topic_channel/room_pb';
import type { TabInfo } from '#proto/topic_channel/tab_pb';
import { GetRelatedChannelListReqListType as Related, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { isScrolling } from '#ui/motion';
import { keepForNextVisit, lastVisit, showKept } from '../lastVisit';
import { idOf } from '../rooms/roomFacts';
import { createRoomList } from '../rooms/roomList';
import { createEntrances, createOwnRooms } from './aroundParties';

const scene = DisplayScenes.APP_ENTERTAINMENT_TAB_V5;
const timeoutMs = 30_000;
/** Whoever comes back to the tab later than this starts at the top again. */
const FRESH_MS = 180_000;
const CARDS_EVERY_MS = 300_000;
const NEWS_EVERY_MS = 15_000;

export const partySections = ['mine', 'popular', 'game'] as const;
export type PartySection = (typeof partySections)[number];

/** All lists of the party page, and what stands between them. */
export function createPartyLists(scope: Scope) {
  const section = signal<PartySection>('popular');
  /** Kinds of rooms to choose from; 0 stands for all. */
  const kinds = signal<readonly TabInfo[]>([]);
  const kind = signal(0);
  const activity = signal<ActivityRoomInfo | undefined>(undefined);
  const entrances = createEntrances();
  const ownRooms = createOwnRooms();
  /** How often everything was loaded anew: what stands around the lists then asks again as well. */
  const round = signal(0);
  let loadedAt = 0;

  /** The kinds of rooms that there are, and the room with something special on. */
  function showAround({ activityRoom, list }: ListTopicChannelResp) {
    batch(() => {
      activity.value = activityRoom?.channelInfo && idOf(activityRoom.channelInfo) ? activityRoom : undefined;
      if (list.case !== 'entV3') return;
      const { tabList, tabChannelNums } = list.value;
      kinds.value = tabList.filter((tab) => (tabChannelNums[tab.tabId] ?? 0) >= 1);
    });
  }

  const popular = createRoomList(
    () => `popular/${kind.peek()}`,
    async (count, loadMore) => {
      const tabId = kind.peek();
      const list = { case: 'entertainmentV3', value: { tabId } } as const;
      const answer = await unaryCall(TopicChannel.method.listTopicChannel, { count, loadMore, displayScenes: scene, list }, { timeoutMs });
      if (tabId !== kind.peek()) throw new Error('another kind of room was chosen meanwhile');
      if (tabId) return { rooms: answer.channelItemList, loadMore: answer.loadMore };
      if (!loadMore) {
        showAround(answer);
        keepForNextVisit('party', ListTopicChannelRespSchema, { ...answer, channelItemList: [] });
      }
      // It stands above all others, whichever page it is on.
      const pinned = activity.peek()?.channelInfo;
      const rooms = answer.channelItemList.filter((room) => !pinned || idOf(room) !== idOf(pinned));
      return { rooms, loadMore: answer.loadMore };
    },
  );

  const game = createRoomList(
    () => 'game',
    async (count, loadMore) => {
      const { items, loadMore: next } = await unaryCall(TopicChannel.method.getGameChannelList, { count, loadMore }, { timeoutMs });
      return { rooms: items, loadMore: next };
    },
  );

  /** The rooms that were visited lately; with them come the own room and the favourites above them. */
  const mine = createRoomList(
    () => 'visited',
    async (count, loadMore) => {
      const [visited] = await Promise.all([
        unaryCall(TopicChannel.method.getRelatedChannelList, { count, loadMore, listType: Related.RECENTLY }, { timeoutMs }),
        loadMore ? undefined : ownRooms.load(),
      ]);
      return { rooms: visited.items, loadMore: visited.loadMore };
    },
    'in order',
  );

  const lists = { mine, popular, game };
  const current = computed(() => lists[section.value]);

  /** Loads everything anew; answers whether the list on the screen is fresh. */
  async function refresh(): Promise<boolean> {
    loadedAt = Date.now();
    round.value++;
    const fresh = { mine: mine.refresh(), popular: popular.refresh(), game: game.refresh() };
    void entrances.load();
    return fresh[section.peek()];
  }

  function start() {
    loadedAt = Date.now();
    void showKept(() => {
      const known = kinds.peek().length ? undefined : lastVisit('party', ListTopicChannelRespSchema);
      if (known) showAround(known);
      return known !== undefined;
    });
    const shown = current.peek();
    void shown.start().finally(() => {
      isHomeFilled.value = true;
      for (const list of Object.values(lists)) if (list.state.peek() === 'new') void list.start();
    });
    void entrances.load();
    setScopedInterval(scope, () => void entrances.loadCards().catch(() => {}), CARDS_EVERY_MS);
    let language = currentLanguage.peek();
    watch(scope, () => {
      if (language !== currentLanguage.value) void refresh();
      language = currentLanguage.value;
    });
  }

  function chooseKind(tabId: number) {
    if (tabId === kind.peek()) return;
    kind.value = tabId;
    void popular.start();
  }

  /** Whether so much time has passed that the lists begin anew instead of going on where they were. */
  const isStale = () => Date.now() - loadedAt > FRESH_MS;

  /** Keeps the list on the screen true while somebody looks at it, but leaves it as it is while it moves. */
  function follow(looking: Scope) {
    void current.peek().update();
    setScopedInterval(looking, () => void (document.hidden || isScrolling() || current.peek().update()), NEWS_EVERY_MS);
  }

  return {
    section,
    kinds,
    kind,
    activity,
    entrances,
    ownRooms,
    lists,
    current,
    round,
    start,
    refresh,
    chooseKind,
    isStale,
    follow,
  };
}

export type PartyLists = ReturnType<typeof createPartyLists>;
