import { postEvent } from '#core/events';
import { logInfo, logWarn } from '#core/log';
import { openPage, openPages, popUntilRoute, pushRouteLink, routeStackContains, topPage } from '#core/pages';
import { championshipAsked, type HomeTab, selectDiscoverSubTab, selectEntertainmentSubTab, selectHomeTab } from '#core/pages/home';
import { parseAddress } from '#core/pages/links';
import type { PageName, PageParameters } from '#core/pages/names';
import { type Guard, openRequest } from '#core/pages/navigation';
import { currentUserId } from '#core/session';
import { ownPageOf } from '#core/webLinks';
import { currentRoom } from '#features/room/currentRoom';
import type { Room } from '#features/room/room';
import { openOutside } from '#platform/openOutside';
import { guardRoom } from './guardRoom';
import { resolveStartRoute } from './startRoute';

const toHome =
  (tab: HomeTab, selectSubTab?: () => void): Guard =>
  () =>
  () => {
    selectHomeTab(tab);
    selectSubTab?.();
    return openPage('main');
  };

/** For names whose content has found another place. */
const leadTo =
  (link: string): Guard =>
  () =>
  () =>
    pushRouteLink(link);

const dropWhenOnTop: Guard = ({ name }) => (topPage.value?.name === name ? 'drop' : undefined);

/** These pop up by themselves: never twice, and never over a ranking that is shown as a web page. */
const popup =
  (page?: string): Guard =>
  ({ name }) => {
    const top = topPage.value;
    const overRanking = top?.name === 'webview' && String(top.parameters.url).includes('ac-mlbb-rank');
    if (overRanking || openPages.value.some((open) => open.name === name)) return 'drop';
    return page ? () => pushRouteLink(page) : undefined;
  };

const sessionOf = ({ session, uid, type = 1 }: PageParameters<'chat'>) => session || (uid ? `${uid}_${type}` : '');

/** Everything after the first "&url=" or "?url=" of a link, up to a second one. Nothing in it is encoded. */
export const extractLaunchUrl = (link: string): string => (link.split('&url=')[1] ?? link.split('?url=')[1] ?? '').trim();

const openInBrowser: Guard = ({ link = '' }) => {
  if (currentUserId.value && !openOutside(extractLaunchUrl(link))) logWarn('WebLaunchPage', 'cant_launch');
  return 'drop';
};

/** Sheets of the room that the person is in. */
const inRoom =
  (open: (room: Room) => unknown): Guard =>
  () =>
  () => {
    const room = currentRoom.peek();
    return room && open(room);
  };

/** Pages that always lead to another one. */
const detours = {
  'channel_live/channel_detail': inRoom(async (room) => (await import('#features/room/settings/RoomSettings')).openRoomSettings(room)),
  'channel_live/channel_banned_list': inRoom(async (room) => (await import('#features/room/members/keepers')).openBannedList(room)),
  ugcTopicList: toHome('discover', () => selectDiscoverSubTab('topic')),
  picturePreview({ parameters }) {
    const { uri_list, selectIndex } = parameters as PageParameters<'picturePreview'>;
    return async () => (await import('#ui/media/showPictures')).showPictures(uri_list, selectIndex);
  },
  photosPreview({ parameters }) {
    const { imageUrls, selectIndex } = parameters as PageParameters<'photosPreview'>;
    return async () => (await import('#ui/media/showPictures')).showPictures(imageUrls, selectIndex);
  },
  web3rd:
    ({ parameters }) =>
    () =>
      openPage('webview', { url: (parameters as PageParameters<'web3rd'>).url }),
} satisfies Partial<Record<PageName, Guard>>;
export type Detour = keyof typeof detours;

/** What happens before a page of the name opens. Names without a page of their own lead to another one. */
export const guards: Readonly<Record<string, Guard>> = {
  ...detours,
  main(request) {
    const parameters = request.parameters as PageParameters<'main'>;
    const route = resolveStartRoute(parameters);
    if (route === 'login') return () => openPage('login', {}, { ...request.options, clearStack: true });
    const firstSteps = { clearStack: true, beneath: ['main'] } as const;
    if (route === 'gameORCGuide') return () => openPage(route, { source: 'register' }, firstSteps);
    if (route === 'login/registerGameTag') return () => openPage(route, {}, firstSteps);
    if (route !== 'main') return () => openPage(route, parameters);
    if (routeStackContains('main') && !request.options.clearStack) return () => popUntilRoute('main');
    request.options = { ...request.options, clearStack: true };
    return undefined;
  },
  'home/home_game_clear': toHome('entertainment', () => selectEntertainmentSubTab('game')),
  'home/home_discover_clear': toHome('discover'),
  'home/home_party_clear': toHome('party'),
  'home/home_entertainment_clear': toHome('entertainment', () => selectEntertainmentSubTab('party')),
  'entertainment/entertainment_clear': toHome('entertainment', () => selectEntertainmentSubTab('party')),
  drift_bottle_chat: toHome('entertainment'),
  ugcInteract: ({ parameters }) => (parameters.tab_index === 1 ? () => pushRouteLink('ugcFollow') : undefined),

  conversation:
    ({ parameters }) =>
    () => {
      if (topPage.value?.name === 'chat') topPage.value.close();
      return openPage('chat', { ...parameters, type: 1 });
    },
  chat(request) {
    const top = topPage.value;
    const wanted = sessionOf(request.parameters);
    if (!/^[1-9]\d*_\d+$/.test(wanted)) return toHome('message')(request);
    if (top?.name !== 'chat' || sessionOf(top.parameters) !== wanted) return undefined;
    logInfo('ChattingPage', 'interceptor page');
    return 'drop';
  },
  /** A page of the app can't stand in a frame of its own: its address opens it as any other link does. */
  webview({ parameters, options }) {
    const page = ownPageOf(String(parameters.url ?? ''));
    return page === undefined ? undefined : () => openRequest({ ...parseAddress(page), options });
  },
  /** A picture has no page of its own: it opens over the one that is there. */
  myPreview: ({ parameters: { url, cacheUrl } }) => {
    const address = String(url ?? cacheUrl ?? '');
    return address ? async () => (await import('#ui/media/openPictureViewer')).openPictureViewer([address]) : 'drop';
  },
  myPrivacySetting: leadTo('myPrivacy'),
  mySettingTeam: leadTo('mySettingNotification'),
  avatar: leadTo('my'),
  myGameCard: leadTo('myHome'),
  ugcPostPage: leadTo('ugcPostCreater'),
  ugcCollection:
    ({ parameters }) =>
    () =>
      pushRouteLink(parameters.tab_index ? 'ugcKeywordPost' : 'myHome'),
  searchInvite: leadTo('invite_friend_with_search'),
  'channel_live/channel_music/local_music': leadTo('channel_live/channel_music'),
  notificationBox() {
    if (topPage.value?.name === 'notificationBox') topPage.value.close();
    return undefined;
  },
  championship({ parameters }) {
    if (topPage.value?.name !== 'championship') return undefined;
    postEvent(championshipAsked, parameters);
    return 'drop';
  },
  channel_live: guardRoom,
  /** Gifts are chosen over their room: whoever is elsewhere gets back there first. */
  'channel/present'(request) {
    const room = currentRoom.peek();
    if (!room) return toHome('entertainment')(request);
    const { present = '' } = request.parameters as PageParameters<'channel/present'>;
    return topPage.peek()?.name === 'channel_live' ? undefined : () => openPage('channel_live', { channel_id: room.id, present });
  },
  gameORCGuide: dropWhenOnTop,
  decorate_card: () => () => openPage('my', { source: 'decorate' }),
  // The accounts of the app itself have no profile.
  myHome: ({ parameters: { uid } }) => (typeof uid === 'bigint' && uid >= 10000n && uid <= 99999n ? 'drop' : undefined),

  /** Without a word or a topic: what the person has liked and commented on. */
  ugcKeywordPost({ parameters }) {
    const { keyword, topicId } = parameters as PageParameters<'ugcKeywordPost'>;
    if (keyword) return () => openPage('searchDetail', { keyword, type: 'post' });
    return topicId ? () => openPage('ugcTopicPost', { topicId }) : undefined;
  },
  enter_party_dialog: popup(),
  invite_channel_dialog: popup(),
  teammate_dialog: popup('home/teammateV2'),
  championship_dialog: popup('championship'),

  web_launch: openInBrowser,
  webLaunch: openInBrowser,
  weblaunch: openInBrowser,
};
