/*
 * Serves what stands around the room lists on the home page: banners, the quick join cards, the
 * entrance to the tasks, and the tabs with their secondary tabs. Most answers are built from the
 * configured tabs and the caller's language alone. The quick join cards also look into the
 * database, going from chooseRooms to the people seated there and then to groups of avatars.
 */
import { create } from '@bufbuild/protobuf';
import { GameCommonApi } from '#proto/kesto/game/game_common_pb';
import { DisplayScenes } from '#proto/topic_channel/enums_pb';
import { TabInfoSchema, TabRankAvatarGroupSchema } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { secondaryTabSetsOf } from '#server/configuration/secondaryTabs';
import { tabInfoOf, tabSets } from '#server/configuration/tabRecords';
import { type RoomTab, roomTabOf, roomTabs } from '#server/configuration/tabs';
import { tileEffectUrl } from '#server/pictures/effects';
import { coverUrl } from '#server/pictures/pictures';
import { waitingRewards } from '#server/web/tasksPage';
import { gradients } from '#ui/pictures/plugin/colours';
import { chooseRooms } from './chooseRooms';

const bannersIn = (language: string) => {
  // The translated name serves twice, as the banner's name and as the text handed to the cover
  // picture.
  const banner = (bannerId: bigint, name: string, icon: string, colours: readonly [string, string], jumpUri: string) => {
    const text = named(name, language);
    return { bannerId, name: text, imageUri: coverUrl(icon, colours, 'wide', text), jumpUri };
  };
  return {
    bannerList: [
      banner(101n, 'Find your squad', 'crossed-swords', gradients.play, 'ombrel://home/channel_list?tab=201'),
      banner(102n, 'Open your own room', 'party-popper', gradients.warm, 'ombrel://createRoomAndPost?tab_index=0'),
    ],
    innerBannerList: [banner(103n, 'Your favorite rooms', 'red-heart', gradients.party, 'ombrel://related_room')],
  };
};

/** The three cards over the room lists: stars of the stage, pairs, and what is being celebrated. */
const quickJoinTabs = [103, 102, 105];

export function routes(router: Router, service: Service) {
  const { database } = service;

  /** People on the seats of the tab's rooms that the reader finds, those with the longest evening first. */
  const starsOf = (tab: RoomTab, reader: bigint) =>
    database
      .all<{ uid: bigint }>(
        `SELECT uid FROM in_sight WHERE reader = ? AND room_id IN (SELECT value FROM json_each(?)) AND number NOT NULL
         ORDER BY since, number LIMIT 6`,
        [reader, `[${chooseRooms(service, reader, { tabs: [tab.id] }).join()}]`],
      )
      .map((star) => star.uid);

  // Takes the reader first and returns the callback for flatMap, which supplies the tab id and its
  // place among the cards.
  const quickJoinTab = (reader: bigint, language: string) => (id: number, place: number) => {
    const tab = roomTabOf(id);
    // An empty array makes flatMap leave the card out if the tab isn't configured.
    if (!tab) return [];
    const stars = starsOf(tab, reader);
    // The place decides, not the id: the first card shows groups of three, the others pairs. The
    // six people that starsOf gives at most fill two trios or three pairs.
    const size = place === 0 ? 3 : 2;
    // Made into a message first, so that avatarGroup exists as a list to push to.
    const info = create(TabInfoSchema, tabInfoOf(tab, language));
    // Only full groups are shown. Five stars make one trio with two people left over, or two pairs
    // with one left over. Fewer than a full group leave the card without avatars.
    for (let start = 0; start + size <= stars.length; start += size) {
      info.avatarGroup.push(create(TabRankAvatarGroupSchema, { rankList: stars.slice(start, start + size) }));
    }
    return [info];
  };

  // The language is read within each call, because the routes are registered once for all callers.
  router.rpc(TopicChannel.method.getHomePageHeaderInfo, (_request, context) => bannersIn(languageOf(context)));
  router.rpc(TopicChannel.method.getHomePagePartyInfo, (_request, context) => ({
    quickJoinTabList: quickJoinTabs.flatMap(quickJoinTab(callerOf(context), languageOf(context))),
  }));

  router.rpc(TopicChannel.method.getUserTaskEntrance, (_request, context) => ({
    isShow: true,
    redDot: waitingRewards(service, callerOf(context)) > 0,
    redirectUrl: '/omcCommonality/tasks/',
  }));

  router.rpc(TopicChannel.method.listTab, (_request, context) => ({ tabSetList: tabSets(languageOf(context)) }));
  // Only the party scene narrows the list; any other value gets the tabs of all groups.
  router.rpc(TopicChannel.method.listTabByScenes, ({ displayScenes }, context) => ({
    tabList: roomTabs
      .filter((tab) => displayScenes !== DisplayScenes.APP_PARTY_TAB_LIST || tab.group === 'party')
      .map((tab) => tabInfoOf(tab, languageOf(context))),
  }));
  // The answer is keyed by tab id, so an id sent twice gives one entry.
  router.rpc(TopicChannel.method.listSecondaryTab, ({ tabIdList }, context) => ({
    secondaryTabInfo: Object.fromEntries(
      tabIdList.flatMap((id) => {
        // Unknown ids are left out of the answer rather than failing the whole request.
        const tab = roomTabOf(id);
        return tab ? [[id, { secondaryTabSet: secondaryTabSetsOf(tab, languageOf(context)) }]] : [];
      }),
    ),
  }));

  // Needs no context, as the answer is the same for every caller: pictures of the mini games
  // without text, each with the tab to create a room in.
  router.rpc(GameCommonApi.method.getRoomGameBanner, () => ({
    games: roomTabs
      .filter((tab) => tab.group === 'mini')
      .map((tab) => ({
        staticImageUrl: coverUrl(tab.icon, tab.colours, 'square'),
        animationUrl: tileEffectUrl(tab.icon, tab.colours),
        createRoomTabId: BigInt(tab.id),
      })),
  }));
}
