/*
 * Keeps a table of page names, each with the kinds that read and write its parameters, and derives
 * from it both the types that code uses and the lookup that links use. At compile time the page
 * names and their parameter types follow from the keys and kinds of the table. At run time the
 * link reader asks for the kinds of a name and passes each raw value through the matching one;
 * building an address goes the other way. Names without a page sit in a second table, merged in
 * for links alone, so the page check turns them down.
 */
import type { SurveyItem } from '#proto/gameaccompany/evaluations_pb';
import { encoded, flag, id, type ParameterKind, secret, text, value, wholeNumber } from './parameters';

/** Where the call for a page came from, for the statistics. */
const from_function = text;
/**
 * One shared empty entry for names that declare no parameters. Such a name is still known, and a
 * link to it may still carry keys: with no kind to read them, their values stay plain text.
 */
const nothing = {};
/**
 * The shape that both tables are checked against: name, then parameter key, then kind. They use
 * "satisfies" and not a type annotation, because an annotation would widen the keys to string.
 * PageName would then accept any text, and the value type of each single parameter would be lost.
 */
type Names = Record<string, Record<string, ParameterKind>>;

/**
 * Every page of the app by the name that links, pushes and code use, with its parameters. What a page looks like and
 * what stands guard before it is in `src/app/table.tsx`.
 */
const pageParameters = {
  // Start and signing in
  login: { expiredReason: encoded(text), cancellation: encoded(text) },
  'login/phone': { countryCode: text },
  'login/email': { countryCode: text },
  'login/phone/code': { type: wholeNumber },
  'login/phone/emailCode': { type: wholeNumber },
  'login/phone/password': { type: wholeNumber, token: secret, showCodeLogin: flag, isEmailLogin: flag },
  'login/phone/country': { source: wholeNumber },
  'login/registerBasicFill': { info: value(), avatar_data: value(), skip_fill_tags: flag },
  'login/registerGameTag': { login_method: text, other_games: flag },
  'login/registerRecommendUser': { collectionId: text },
  recommendUser: { collectionId: text },
  'login/inviteCode': nothing,

  // Home
  main: {
    tab: text,
    sub_tab: text,
    tertiary_tab: text,
    fourth_tab: text,
    position: text,
    quickmatchv2: text,
    quickmatchshowdialog: text,
    gamer_in_room: text,
    from_notice_bar: text,
    me_treasure_box: text,
    to_host_order: flag,
  },
  'home/channel_list': { tab: text },
  'home/online_friends': nothing,
  'home/in_room_gamers': { mlbb_channel_mode: text },
  fresh_man: nothing,
  'home/teammateV2': { collectionId: text },
  related_room: { related_room_index: wholeNumber },
  createRoomAndPost: { tab_index: wholeNumber },
  splash_ads: { announcement: value(), picture: value<Blob>() },
  enter_party_dialog: { channelItem: value(), onTap: value<() => void>() },
  invite_channel_dialog: { config: value(), channel: value(), exposureTim: value(), hideCallback: value<() => void>() },

  // Rooms
  channel_live: {
    channel_id: id,
    display_id: id,
    tabId: wholeNumber,
    channel_source: wholeNumber,
    short_lived_token: secret,
    follow_user_id: id,
    ext_data: text,
    ext_state: text,
    ext_content: text,
    present: encoded(text),
    invite_uid: id,
    join_from: text,
    redPacketId: id,
    /** The room whose page has given way to this one */
    from_room: id,
    hot_value: id,
    rank: id,
    number: id,
    gift: id,
    position: id,
  },
  'channel_live/channel_music': nothing,
  'channel_live/channel_gift_record': nothing,
  'channel_live/channel_detail': nothing,
  'channel_live/channel_banned_list': nothing,
  mySettingBackground: nothing,
  mySettingCustomBackgroundPreview: { url: secret },
  'channel/present': { present: encoded(text) },
  red_packet_open: { redPacketId: id, roomId: id },
  red_packet_setting: nothing,
  red_packet_receive_detail: { redPacketId: id },
  red_packet_record: { type: text },
  red_packet_test: nothing,
  quickChatSetting: { from_function, isForeground: flag },
  mySettingFloatBall: { show_guild_dialog: flag, from_function, switchFloatBall: flag },

  // Chat, groups and contacts
  chat: {
    name: encoded(text),
    session: text,
    uid: id,
    type: wholeNumber,
    server_id: id,
    search_sub_keywords: text,
    from_function,
    invite_id: id,
    is_spark_user: wholeNumber,
    scene: text,
  },
  'chat/present': { present: encoded(text) },
  multi_conversation: { tab_index: wholeNumber },
  chatSayHi: nothing,
  sayhi_edit_page: nothing,
  chat_group_media_record: { groupId: id, index: wholeNumber },
  group_member_page: { groupId: id },
  group_applications_page: { groupId: id, model: value() },
  create_group: { source: wholeNumber, sourceId: id },
  group_info_page: { groupId: id, invitation: id, from_function },
  update_group_info_page: { chatGroupInfoModel: value() },
  group_location_page: { groupHotPlace: value(), groupPlace: value(), groupLocation: value(), show_reset: flag, title: text },
  /** Links write the tab in either way. */
  contacts: { tabIndex: wholeNumber, tab_index: wholeNumber, index: wholeNumber },
  closeFriend: { source: text, index: wholeNumber },
  invite_friend: nothing,
  invite_friend_with_search: nothing,
  channel_video_1v1: { video_1v1_record_id: id, uid: id, video_1v1_is_setting_beauty: wholeNumber },
  video_1v1_finish_page: { data: value() },
  paidVoiceCallUserList: nothing,

  // Search
  search: { keyword: encoded(text), from: text },
  searchDetail: { keyword: encoded(text), type: text, result: value() },
  searchChat: nothing,
  searchSubChat: {
    search_sub_session_id: text,
    search_sub_keywords: encoded(text),
    name: encoded(text),
    source: text,
    from_function,
  },
  searchThirdChat: {
    search_sub_session_id: text,
    search_sub_keywords: encoded(text),
    name: encoded(text),
    source: text,
    from_function,
  },

  // Posts
  ugcPost: {
    postId: id,
    commentId: id,
    isComment: flag,
    backRec: flag,
    isPreview: flag,
    isOpenBottomBar: flag,
    source: text,
  },
  ugcPostCreater: { country: text, topicInfo: value(), from: text, diamondCount: wholeNumber, diamondScene: wholeNumber },
  ugcTopicPost: { topicId: id, topicName: encoded(text), country: text, from: text },
  ugcTopicList: nothing,
  ugcInteract: { tab_index: wholeNumber },
  ugcKeywordPost: { keyword: encoded(text), topicId: id },
  ugcFollow: nothing,

  // Teams, championship and games
  teamWall: { tab: text, from_function },
  editPlaymatePost: { collectionId: text, topicId: id, from_function, is_post: flag },
  registerPlaymateInformation: { collectionId: text },
  championship: { championship_tab: text, top_tab: flag, join_team: text, from_function },
  'competition/teamApply': { gameId: text },
  'competition/apply_record': nothing,
  'competition/submitResult': nothing,
  'competition/record': nothing,
  'competition/reward': nothing,

  // Hired game companions
  orderConfirm: { id: text, uid: id, from: text, from_function, flashOrderId: text },
  orderDetail: { orderId: text },
  orderList: { type: text },
  flashOrderMatch: nothing,
  ladderPlayers: nothing,
  ladderPlayersV2: { tabId: text, secondaryTabId: text },
  'ladderPlayers/skillDetail': { uid: id, collectionId: text },
  'ladderPlayers/skillDetail/editUpdate': { collectionId: text, nextCollectionId: text },
  'ladderPlayers/quickOrderList': { tab: wholeNumber },
  coupon: { from_function },
  questionnaire: { model: value<readonly SurveyItem[]>(), from_function },
  'ladderPlayers/center/score': nothing,
  'ladderPlayers/center': nothing,
  'ladderPlayers/center/add': nothing,
  'ladderPlayers/center/photo': { collectionId: text },
  'ladderPlayers/skillDetail/editAdd': { tagCollection: encoded(text) },

  // Profiles
  myHome: { uid: id, name: text, gender: wholeNumber, isFromPlaymate: flag, groupId: id, from: text, show_dialog: text },
  my: { source: text },
  myPhoto: nothing,
  gift_wall: { uid: encoded(id) },
  personal_medal: { uid: encoded(id), name: encoded(text), from: encoded(text) },
  vip_home: { uid: encoded(id), from: encoded(text) },
  myVisitors: nothing,
  gameORCGuide: { source: text },
  gameORCPower: { source: text },
  visitUserSetting: { uid: id, name: text, groupId: id, display_id: id },
  myReport: { targetId: id, targetDisplayID: id, reportType: text },

  // Settings
  mySetting: nothing,
  mySettingHelpAndFeedback: nothing,
  mySettingFeedback: { from: text },
  mySettingBlackList: nothing,
  mySettingCancellation: nothing,
  mySettingLanguage: nothing,
  mySettingNotification: nothing,
  mySettingAbout: nothing,
  myVideo1v1Setting: { beautyInfo: value() },
  myPrivacy: nothing,

  // Pictures and web pages
  picturePreview: { selectIndex: encoded(wholeNumber), uri_list: encoded(text) },
  photosPreview: { imageUrls: encoded(text), entities: text, selectIndex: wholeNumber, tag: encoded(text), appIsMySelf: flag },
  webview: { url: encoded(text), allow_inline: flag, always_allow: flag, video_link_share: flag },
  web3rd: { url: encoded(text) },
  cameraCheck: nothing,
} satisfies Names;

/**
 * Names that links may carry though they have no page of their own: `src/app/guards.ts` leads them elsewhere, and the
 * rest says that there is no such page. `openPage` doesn't take them.
 */
const linkOnlyParameters = {
  conversation: pageParameters.chat,
  teammate_dialog: { seconds: wholeNumber },
  championship_dialog: nothing,
  'channel_live/channel_music/local_music': nothing,
  searchInvite: { index: wholeNumber },
  ugcPostPage: nothing,
  ugcCollection: { tab_index: wholeNumber, from: text },
  myGameCard: nothing,
  avatar: nothing,
  mySettingTeam: nothing,
  myPrivacySetting: nothing,
  myPreview: { url: encoded(text), path: encoded(text), cacheUrl: encoded(text), clipImage: flag },
  // What only a phone's own system has: its other notices, a bar of its own, how long each app was used.
  notificationBox: { from_function },
  mySettingOther: { from: text },
  mySettingUsageStats: { from_function },
} satisfies Names;

/**
 * Taken from the keys of the table, so adding or renaming an entry there changes this union, and
 * the compiler points out code that still uses the old name. The keys are whole names, not paths:
 * "chat/present" is an entry of its own and inherits nothing from "chat".
 */
export type PageName = keyof typeof pageParameters;
/** What a link may name. */
export type LinkName = PageName | keyof typeof linkOnlyParameters;

/**
 * Gets the type of the value back out of its kind, so that a page sees what the kind yields and
 * not the kind itself. The never branch is for what is no kind, and "satisfies Names" lets no such
 * entry into the table.
 */
type Value<Kind> = Kind extends ParameterKind<infer T> ? T : never;
/**
 * What a page can be given, by its name. Each key is optional, since a link may leave out whatever
 * it likes, so a page has to cope with any of them missing. It takes a PageName only: "chat"
 * works, while "conversation" doesn't compile, although both read their links with the same kinds.
 * The type says nothing about extra keys: a link's unlisted ones are kept as text at run time.
 */
export type PageParameters<Name extends PageName> = {
  /**
   * Goes over the keys of one entry and swaps each kind for its value type. For
   * "group_member_page" that leaves the single key groupId, with the type that the id kind
   * carries; an entry that is "nothing" has no keys to go over.
   */
  readonly [Key in keyof (typeof pageParameters)[Name]]?: Value<(typeof pageParameters)[Name][Key]>;
};

/**
 * Narrows a text to PageName when it is exactly a key of the page table; "conversation" gives
 * false, as it is only a link name. Object.hasOwn matters here, because the "in" operator would
 * also find what objects inherit, and a link named "constructor" would pass for a page.
 */
export const isPageName = (name: string): name is PageName => Object.hasOwn(pageParameters, name);

/**
 * Both tables in one, typed as Names so that it can be looked up with any text. Pages are spread
 * last, so if a name ever stood in both tables, the page's entry would win. The lookup below gives
 * an empty record for an unknown name, never undefined, so the link reader can go on: it finds no
 * kind for any key and keeps the values as text. For "conversation" it gives the very entry of
 * "chat", so a parameter added to the chat page is read in both links.
 */
const linkParameters: Names = { ...linkOnlyParameters, ...pageParameters };
/** How what a link says is read. */
export const linkParametersOf = (name: string): Names[string] => (Object.hasOwn(linkParameters, name) ? linkParameters[name]! : {});
