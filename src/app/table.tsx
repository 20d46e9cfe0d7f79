/*
 * Turns the name of a page into what the page stack needs to show it: a guard, if there is one,
 * and a look. For each request, `lookOf` finds the page's loader, starts it at once, and wraps the
 * drawing of it as a full page, a sheet or a dialog. An unknown name, or a request without the
 * parameter that its page needs, gets a notice instead of a view. `fetchPage` uses the same
 * loaders ahead of time, without opening anything.
 */
import type { ComponentType } from 'preact';
import { isPageName, type LinkName, type PageName, type PageParameters } from '#core/pages/names';
import type { PageDefinition, PageProps, PageRequest } from '#core/pages/navigation';
import type { PageLook } from '#core/pages/stack';
import { readWebLook } from '#features/web/webLook';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { dialogLook } from '#ui/overlay/dialogs';
import { type SheetOptions, sheetLook } from '#ui/overlay/showSheet';
import { type Detour, guards } from './guards';
import { PageNotice } from './PageNotice';
import { type LoadView, loadView, PageView } from './PageView';

/**
 * Ties the table to the page names: a name without a loader does not compile, and neither does a
 * loader whose component cannot take the parameters of its name. The names in `Detour` are
 * excluded, so they can have no entry here.
 */
type Views = { readonly [Name in Exclude<PageName, Detour>]: () => Promise<{ default: ComponentType<PageProps<Name>> }> };

/** What each page looks like. Each comes with its own chunk of code. */
const views: Views = {
  // The import stands inside a function, so naming a page here costs nothing until it is asked
  // for. The path must stay a literal for the bundler to make a chunk of it. `startLater` fetches
  // this one ahead.
  channel_live: () => import('#features/room/RoomPage'),
  'channel_live/channel_gift_record': () => import('#features/gifts/records/RecordsPage'),
  gift_wall: () => import('#features/gifts/wall/GiftWallPage'),
  'channel_live/channel_music': () => import('#features/room-media/music/MusicPage'),
  mySettingBackground: () => import('#features/room/background/BackgroundPage'),
  mySettingCustomBackgroundPreview: () => import('#features/room/background/PreviewPage'),
  'chat/present': () => import('#features/gifts/panel/ChatGiftPanel'),
  'channel/present': () => import('#features/gifts/panel/GiftPanel'),
  // Whether a page covers the one below is not decided here: this one is a dialog because
  // `presentations` has its name, and would be a full page without that entry.
  red_packet_open: () => import('#features/room/packets/PacketDialog'),
  red_packet_setting: () => import('#features/room/packets/SendPacketSheet'),
  red_packet_receive_detail: () => import('#features/room/packets/PacketPage'),
  red_packet_record: () => import('#features/room/packets/PacketRecordsPage'),
  red_packet_test: () => import('#features/room/packets/PacketTestPage'),
  createRoomAndPost: () => import('#features/home/create/CreateRoomPage'),
  'home/channel_list': () => import('#features/home/games/GameRoomsPage'),
  'home/online_friends': () => import('#features/home/friends/FriendsPlayingPage'),
  'home/in_room_gamers': () => import('#features/home/gamers/GamersInRoomsPage'),
  fresh_man: () => import('#features/home/gamers/NewGamersPage'),
  // Opens only when the request hands over an `announcement`, as `needed` demands; the name alone
  // leads to the notice. `startLater` looks for this same name on top of the stack to know that
  // the person is being told something.
  splash_ads: () => import('#features/home/announcements/AnnouncementPage'),
  enter_party_dialog: () => import('#features/home/rooms/PartyInvitation'),
  invite_channel_dialog: () => import('#features/home/popups/InvitationCard'),
  related_room: () => import('#features/home/related/RelatedRoomsPage'),
  // When nobody is signed in, `startApp` waits for this chunk before it is done, so whatever the
  // module imports statically makes that first start longer.
  login: () => import('#features/account/signIn/WelcomePage'),
  'login/phone': () => import('#features/account/signIn/PhonePage'),
  'login/email': () => import('#features/account/signIn/EmailPage'),
  'login/phone/code': () => import('#features/account/signIn/CodePage'),
  'login/phone/emailCode': () => import('#features/account/signIn/CodePage'),
  'login/phone/password': () => import('#features/account/signIn/PasswordPage'),
  'login/inviteCode': () => import('#features/account/signIn/InvitationPage'),
  'login/registerBasicFill': () => import('#features/account/register/BasicFillPage'),
  'login/registerGameTag': () => import('#features/account/register/GameTagPage'),
  'login/registerRecommendUser': () => import('#features/account/register/RecommendUserPage'),
  // Shares its module with `login/registerRecommendUser`, but the two stay separate names: an
  // entry in `needed`, `presentations` or `guards` for one does not reach the other.
  recommendUser: () => import('#features/account/register/RecommendUserPage'),
  'login/phone/country': () => import('#features/account/countries/CountryPage'),
  chat: () => import('#features/chat/conversation/ConversationPage'),
  multi_conversation: () => import('#features/chat/list/GreetingBoxPage'),
  chatSayHi: () => import('#features/chat/greetings/GreetingInboxPage'),
  sayhi_edit_page: () => import('#features/chat/greetings/GreetingSettingsPage'),
  searchChat: () => import('#features/chat/search/ChatSearchPage'),
  searchSubChat: () => import('#features/chat/search/ChatHitsPage'),
  // One component for both names, so it has to accept the parameters of `searchSubChat` as well as
  // those of `searchThirdChat`.
  searchThirdChat: () => import('#features/chat/search/ChatHitsPage'),
  chat_group_media_record: () => import('#features/chat/media/GroupMediaPage'),
  channel_video_1v1: () => import('#features/calls/VideoCallPage'),
  paidVoiceCallUserList: () => import('#features/calls/PaidCallsPage'),
  video_1v1_finish_page: () => import('#features/calls/CallFinishPage'),
  myVideo1v1Setting: () => import('#features/calls/CallSettingsPage'),
  ugcPost: () => import('#features/posts/PostDetailPage'),
  ugcPostCreater: () => import('#features/posts/creator/PostCreatorPage'),
  ugcTopicPost: () => import('#features/posts/feed/TopicPage'),
  ugcFollow: () => import('#features/contacts/NewFollowersPage'),
  ugcInteract: () => import('#features/posts/interactions/InteractionsPage'),
  ugcKeywordPost: () => import('#features/posts/feed/PostRecordPage'),
  personal_medal: () => import('#features/profile/medals/MedalPage'),
  vip_home: () => import('#features/profile/vip/VipHomePage'),
  invite_friend: () => import('#features/share/search/AddFriendPage'),
  invite_friend_with_search: () => import('#features/share/search/AddFriendPage'),
  search: () => import('#features/share/search/SearchPage'),
  searchDetail: () => import('#features/share/search/SearchDetailPage'),
  my: () => import('#features/profile/edit/EditProfilePage'),
  myPhoto: () => import('#features/profile/album/AlbumPage'),
  myHome: () => import('#features/profile/page/ProfilePage'),
  // `resolveStartRoute` sends those here who have just registered and are still to be asked what
  // they play; the others go to `login/registerGameTag`.
  gameORCGuide: () => import('#features/profile/strength/StrengthGuidePage'),
  gameORCPower: () => import('#features/profile/strength/StrengthResultPage'),
  cameraCheck: () => import('#features/profile/verification/CameraCheckPage'),
  myVisitors: () => import('#features/profile/visitors/VisitorsPage'),
  visitUserSetting: () => import('#features/profile/page/VisitUserSettingPage'),
  myReport: () => import('#features/profile/report/ReportPage'),
  mySettingFloatBall: () => import('#features/quick-chats/VoiceBallPage'),
  quickChatSetting: () => import('#features/quick-chats/QuickChatSettingsPage'),
  myPrivacy: () => import('#features/profile/settings/PrivacyPage'),
  mySettingBlackList: () => import('#features/profile/settings/BlacklistPage'),
  mySetting: () => import('#features/profile/settings/SettingsPage'),
  mySettingHelpAndFeedback: () => import('#features/profile/help/HelpPage'),
  mySettingFeedback: () => import('#features/profile/report/FeedbackPage'),
  mySettingCancellation: () => import('#features/account/session/DeleteAccountPage'),
  mySettingLanguage: () => import('#features/profile/settings/LanguagePage'),
  mySettingNotification: () => import('#features/profile/settings/NoticesPage'),
  mySettingAbout: () => import('#features/profile/settings/AboutPage'),
  contacts: () => import('#features/contacts/ContactsPage'),
  closeFriend: () => import('#features/contacts/closeFriends/CloseFriendsPage'),
  create_group: () => import('#features/groups/CreateGroupPage'),
  group_info_page: () => import('#features/groups/info/GroupInfoPage'),
  group_member_page: () => import('#features/groups/members/GroupMembersPage'),
  group_applications_page: () => import('#features/groups/joining/ApplicationsPage'),
  update_group_info_page: () => import('#features/groups/info/EditGroupPage'),
  group_location_page: () => import('#features/groups/info/GroupLocationPage'),
  // A page of its own, though links may ask for it as a tab of `main`: `resolveStartRoute` turns
  // `tab: 'championship'` into this name.
  championship: () => import('#features/championship/ChampionshipPage'),
  'competition/teamApply': () => import('#features/championship/joining/TeamsPage'),
  'competition/apply_record': () => import('#features/championship/joining/ApplicationsPage'),
  'competition/submitResult': () => import('#features/championship/results/SubmitResultPage'),
  'competition/record': () => import('#features/championship/results/RecordPage'),
  'competition/reward': () => import('#features/championship/results/RewardPage'),
  teamWall: () => import('#features/teams/TeamWallPage'),
  editPlaymatePost: () => import('#features/teams/TeamCardPage'),
  registerPlaymateInformation: () => import('#features/teams/FirstCardPage'),
  'home/teammateV2': () => import('#features/teams/TeammateMatchPage'),
  ladderPlayers: () => import('#features/companions/CompanionsPage'),
  ladderPlayersV2: () => import('#features/companions/CompanionsPage'),
  'ladderPlayers/skillDetail': () => import('#features/companions/skills/SkillDetailPage'),
  'ladderPlayers/skillDetail/editUpdate': () => import('#features/companions/skills/SkillEditPage'),
  'ladderPlayers/quickOrderList': () => import('#features/companions/quickOrder/QuickOrderCentrePage'),
  coupon: () => import('#features/companions/orders/CouponsPage'),
  questionnaire: () => import('#features/companions/orders/SurveyPage'),
  'ladderPlayers/center': () => import('#features/companions/CentrePage'),
  'ladderPlayers/center/score': () => import('#features/companions/ScorePage'),
  'ladderPlayers/center/add': () => import('#features/companions/application/AddServicesPage'),
  'ladderPlayers/center/photo': () => import('#features/companions/application/ApplicationPage'),
  'ladderPlayers/skillDetail/editAdd': () => import('#features/companions/skills/AddSkillPage'),
  flashOrderMatch: () => import('#features/companions/quickOrder/QuickOrderPage'),
  orderConfirm: () => import('#features/companions/orders/OrderConfirmPage'),
  orderDetail: () => import('#features/companions/orders/OrderDetailPage'),
  orderList: () => import('#features/companions/orders/OrderListPage'),
  // The one page whose look depends on its parameters: `lookOf` reads from them whether it is a
  // half sheet, a centred dialog or a full page.
  webview: () => import('#features/web/WebPage'),
  // More than an import: the loader is done only when the chosen tab has been fetched too, and
  // fails if that fails. At the start the tab must therefore be selected first, which
  // `openFirstPages` does before `startApp` calls `fetchPage`.
  main: async () => {
    const page = await import('./MainPage');
    await page.fetchChosenTab(); // drawn once and whole, home is there soonest
    return page;
  },
};

/** Pages that come over the page on top instead of covering it. */
const presentations: { readonly [Name in LinkName]?: SheetOptions | { dialog: 'centre' | 'top'; label: PlainMessageKey } } = {
  'channel_live/channel_gift_record': { label: 'gift_records', inRoom: true },
  'channel_live/channel_music': { name: 'channel_music', label: 'channel_music', inRoom: true, topGap: 60 },
  'channel/present': { name: 'gift_panel', label: 'channel_send_gift', inRoom: true, bare: true, dimmed: false },
  'chat/present': { name: 'chat_gift_panel', label: 'channel_send_gift', inRoom: true, bare: true },
  enter_party_dialog: { label: 'enter_party_bottom_sheet_title' },
  invite_channel_dialog: { dialog: 'top', label: 'enter_party_bottom_sheet_title' },
  myPhoto: { label: 'my_photo_new_title', topGap: 120 },
  questionnaire: { name: 'questionnaire', label: 'questionnaire_title' },
  red_packet_open: { dialog: 'centre', label: 'red_packet_lucky_bag' },
  red_packet_setting: { name: 'RedPacketSettingDialog', label: 'red_packet_lucky_bag', inRoom: true, bare: true },
};

/** Without this there would be nothing to show. Much of it only the app itself can hand over: links find no such page. */
const needed: { readonly [Name in PageName]?: keyof PageParameters<Name> } = {
  splash_ads: 'announcement',
  enter_party_dialog: 'channelItem',
  invite_channel_dialog: 'channel',
  update_group_info_page: 'chatGroupInfoModel',
  video_1v1_finish_page: 'data',
  visitUserSetting: 'uid',
  webview: 'url',
};
/**
 * A page that is not in `needed` is complete as it is. For the others only `undefined` counts as
 * missing: `webview` with `{}` is incomplete, while an empty `url` passes here and is left to the
 * page.
 */
const isComplete = (name: PageName, parameters: PageRequest['parameters']) => !needed[name] || parameters[needed[name]] !== undefined;

/** Fetches the code of a page that will probably be opened soon. */
export const fetchPage = async (name: keyof Views): Promise<void> => void (await loadView(name, views[name] as LoadView));

/**
 * Takes whatever string a link may hold, and gives a definition even for an unknown name, which
 * then ends in the notice. `Object.hasOwn` keeps a name like `toString` from finding what `guards`
 * inherits.
 */
export const definitionOf = (name: string): PageDefinition => ({
  guard: Object.hasOwn(guards, name) ? guards[name] : undefined,
  look: lookOf,
});

/**
 * Runs when a look is made, not at each drawing: loader, label and size are settled here, and the
 * functions it returns only draw with them. The order counts, as the first wrapping that fits
 * returns: the look of a web page, then `presentations`, then the full page.
 */
function lookOf({ name, parameters, options: { transition } }: PageRequest): PageLook {
  // The cast admits that a valid name may have no loader, as those in `Detour` have none; they get
  // the notice too. The early fetch below drops its error, which would otherwise reach the
  // `unhandledrejection` listener from `startApp` and be reported.
  const load = isPageName(name) && isComplete(name, parameters) ? (views as Partial<Record<PageName, LoadView>>)[name] : undefined;
  // Fetches the code while the page moves in.
  if (load) void loadView(name, load).catch(() => {});
  // The choice between page and notice is fixed by `load`, so a request that came without its
  // parameter keeps showing the notice.
  const view: PageLook['draw'] = (page) => (load ? <PageView page={page} load={load} /> : <PageNotice kind="missing" />);
  // A room is dark from the first moment on, also while its code is on its way.
  const draw: PageLook['draw'] = name === 'channel_live' ? (page) => <div class="in-room size-full bg-panel">{view(page)}</div> : view;

  // Stays undefined for all other names, so that both tests below fail and the look comes from
  // `presentations` or is a full page.
  const web = name === 'webview' ? readWebLook(parameters) : undefined;
  if (web?.as === 'half') return sheetLook(draw, { label: 'ladder_activity', height: web.height, bare: true });
  if (web?.as === 'centre') {
    // Keeps the proportions of a page laid out 375 wide and `web.height` high, with 80px of the
    // container's width left over. In a container of 375px and with a height of 500, the width is
    // 295px and the height 295 * 500 / 375, about 393px.
    const size = { width: 'calc(100cqw - 80px)', height: `calc((100cqw - 80px) * ${web.height / 375})` };
    return dialogLook(
      (page) => (
        <div class="overflow-hidden rounded-sheet" style={size}>
          {draw(page)}
        </div>
      ),
      { label: lookupMessage('ladder_activity') },
    );
  }
  // The name may still be an arbitrary string here. Only an own key counts, which also makes the
  // cast to `LinkName` hold.
  const presentation = Object.hasOwn(presentations, name) ? presentations[name as LinkName] : undefined;
  // The key `dialog` tells the two kinds of entry apart: its value is the place, as `top` for
  // `invite_channel_dialog`. A dialog takes its label as finished text, looked up now, while a
  // sheet below is given the message key.
  if (presentation && 'dialog' in presentation)
    return dialogLook(draw, { place: presentation.dialog, label: lookupMessage(presentation.label) });
  // The entry is handed on whole, so an option such as `topGap: 120` of `myPhoto` needs no code
  // here.
  if (presentation) return sheetLook(draw, presentation);
  // Only a full page carries the `transition` of the request, as with `none` for the first page at
  // the start; for sheets and dialogs it is dropped. `isDark` goes with the dark wrapping of
  // `channel_live` above, so the two should change together.
  return { kind: 'page', transition, isDark: name === 'channel_live', draw };
}
