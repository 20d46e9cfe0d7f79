/*
 * Describes the team games with their filters for the home page, and turns the filter ids that
 * come back into a Choice for chooseRooms. Ids travel as decimal strings in both directions, tabs
 * and secondary tabs in one flat list, so filterOf has to tell them apart again.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type HomePageTabSchema, HomePageRoomFilterOptionFlag as OptionFlag } from '#proto/topic_channel/home_page_pb';
import { GameTagFlag } from '#proto/topic_channel/tab_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { secondaryTabSetsOf } from '#server/configuration/secondaryTabs';
import { type RoomTab, roomTabOf, roomTabs } from '#server/configuration/tabs';
import { gameOf } from '#server/profile/tagCollections';
import type { Choice } from './chooseRooms';

/** Filters are named by the numbers of the games and of their choices. */
export function filterOf(ids: readonly string[]): Choice {
  // Ids that aren't positive whole numbers drop out: "0_all" becomes NaN, so the unlimited option
  // of a group narrows nothing.
  const numbers = ids.map(Number).filter((id) => Number.isSafeInteger(id) && id > 0);
  // A number that roomTabOf knows is a tab, and any other counts as a secondary tab.
  return { tabs: numbers.filter(roomTabOf), secondaryTabs: numbers.filter((id) => !roomTabOf(id)) };
}

/** Stands in a group of filters for wishing nothing. */
export const unlimited = (group: string, language: string) => ({
  id: `${group}_all`,
  name: named('All', language),
  flag: OptionFlag.UNLIMITED,
});

function gameTabOf({ database }: Service, tab: RoomTab, language: string): MessageInitShape<typeof HomePageTabSchema> {
  // A count without GROUP BY gives one row even when nobody is there, hence the assertion at the
  // end.
  const { people } = database.get<{ people: bigint }>(
    'SELECT count(*) AS people FROM presence JOIN room ON room.id = room_id WHERE tab_id = ?',
    [tab.id],
  )!;
  const sets = secondaryTabSetsOf(tab, language);
  const choices = sets.flatMap(({ secondaryTabList = [] }) => secondaryTabList);
  // Gives undefined when no choice of the tab carries the flag, which leaves that quick match
  // target unset.
  const target = (flag: GameTagFlag) => {
    const choice = choices.find((one) => one.flag === flag);
    return choice && { tabId: tab.id, tabName: tab.name, secondaryTabId: choice.secondaryTabId, secondaryTabName: choice.name };
  };
  // The place of a set prefixes its unlimited option, "0_all" then "1_all", so that ids stay
  // distinct within the tab.
  return {
    id: String(tab.id),
    originalId: tab.id,
    name: tab.name,
    reportId: String(tab.id),
    tabV4: { quickMatch: { personCount: people, rank: target(GameTagFlag.FLAG_RANKING), classic: target(GameTagFlag.FLAG_CLASSIC) } },
    tagCollectionId: gameOf({ tab_id: BigInt(tab.id) }),
    roomFilterList: sets.map(({ title, selectType, minSelected, maxSelected, secondaryTabList = [] }, place) => ({
      name: title,
      selectType,
      minSelected,
      maxSelected,
      optionList: [
        unlimited(`${place}`, language),
        ...secondaryTabList.map(({ secondaryTabId, name }) => ({ id: String(secondaryTabId), name, flag: OptionFlag.DEFAULT })),
      ],
    })),
  };
}

export function routes(router: Router, service: Service) {
  router.rpc(TopicChannel.method.getHomePageHeaderInfoV3, (_request, context) => ({
    tabList: roomTabs.filter((tab) => tab.group === 'team').map((tab) => gameTabOf(service, tab, languageOf(context))),
  }));
}
