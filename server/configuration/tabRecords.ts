/*
 * Turns the plain room tabs into the records that the app receives, with names in the reader's
 * language and addresses of pictures. tabSets is the outer step: it sorts the tabs into three
 * groups and has tabInfoOf build the record of each. That in turn takes the proposed room names,
 * the pictures and the web game, if there is one, from the same tab. Nothing is kept between
 * calls.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type TabInfoSchema, TabListStyle } from '#proto/topic_channel/tab_pb';
import { type TabSetSchema, TabSetType } from '#proto/topic_channel/tabs_pb';
import type { WebGameConfigSchema } from '#proto/topic_channel/web_game_pb';
import { badgeUrl, coverUrl, pictureUrl } from '#server/pictures/pictures';
import { gameOf } from '#server/profile/tagCollections';
import { named } from './names';
import { type RoomTab, roomTabs } from './tabs';

/** What somebody could call such a room, in their own language where there is something. */
function roomNamesIn({ roomNames }: RoomTab, language: string): string[] {
  // A name that comes back unchanged has no text of its own in this language and is dropped. If
  // two of three names are translated, only those two are proposed; if none is, all the originals
  // are.
  const own = roomNames.map((name) => named(name, language)).filter((name) => !roomNames.includes(name));
  return own.length ? own : [...roomNames];
}

/**
 * Expects a tab out of roomTabs itself: the default is found by identity, so a copy of the first
 * tab would not be selected. One logo and one cover fill many fields, and a change to either shows
 * in all of them.
 */
export function tabInfoOf(tab: RoomTab, language = 'en'): MessageInitShape<typeof TabInfoSchema> {
  const name = named(tab.name, language);
  const logo = pictureUrl(tab.icon);
  const cover = coverUrl(tab.icon, tab.colours);
  // Tabs hold their colours without the sign, as "00B8D9", and the record wants "#00B8D9".
  const [from, to] = tab.colours.map((colour) => `#${colour}`);
  return {
    tabId: tab.id,
    tabName: name,
    tabTitle: name,
    tabType: tab.type,
    gameType: tab.game,
    micMode: tab.micMode,
    micCountSet: [...tab.seats],
    tabListStyle: TabListStyle.TLS_StyleRoomList,
    webGameConfig: webGameOf(tab),
    defaultSelected: tab === roomTabs[0],
    exampleRoomNameList: roomNamesIn(tab, language),
    tagCollectionId: gameOf({ tab_id: BigInt(tab.id) }),
    listLogoUri: logo,
    createLogoUri: logo,
    createLogoUriV2: logo,
    createBigLogoUri: logo,
    createBigLogoUriV2: logo,
    switchLogoUrl: logo,
    thumbLogoUrl: logo,
    gameIconUri: logo,
    listRoomTypeUri: badgeUrl(tab.icon, tab.colours, name),
    channelFollowIconUrl: logo,
    homeCardHorizontalLogoUriV2: logo,
    listBackgroundUri: cover,
    createBackgroundUri: cover,
    homeCardMainBgUriV2: cover,
    homeCardMainBgUriV3: cover,
    channelBackgroundUrl: coverUrl(tab.icon, tab.colours, 'tall'),
    backgroundUi: { backgroundColor: from, tabBackgroundColor: from, tabTextColor: '#FFFFFF', linearBackgroundColor: [from!, to!] },
    partyTabUiInfo: {
      tabTitle: name,
      icon: logo,
      radialColor: [from!, to!],
      backgroundImg: coverUrl(tab.icon, tab.colours, 'tall'),
      chooseDesc: named(tab.startLabel ?? '', language),
    },
  };
}

/** The web game that is played in rooms of this kind */
export const webGameOf = ({ webGame }: RoomTab): MessageInitShape<typeof WebGameConfigSchema> | undefined =>
  webGame && { gameUrl: webGame.page, gameTheme: { themeId: 1n, backgroundColor: webGame.colour, enable: true } };

/**
 * Each group has to be spelt as in RoomTab, since tabs are matched by it; a tab whose group were
 * absent here would appear in no set. The first entry is the one displayed by default.
 */
const groups = [
  { group: 'party', title: 'Party', icon: 'party-popper', tabSetType: TabSetType.TabSetType_SOCIAL },
  { group: 'team', title: 'Games', icon: 'video-game', tabSetType: TabSetType.TabSetType_TEAM_GAME },
  { group: 'mini', title: 'Mini games', icon: 'game-die', tabSetType: TabSetType.TabSetType_MINI_GAME },
] as const;

/**
 * Within a set the tabs keep the order that they have in roomTabs.
 */
export const tabSets = (language: string): MessageInitShape<typeof TabSetSchema>[] =>
  groups.map(({ group, title, icon, tabSetType }, index) => ({
    title: named(title, language),
    tabSetType,
    titleLogos: { titleLogoSelected: pictureUrl(icon), titleLogoUnselected: pictureUrl(icon) },
    defaultDisplay: index === 0,
    tabList: roomTabs.filter((tab) => tab.group === group).map((tab) => tabInfoOf(tab, language)),
  }));
