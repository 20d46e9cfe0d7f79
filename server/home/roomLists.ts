/*
 * Answers the app's requests for rooms: pages of favourite, visited or tab-filtered rooms, and
 * single rooms by id. A list request is first turned into a Choice, which chooseRooms resolves to
 * room ids; pageOf then cuts off one page, has roomItemsOf fill it in, and packs the remaining ids
 * into the cursor. Later pages come from that cursor, so the filters sent along with them no
 * longer choose the rooms. Some kinds of list get extras on top, such as room counts per tab or a
 * divider, computed from the same ids.
 */
import type { HandlerContext } from '@connectrpc/connect';
import { Code } from '@connectrpc/connect';
import { MicMode } from '#proto/core/enums_pb';
import { GuideScene } from '#proto/topic_channel/quick_match_pb';
import { type ListTopicChannelReq, RecommendSort } from '#proto/topic_channel/room_lists_pb';
import { GetRelatedChannelListReqListType as RelatedList, TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isCompanion } from '#server/companions/skills';
import { tabInfoOf } from '#server/configuration/tabRecords';
import { roomTabs } from '#server/configuration/tabs';
import { activityRoom } from './activities';
import { type Choice, chooseRooms, LONGEST_LIST } from './chooseRooms';
import { filterOf } from './gameTabs';
import { roomItemsOf } from './roomItems';

const ROOMS_PER_PAGE = 20;

/**
 * Both comparisons give a boolean, and a tab is kept when they agree. So 'games' yields each tab
 * outside the party group, whatever its own group is called.
 */
const idsOf = (group: 'party' | 'games') => roomTabs.filter((tab) => (tab.group === 'party') === (group === 'party')).map((tab) => tab.id);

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
      // A tabId of 0 is what protobuf delivers when no tab was set. It has to become an empty list
      // here, or the search would be for a tab 0.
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
      // Without a tab this falls back to the party tabs, unlike the recommendation lists above,
      // which then pass an empty list.
      return { tabs: list.value.tabId ? [list.value.tabId] : idsOf('party') };
    case 'entertainment':
      return { tabs: idsOf('party') };
    case 'customRcmdOrderListV2':
      return { tabs: roomTabs.filter(({ micMode }) => micMode === MicMode.ORDER_MODE).map(({ id }) => id) };
    // A request that sets no list, or a kind not named above, gets a Choice without any condition.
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
  // A count of 0 counts as not given: 0 becomes 20, 50 stays 50, and 250 is cut to 100.
  const size = Math.min(count || ROOMS_PER_PAGE, 100);
  // The cursor comes back from the client, so just its runs of digits are read. Up to 18 digits
  // stay below the largest signed 64-bit integer, which is what SQLite can hold as an id. Without
  // any digits match gives null, not an empty array, and the ?? below relies on that to start a
  // new list.
  const rest = new TextDecoder().decode(loadMore).match(/\d{1,18}/g);
  const ids = rest?.slice(0, LONGEST_LIST).map(BigInt) ?? chooseRooms(service, uid, { ...choice, language: languageOf(context) });
  // With 45 ids and a size of 20, this page takes 20 and the cursor keeps 25. On the last page the
  // cursor is empty, and an empty cursor sent back would start the list afresh. The returned ids
  // are the whole remainder including this page, not just the page.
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
  // With A on seat 2, companion B on seat 3 and C, who is no companion, on seat 4, the answer is
  // bossUid A, companionUids [B] and companionNum 1. If seat 2 is empty, bossUid is undefined.
  const companionUids = seated.flatMap(({ uid, number }) => (number > 2n && isCompanion(service, uid) ? [uid] : []));
  return { bossUid: seated.find(({ number }) => number === 2n)?.uid, companionUids, companionNum: companionUids.length };
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(TopicChannel.method.listTopicChannel, (request, context) => {
    const { items, loadMore, ids } = pageOf(service, request, choiceOf(request), context);
    const answer = { channelItemList: items, loadMore };
    // An empty cursor is the sole sign of a first page; on later pages ids holds only what was
    // left.
    const isFirstPage = !request.loadMore.length;
    switch (request.list.case) {
      case 'entertainmentV3': {
        const tabs = roomTabs.filter((tab) => tab.group === 'party');
        // The first page of all parties has just looked at them.
        const full = isFirstPage && !request.list.value.tabId ? ids : chooseRooms(service, callerOf(context), { tabs: idsOf('party') });
        // The ids travel as one JSON array, so the statement stays the same however many there
        // are, and an empty list becomes [] and matches nothing. A tab without rooms gets no row
        // here and hence no entry in tabChannelNums.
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
      // DISTINCT makes a room with several presence rows count once. The divider is counted over
      // the whole remainder, not the page: with 30 favourites of which 25 are lively, it is 25
      // although the page may hold 20.
      case 'favorListV2': {
        // They stand first, however many pages they fill.
        const { lively } = database.get<{ lively: bigint }>(
          'SELECT count(DISTINCT room_id) AS lively FROM presence WHERE room_id IN (SELECT value FROM json_each(?))',
          [`[${ids.join()}]`],
        )!;
        return { ...answer, list: { case: 'favorListV2', value: { dividerIndex: Number(lively) } } };
      }
      case 'customRcmdOrderListV2': {
        // The map is keyed by room id as text. standbyOf runs a query for each room on the page,
        // so the cost grows with the page size.
        const rooms = items.map(
          ({ channelInfo }) => [String(channelInfo!.channelId), standbyOf(service, callerOf(context), channelInfo!.channelId!)] as const,
        );
        return { ...answer, list: { case: 'customRcmdOrderListV2', value: { mapper: Object.fromEntries(rooms) } } };
      }
      case 'recommendationListV3':
        // channelCount covers this page and what its cursor holds, not just the items sent. roomUi
        // gets an empty entry for each room on the page.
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
    // Any list type other than FOLLOWING ends up with the visited rooms.
    const own = request.listType === RelatedList.FOLLOWING ? 'favourite' : 'visited';
    const { items, loadMore } = pageOf(service, request, { own }, context);
    return { items, loadMore };
  });

  router.rpc(TopicChannel.method.guideWindow, ({ guideScene, count }, context) => {
    if (guideScene !== GuideScene.GUIDE_SCENE_ROOM_TAB) throw refusal(Code.InvalidArgument, 'UNKNOWN_SCENE', 'There is no such guide');
    // The empty cursor asks for a first page each time. The new cursor is dropped, since this
    // answer has no place to page on.
    const { items: channelItemList } = pageOf(service, { count, loadMore: new Uint8Array() }, { tabs: idsOf('party') }, context);
    return { target: { case: 'roomTab', value: { channelItemList } } };
  });

  router.rpc(TopicChannel.method.getTopicChannelInfo, ({ channelId }, context) => {
    // roomItemsOf returns a list that may leave a room out, so an empty result for this one id
    // means there is nothing to show.
    const [info] = roomItemsOf(service, [channelId], callerOf(context), languageOf(context));
    if (!info) throw refusal(Code.NotFound, 'CHANNEL_NOT_FOUND', 'This room is closed');
    return { info };
  });
}
