/*
 * Turns a table of the app's pages into a flat list of places, each with a name, an address and,
 * where needed, something to do there. placesOf puts the ids of one prepared world into the
 * addresses, leaves out pages marked 'no address', and gives one place for each view of a page
 * that has several. Actions are only built along with the table; they run later, when they are
 * given a page, and look up English labels in that page's language at that moment. The page must
 * therefore be open at its address before its action runs.
 */
import type { Page } from '@playwright/test';
import type { PageName } from '#core/pages/names';
import { encodeRouteParam } from '#core/pages/parameters';
import english from '#l10n/languages/en.json' with { type: 'json' };
import { named } from '#server/configuration/names';
import type { EmilysWorld } from './emily';

/**
 * The result is unknown so that different functions fit: a click gives nothing, while the wallet
 * view returns an array whose entries are two awaited steps, run from left to right. Callers can
 * build on the promise being fulfilled or rejected, but not on its value. It is rejected when a
 * control can't be pressed in time, or when a pattern meets a page that isn't in English.
 */
type Act = (page: Page) => Promise<unknown>;

/** How a page looks, or a sheet that opens from it. */
interface View {
  /**
   * Tells the view apart from others, also from those of the same page: main alone gives home,
   * party, chats and more. The service's web pages get "web-" in front, so that web-wallet and
   * wallet, or web-vip and vip, remain different names.
   */
  name: string;
  /** The parameters in its address. */
  with?: string;
  /** The address of what is open below. */
  over?: string;
  /** What is done there. */
  act?: Act;
  /** One that many people see often: also photographed in Arabic, on other screens, with large text. */
  main?: boolean;
  /** Whether one sees it without being signed in. */
  out?: boolean;
}

/**
 * A view whose address has been worked out by placesOf: the page's key, followed by "?" and the
 * parameters if there are some. With room 7, channel_live becomes "channel_live?channel_id=7",
 * while contacts, which has no parameters, stays "contacts". The other fields are copied along
 * unchanged, so "with" is still there beside the finished address, and "over" remains a separate
 * address that isn't worked into this one.
 */
export interface Place extends View {
  /** Its address behind "#/" */
  at: string;
}

/** What begins so in English, in the words of this page's language. Patterns fit English alone: elsewhere such a place is left out. */
async function called(page: Page, name: string | RegExp): Promise<RegExp> {
  // The page is asked anew on each call, because the same action can be used on pages in different
  // languages. The lang attribute must already have its final value by then. For plain strings it
  // also has to be the name of a file in the languages folder: "ar" leads to ar.json.
  const language = await page.evaluate(() => document.documentElement.lang);
  // A pattern has no text that could be looked up in the word list, so it is handed back as it is
  // on an English page and refused on others.
  if (typeof name !== 'string') {
    if (language === 'en') return name;
    // The error names the pattern and ends the whole action. Earlier steps aren't undone: with
    // press('More', /team up/) on a page in another language, More has been clicked by the time
    // this is thrown.
    throw new Error(`${name} is English`);
  }
  // Only the list that is needed gets loaded, English included, and the path counts from this
  // module. Modules are kept once they are loaded, so asking again for each button doesn't read
  // the file again.
  const { default: texts } = await import(`../src/l10n/languages/${language}.json`, { with: { type: 'json' } });
  // Several keys can have the same English text and still differ elsewhere, so the translations of
  // all of them are collected. If two keys both say "Share" and are translated as X and Y, the
  // pattern accepts X or Y; equal translations are merged by the Set. The comparison with the
  // English text is exact, including capitals. What named returns is added as one more choice. The
  // pattern is tied to the start but open at the end: for "Message" it accepts "Message 3" but not
  // "New Message".
  const words = Object.entries(english).flatMap(([key, text]) => (text === name ? [texts[key]] : []));
  // A dot that something new waits there is read first.
  return new RegExp(`^(${texts.control_unread} ?)?(${[...new Set(words), named(name, language)].join('|')})`);
}

/** Presses what is called so in English. */
const press =
  (...names: (string | RegExp)[]): Act =>
  async (page) => {
    // The names are pressed one after another, and each is looked up only when the one before has
    // been clicked. In press('More', 'Greet new users') the second button belongs to what the
    // first one opens, so pressing both at once, or in another order, wouldn't work.
    for (const name of names) {
      // The locator only describes the button and doesn't search until the click, so the button
      // needn't be there yet. Since called gives a pattern, the name is matched with its capitals
      // as written, unlike a plain string.
      const button = page.getByRole('button', { name: await called(page, name) });
      // If several buttons fit, the one furthest on in the document is taken, which favours
      // something added behind the rest of the page, such as a sheet that has just opened. The
      // click waits up to 30 seconds for the button to appear and be ready, then rejects.
      await button.last().click({ timeout: 30_000 });
    }
  };
/**
 * Works like press, but for a single tab, and takes the first match instead of the last. The name
 * is translated inside the returned function, because there is no page to ask for its language
 * while the table is being built. It takes only strings, so it can't run into the refusal that
 * patterns meet outside English.
 */
const tab =
  (name: string): Act =>
  async (page) =>
    page
      .getByRole('tab', { name: await called(page, name) })
      .first()
      .click({ timeout: 30_000 });
/**
 * Goes by a selector instead of a label, so nothing has to be translated and it works alike in
 * each language. It takes the first match unless the selector has chosen already:
 * '[data-seat="1"]' names one seat, and '[data-seat] >> nth=-1' narrows the seats to the last one
 * before first() applies.
 */
const touch =
  (selector: string): Act =>
  (page) =>
    page.locator(selector).first().click({ timeout: 30_000 });
/**
 * Counts from 1, as CSS does: 2 opens discover, 3 party, 4 chats and 5 the person's own tab. The
 * number is the button's position among its siblings in the navigation, so if buttons are added,
 * removed or moved there, the numbers in the views of main have to change too.
 */
const homeTab = (place: number): Act => touch(`nav button:nth-of-type(${place})`);
/**
 * This is an action itself and is given to a view as it stands, while press, tab, touch and
 * homeTab have to be called first to make one.
 */
const scroll: Act = async (page) => {
  // The pointer has to be over the part that should move, since the wheel acts on what lies
  // beneath it.
  await page.mouse.move(200, 400);
  // Nothing sideways and 900 pixels down. The promise is fulfilled once the wheel has turned, not
  // when the page has come to rest, so whoever needs a still picture has to wait for that
  // separately.
  await page.mouse.wheel(0, 900);
};

/** Searches for messages open over the list of chats: by then there are messages on the device to be found. */
const chats = 'main?tab=message';

/** The service's own pages */
const webPages = (friend: bigint): readonly View[] =>
  Object.entries({
    ranking: 'leaderboard/?fullScreen=2&tab=1',
    wallet: 'wallet/?fullScreen=0',
    store: 'store/?fullScreen=0',
    'own-things': 'package/?fullScreen=0',
    tasks: 'tasks/?fullScreen=0',
    cards: 'cards/?fullScreen=0',
    beans: 'beans/?fullScreen=0',
    levels: 'levels/?kind=level',
    noble: 'wapp/noble-level/?fullScreen=0',
    couple: `wapp/cp-system/?fullScreen=2&cpuid=${friend}`,
    closeness: `package/intimacy-relation/?fullScreen=2&friendid=${friend}`,
    playmates: 'wapp/playmate-weekly/?fullScreen=2',
    'team-tasks': 'wapp/ac-mlbb-rank/?fullScreen=0',
    agency: 'ac-guild/?spark=1&fullScreen=2',
    vip: 'vip/?fullScreen=0',
    'tournament-rules': 'ac-competition-center/tournament-rule/?fullScreen=0',
    wheel: 'games/wheel/?view_type=gameBS&screenHeight=500',
    'game-ranking': 'games/ranking/?game=301',
    pk: 'channel-pk/',
  }).map(([name, page]) => ({ name: `web-${name}`, with: `url=${encodeURIComponent(`/omcCommonality/${page}`)}` }));

/** Each page, with people in it. Those without an address show what only the page before them has. */
const viewsOf = ({ bag, me, friend, companion, group, ordered, rooms, post, topic, topicName }: EmilysWorld) =>
  ({
    // Start and signing in
    login: { name: 'welcome', out: true, main: true },
    'login/phone': { name: 'sign-in-phone', out: true, main: true },
    'login/phone/country': { name: 'sign-in-country', out: true },
    'login/email': { name: 'sign-in-email', out: true },
    splash_ads: 'no address',
    'login/phone/code': 'no address',
    'login/phone/emailCode': 'no address',
    'login/phone/password': { name: 'sign-in-password', out: true },
    'login/inviteCode': { name: 'sign-up-invitation', out: true },
    'login/registerBasicFill': { name: 'sign-up-basics', out: true },
    'login/registerGameTag': 'no address',
    'login/registerRecommendUser': 'no address',
    recommendUser: { name: 'recommended-players', with: 'collectionId=mobile_legends' },

    // Home
    main: [
      { name: 'home', main: true },
      { name: 'home-below', act: scroll },
      { name: 'home-game', act: tab('Game') },
      { name: 'home-mine', act: tab('My room') },
      { name: 'home-ranking', act: press('Ranking') },
      { name: 'home-friends', act: press(/^\d+\s*Friends$/) },
      { name: 'home-match', act: press('Make friends') },
      { name: 'discover', act: homeTab(2), main: true },
      { name: 'party', act: homeTab(3), main: true },
      { name: 'chats', act: homeTab(4), main: true },
      { name: 'me', act: homeTab(5), main: true },
      { name: 'wallet', act: async (page) => [await homeTab(5)(page), await press('Wallet')(page)] },
    ],
    'home/channel_list': { name: 'game-rooms', with: 'tab=201' },
    'home/online_friends': { name: 'friends-playing' },
    'home/in_room_gamers': [{ name: 'gamers-in-rooms' }, { name: 'gamers-filter', act: press('Filter') }],
    fresh_man: { name: 'new-gamers' },
    'home/teammateV2': { name: 'teammate-match', with: 'collectionId=mobile_legends' },
    related_room: { name: 'related-rooms' },
    createRoomAndPost: { name: 'create-room', main: true },
    enter_party_dialog: 'no address',
    invite_channel_dialog: 'no address',

    // Rooms
    channel_live: [
      { name: 'room-karaoke', with: `channel_id=${rooms.karaoke}`, main: true },
      { name: 'room-talk', with: `channel_id=${rooms.talk}`, main: true },
      { name: 'room-team', with: `channel_id=${rooms.team}`, main: true },
      { name: 'room-stage', with: `channel_id=${rooms.stage}` },
      { name: 'room-ludo', with: `channel_id=${rooms.ludo}`, main: true },
      { name: 'room-draw', with: `channel_id=${rooms.draw}` },
      { name: 'room-wheel', with: `channel_id=${rooms.wheel}` },
      { name: 'room-companions', with: `channel_id=${rooms.order}` },
      { name: 'room-birthday', with: `channel_id=${rooms.birthday}` },
      { name: 'room-own', with: `channel_id=${rooms.own}`, main: true },
      { name: 'room-user-card', with: `channel_id=${rooms.karaoke}`, act: touch('[data-seat="1"]'), main: true },
      { name: 'room-free-seat', with: `channel_id=${rooms.own}`, act: touch('[data-seat] >> nth=-1') },
      { name: 'room-more', with: `channel_id=${rooms.karaoke}`, act: press('More') },
      { name: 'room-more-own', with: `channel_id=${rooms.own}`, act: press('More') },
      { name: 'room-newcomers', with: `channel_id=${rooms.own}`, act: press('More', 'Greet new users') },
      { name: 'room-next-round', with: `channel_id=${rooms.own}`, act: press('More', /team up/) },
      { name: 'room-people', with: `channel_id=${rooms.karaoke}`, act: press('Online') },
      { name: 'room-writing', with: `channel_id=${rooms.karaoke}`, act: press(/^Hi/) },
      { name: 'room-emojis', with: `channel_id=${rooms.own}`, act: press('Emoji') },
      { name: 'room-private-chats', with: `channel_id=${rooms.karaoke}`, act: press('Message') },
      { name: 'room-share', with: `channel_id=${rooms.karaoke}`, act: press('Share') },
      { name: 'room-invite-several', with: `channel_id=${rooms.own}`, act: press('Share', /team invitation/) },
      { name: 'room-exit', with: `channel_id=${rooms.own}`, act: press('Exit') },
    ],
    'channel_live/channel_music': { name: 'room-music', over: `channel_live?channel_id=${rooms.own}` },
    'channel_live/channel_gift_record': { name: 'room-gift-records' },
    'channel_live/channel_detail': { name: 'room-settings', over: `channel_live?channel_id=${rooms.own}` },
    'channel_live/channel_banned_list': { name: 'room-banned', over: `channel_live?channel_id=${rooms.own}` },
    mySettingBackground: { name: 'room-backgrounds', over: `channel_live?channel_id=${rooms.talk}` },
    mySettingCustomBackgroundPreview: 'no address',
    'channel/present': { name: 'room-gifts', over: `channel_live?channel_id=${rooms.karaoke}`, main: true },
    red_packet_open: { name: 'lucky-bag', with: `redPacketId=${bag}&roomId=${rooms.talk}` },
    red_packet_setting: { name: 'room-lucky-bag', over: `channel_live?channel_id=${rooms.own}` },
    red_packet_receive_detail: { name: 'lucky-bag-details', with: `redPacketId=${bag}` },
    red_packet_record: { name: 'lucky-bag-records' },
    red_packet_test: { name: 'lucky-bag-states' },
    quickChatSetting: { name: 'quick-chats' },
    mySettingFloatBall: { name: 'quick-chats-ball' },

    // Chat, groups and contacts
    chat: [
      { name: 'conversation', with: `uid=${friend}`, main: true },
      { name: 'conversation-stickers', with: `uid=${friend}`, act: press('Emoji') },
      { name: 'group-conversation', with: `session=${group}_3`, main: true },
    ],
    'chat/present': { name: 'conversation-gifts', over: `chat?uid=${friend}` },
    multi_conversation: { name: 'greetings' },
    chatSayHi: { name: 'newcomers' },
    sayhi_edit_page: { name: 'greeting-settings' },
    chat_group_media_record: { name: 'group-media', with: `groupId=${group}` },
    group_info_page: { name: 'group', with: `groupId=${group}` },
    group_member_page: { name: 'group-members', with: `groupId=${group}` },
    group_applications_page: { name: 'group-applications', with: `groupId=${group}` },
    create_group: { name: 'create-group' },
    update_group_info_page: 'no address',
    group_location_page: 'no address',
    contacts: { name: 'contacts' },
    closeFriend: { name: 'confidants' },
    invite_friend: { name: 'add-friend' },
    invite_friend_with_search: { name: 'add-friend-search' },
    channel_video_1v1: { name: 'call-beauty', with: 'video_1v1_is_setting_beauty=1' },
    video_1v1_finish_page: 'no address',
    paidVoiceCallUserList: { name: 'paid-calls' },

    // Search
    search: [{ name: 'search' }, { name: 'search-found', with: 'keyword=a', act: (page) => page.keyboard.press('Enter') }],
    searchDetail: { name: 'search-all', with: 'keyword=a&type=user' },
    searchChat: { name: 'chat-search' },
    searchSubChat: { name: 'chat-search-messages', over: chats, with: 'source=message&search_sub_keywords=the' },
    searchThirdChat: {
      name: 'chat-search-conversation',
      over: chats,
      with: `search_sub_session_id=${friend}_1&search_sub_keywords=${encodeRouteParam('you')}&name=Olivia`,
    },

    // Posts
    ugcPost: { name: 'post', with: `postId=${post}` },
    ugcPostCreater: { name: 'write-post' },
    ugcTopicPost: { name: 'topic', with: `topicId=${topic}&topicName=${topicName}` },
    ugcTopicList: { name: 'topics' },
    ugcInteract: { name: 'interactions' },
    ugcKeywordPost: { name: 'post-record' },
    ugcFollow: { name: 'new-followers' },

    // Teams, championship and games
    teamWall: { name: 'teams', main: true },
    editPlaymatePost: { name: 'team-card', with: 'collectionId=mobile_legends' },
    registerPlaymateInformation: { name: 'first-team-card', with: 'collectionId=mobile_legends' },
    championship: [{ name: 'championship' }, { name: 'championship-ranking', act: press('Ranking') }],
    'competition/teamApply': { name: 'championship-teams' },
    'competition/apply_record': { name: 'championship-applications' },
    'competition/submitResult': { name: 'championship-result' },
    'competition/record': { name: 'championship-record' },
    'competition/reward': { name: 'championship-rewards' },

    // Hired game companions
    orderConfirm: { name: 'order', with: `uid=${companion}&id=mobile_legends` },
    orderDetail: { name: 'order-details', with: `orderId=${ordered}` },
    orderList: { name: 'orders' },
    flashOrderMatch: { name: 'quick-order' },
    ladderPlayers: { name: 'companions', main: true },
    ladderPlayersV2: { name: 'companions-of-game', with: 'tabId=mobile_legends' },
    'ladderPlayers/skillDetail': { name: 'companion-skill', with: `uid=${companion}&collectionId=mobile_legends` },
    'ladderPlayers/skillDetail/editUpdate': { name: 'companion-edit-service', with: 'collectionId=mobile_legends' },
    'ladderPlayers/skillDetail/editAdd': { name: 'companion-new-service', with: 'tagCollection=free_fire' },
    'ladderPlayers/quickOrderList': { name: 'quick-orders' },
    coupon: { name: 'companion-coupons' },
    questionnaire: { name: 'companion-survey' },
    'ladderPlayers/center': { name: 'companion-centre' },
    'ladderPlayers/center/add': { name: 'companion-services' },
    'ladderPlayers/center/score': { name: 'companion-score' },
    'ladderPlayers/center/photo': { name: 'companion-application' },

    // Profiles
    myHome: [
      { name: 'profile', with: `uid=${friend}`, main: true },
      { name: 'profile-own', with: `uid=${me}` },
    ],
    my: { name: 'edit-profile' },
    myPhoto: { name: 'album' },
    gift_wall: { name: 'gift-wall', with: `uid=${friend}` },
    personal_medal: { name: 'medals', with: `uid=${friend}` },
    vip_home: { name: 'vip', with: `uid=${me}` },
    cameraCheck: { name: 'camera-check' },
    myVisitors: { name: 'visitors' },
    gameORCGuide: { name: 'power-check' },
    gameORCPower: { name: 'power' },
    visitUserSetting: { name: 'visitor-settings', with: `uid=${friend}` },
    myReport: { name: 'report', with: `targetId=${friend}&reportType=user` },

    // Settings
    mySetting: { name: 'settings', main: true },
    mySettingHelpAndFeedback: { name: 'help' },
    mySettingFeedback: { name: 'feedback' },
    mySettingBlackList: { name: 'blacklist' },
    mySettingCancellation: { name: 'delete-account' },
    mySettingLanguage: { name: 'language' },
    mySettingNotification: { name: 'notification-settings' },
    mySettingAbout: { name: 'about' },
    myVideo1v1Setting: { name: 'call-settings' },
    myPrivacy: { name: 'privacy' },

    // Pictures and web pages
    picturePreview: 'no address',
    photosPreview: 'no address',
    webview: webPages(friend),
    web3rd: 'no address',
  }) satisfies Record<PageName, View | readonly View[] | 'no address'>;

/** Every page and main sheet that an address opens. */
export const placesOf = (emily: EmilysWorld): readonly Place[] =>
  Object.entries<View | readonly View[] | 'no address'>(viewsOf(emily)).flatMap(([page, views]) =>
    views === 'no address' ? [] : [views].flat().map((view) => ({ ...view, at: view.with ? `${page}?${view.with}` : page })),
  );
