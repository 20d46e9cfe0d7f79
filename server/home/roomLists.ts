import type { HandlerContext } from '@connectrpc/connect';
import { Code } from '@connectrpc/connect';
import { MicMode } from '#proto/core/enums_pb';
import { GuideScene } from '#proto/topic_channel/quick_match_pb';
import { type ListTopicChannelReq, RecommendSort } from '#proto/topic_channel/room_lists_pb';
import { GetRelatedChannelListReqListType as RelatedList, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/caller';
import { isCompanion } from '#server/companions/skills';
import { spokenIn } from '#server/configuration/names';
import { fits } from '#server/configuration/secondaryTabs';
import { tabInfoOf } from '#server/configuration/tabRecords';
import { roomTabs } from '#server/configuration/tabs';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { activityRoom } from './activities';
import { filterOf } from './gameTabs';
import { type OpenRoom, openRooms } from './openRooms';
import { roomItemsOf } from './roomItems';

const ROOMS_PER_PAGE = 20;
const LONGEST_LIST = 1000;

const idsOf = (group: 'party' | 'games') => roomTabs.filter((tab) => (tab.group === 'party') === (group === 'party')).map((tab) => tab.id);

/** Which rooms belong to a list, and in what order. */
export interface Choice {
  /** The caller's own lists also hold rooms that are empty, locked or off the public lists. */
  own?: 'favourite' | 'visited';
  tabs?: readonly number[];
  secondaryTabs?: readonly number[];
  country?: string;
  newestFirst?: boolean;
  /** The reader's, such as "pt-BR": rooms where it is spoken come first. */
  language?: string;
}

/** The ids of the chosen rooms: where friends are, where company is looked for, then the reader's language, then where people are. */
export function chooseRooms(service: Service, uid: bigint, choice: Choice): bigint[] {
  const { tabs = [], secondaryTabs = [], country } = choice;
  const rooms = choice.own ? ownRooms(service, uid, choice.own) : publicRooms(service, uid, choice);
  return rooms
    .filter((room) => (!tabs.length || tabs.includes(Number(room.tab_id))) && (!country || room.country === country))
    .filter((room) => fits(JSON.parse(room.secondary_tab_ids), secondaryTabs))
    .slice(0, LONGEST_LIST)
    .map((room) => room.id);
}

/** Those of the reader's own lists */
function ownRooms({ database }: Service, uid: bigint, own: 'favourite' | 'visited') {
  const { table, order } = {
    favourite: { table: 'room_favourite', order: 'EXISTS (SELECT 1 FROM presence WHERE room_id = id) DESC, added_at DESC' },
    visited: { table: 'room_visit', order: 'visited_at DESC' },
  }[own];
  return database.all<Pick<OpenRoom, 'id' | 'tab_id' | 'secondary_tab_ids' | 'country'>>(
    `SELECT id, tab_id, secondary_tab_ids, country FROM ${table} JOIN room ON id = room_id WHERE uid = ? ORDER BY ${order}, id LIMIT ${LONGEST_LIST}`,
    [uid],
  );
}

function publicRooms(service: Service, uid: bigint, { newestFirst, language }: Choice): OpenRoom[] {
  const { database } = service;
  const idsIn = (sql: string) => new Set(database.all<{ id: bigint }>(sql, [uid]).map(({ id }) => id));
  const apart = idsIn('SELECT other AS id FROM apart WHERE uid = ?');
  const closed = idsIn('SELECT room_id AS id FROM room_ban WHERE uid = ? AND until > unixepoch() * 1000');
  const rooms = openRooms(service).filter((room) => !apart.has(room.owner_uid) && !closed.has(room.id));
  if (newestFirst) return rooms.sort((one, other) => Number(other.created_at - one.created_at));

  const withFriends = idsIn(
    `SELECT room_id AS id FROM follow AS mine JOIN presence ON presence.uid = mine.target
     JOIN follow AS theirs ON theirs.uid = mine.target AND theirs.target = mine.uid
     WHERE mine.uid = ? AND NOT mine.ended AND NOT theirs.ended`,
  );
  const home = database.get<{ country: string }>('SELECT country FROM profile WHERE uid = ?', [uid])?.country;
  const spoken = language && spokenIn(language);
  /** What counts more outweighs all that counts less. */
  const weightOf = (room: OpenRoom) =>
    (withFriends.has(room.id) ? 4e9 : 0) +
    (room.is_published ? 2e9 : 0) +
    (room.language === spoken ? 1e9 : 0) +
    Number(room.people) +
    (room.country === home ? 2 : 0);
  const weights = new Map(rooms.map((room) => [room, weightOf(room)]));
  return rooms.sort((one, other) => weights.get(other)! - weights.get(one)!);
}

function choiceOf({ list }: ListTopicChannelReq): Choice {
  const byTime = (sort: RecommendSort) => sort === RecommendSort.RECOMMEND_SORT_BY_TIME;
  switch (list.case) {
    case 'favorList':
    case 'favorListV2':
      return { own: 'favourite' };
    case 'recentlyList':
      return { own: 'visited' };
    case 'recommendationList': {
      const { tabId, secondaryTabIds, country, sort } = list.value;
      return { tabs: tabId ? [tabId] : [], secondaryTabs: secondaryTabIds, country, newestFirst: byTime(sort) };
    }
    case 'recommendationListV2': {
      const { tabIds, secondaryTabIds, country, sort } = list.value;
      return { tabs: tabIds.filter(Boolean), secondaryTabs: secondaryTabIds, country, newestFirst: byTime(sort) };
    }
    case 'recommendationListV3': {
      const { filterIds, country, sort } = list.value;
      return { ...filterOf(filterIds), country, newestFirst: byTime(sort) };
    }
    case 'entertainmentV2':
    case 'entertainmentV3':
      return { tabs: list.value.tabId ? [list.value.tabId] : idsOf('party') };
    case 'entertainment':
      return { tabs: idsOf('party') };
    case 'customRcmdOrderListV2':
      return { tabs: roomTabs.filter(({ micMode }) => micMode === MicMode.ORDER_MODE).map(({ id }) => id) };
    default:
      return {};
  }
}

interface Page {
  count: number;
  loadMore: Uint8Array;
}

/**
 * One page of a list. The cursor holds what is left of it: rooms fill and empty all the time, and whoever pages on
 * shall neither miss one nor see one twice.
 */
function pageOf(service: Service, { count, loadMore }: Page, choice: Choice, context: HandlerContext) {
  const uid = callerOf(context);
  const size = Math.min(count || ROOMS_PER_PAGE, 100);
  const rest = new TextDecoder().decode(loadMore).match(/\d{1,18}/g);
  const ids = rest?.slice(0, LONGEST_LIST).map(BigInt) ?? chooseRooms(service, uid, { ...choice, language: languageOf(context) });
  return {
    items: roomItemsOf(service, ids.slice(0, size), uid, languageOf(context)),
    loadMore: new TextEncoder().encode(ids.slice(size).join()),
    ids,
  };
}

/** Who hires in a room of companions, on the second seat, and who waits there to be hired. */
function standbyOf(service: Service, reader: bigint, roomId: bigint) {
  const seated = service.database.all<{ uid: bigint; number: bigint }>(
    'SELECT uid, number FROM in_sight WHERE reader = ? AND room_id = ? AND number > 1 ORDER BY number',
    [reader, roomId],
  );
  const companionUids = seated.flatMap(({ uid, number }) => (number > 2n && isCompanion(service, uid) ? [uid] : []));
  return { bossUid: seated.find(({ number }) => number === 2n)?.uid, companionUids, companionNum: companionUids.length };
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(TopicChannel.method.listTopicChannel, (request, context) => {
    const { items, loadMore, ids } = pageOf(service, request, choiceOf(request), context);
    const answer = { channelItemList: items, loadMore };
    const isFirstPage = !request.loadMore.length;
    switch (request.list.case) {
      case 'entertainmentV3': {
        const tabs = roomTabs.filter((tab) => tab.group === 'party');
        // The first page of all parties has just looked at them.
        const full = isFirstPage && !request.list.value.tabId ? ids : chooseRooms(service, callerOf(context), { tabs: idsOf('party') });
        const counts = database.all<{ tab_id: bigint; rooms: bigint }>(
          'SELECT tab_id, count(*) AS rooms FROM room WHERE id IN (SELECT value FROM json_each(?)) GROUP BY tab_id',
          [`[${full.join()}]`],
        );
        const tabChannelNums = Object.fromEntries(counts.map(({ tab_id, rooms }) => [Number(tab_id), Number(rooms)]));
        return {
          ...answer,
          list: { case: 'entV3', value: { tabList: tabs.map((tab) => tabInfoOf(tab, languageOf(context))), tabChannelNums } },
          activityRoom:
            isFirstPage && !request.list.value.tabId ? activityRoom(service, ids, callerOf(context), languageOf(context)) : undefined,
        };
      }
      case 'favorListV2': {
        // They stand first, however many pages they fill.
        const { lively } = database.get<{ lively: bigint }>(
          'SELECT count(DISTINCT room_id) AS lively FROM presence WHERE room_id IN (SELECT value FROM json_each(?))',
          [`[${ids.join()}]`],
        )!;
        return { ...answer, list: { case: 'favorListV2', value: { dividerIndex: Number(lively) } } };
      }
      case 'customRcmdOrderListV2': {
        const rooms = items.map(
          ({ channelInfo }) => [String(channelInfo!.channelId), standbyOf(service, callerOf(context), channelInfo!.channelId!)] as const,
        );
        return { ...answer, list: { case: 'customRcmdOrderListV2', value: { mapper: Object.fromEntries(rooms) } } };
      }
      case 'recommendationListV3':
        return {
          ...answer,
          list: { case: 'recommendationListV3', value: { enableListIcon: true, channelCount: ids.length } },
          roomUi: Object.fromEntries(items.map(({ channelInfo }) => [String(channelInfo!.channelId), {}])),
        };
      default:
        return answer;
    }
  });

  router.rpc(TopicChannel.method.getGameChannelList, (request, context) => {
    const { items, loadMore } = pageOf(service, request, { tabs: idsOf('games') }, context);
    return { items, loadMore };
  });
  router.rpc(TopicChannel.method.getRelatedChannelList, (request, context) => {
    const own = request.listType === RelatedList.FOLLOWING ? 'favourite' : 'visited';
    const { items, loadMore } = pageOf(service, request, { own }, context);
    return { items, loadMore };
  });

  router.rpc(TopicChannel.method.guideWindow, ({ guideScene, count }, context) => {
    if (guideScene !== GuideScene.GUIDE_SCENE_ROOM_TAB) throw refusal(Code.InvalidArgument, 'UNKNOWN_SCENE', 'There is no such guide');
    const { items: channelItemList } = pageOf(service, { count, loadMore: new Uint8Array() }, { tabs: idsOf('party') }, context);
    return { target: { case: 'roomTab', value: { channelItemList } } };
  });

  router.rpc(TopicChannel.method.getTopicChannelInfo, ({ channelId }, context) => {
    const [info] = roomItemsOf(service, [channelId], callerOf(context), languageOf(context));
    if (!info) throw refusal(Code.NotFound, 'CHANNEL_NOT_FOUND', 'This room is closed');
    return { info };
  });
}
