import type { Page } from '@playwright/test';
import type { EmilysWorld } from './emily';

type Act = (page: Page) => Promise<unknown>;

/** A page or main sheet of the app. */
export interface Place {
  name: string;
  /** Its address behind "#/", and what is done there. */
  at: string;
  act?: Act;
  /** One that many people see often: also photographed in Arabic, on other screens, with large text. */
  main?: boolean;
  /** Whether one sees it without being signed in. */
  out?: boolean;
}

/** Presses what is called so in English; in other languages the place is left out. */
const press =
  (...names: (string | RegExp)[]): Act =>
  async (page) => {
    for (const name of names) await page.getByRole('button', { name }).last().click({ timeout: 30_000 });
  };
const tab =
  (name: string): Act =>
  (page) =>
    page.getByRole('tab', { name }).first().click({ timeout: 30_000 });
const touch =
  (selector: string): Act =>
  (page) =>
    page.locator(selector).first().click({ timeout: 30_000 });
const homeTab = (place: number): Act => touch(`nav button:nth-of-type(${place})`);
const scroll: Act = async (page) => {
  await page.mouse.move(200, 400);
  await page.mouse.wheel(0, 900);
};

/** Every page and main sheet, with people in it: a line each. */
export const placesOf = ({ bag, me, friend, companion, group, rooms, post, topic, topicName }: EmilysWorld): readonly Place[] => [
  { name: 'welcome', at: '', out: true, main: true },
  { name: 'sign-in-phone', at: 'login/phone', out: true, main: true },
  { name: 'sign-in-country', at: 'login/phone/country', out: true },
  { name: 'sign-in-email', at: 'login/email', out: true },
  { name: 'sign-up-basics', at: 'login/registerBasicFill', out: true },

  { name: 'home', at: '', main: true },
  { name: 'home-below', at: '', act: scroll },
  { name: 'home-game', at: '', act: tab('Game') },
  { name: 'home-mine', at: '', act: tab('My Room') },
  { name: 'home-ranking', at: '', act: press('Ranking') },
  { name: 'home-friends', at: '', act: press(/^\d+\s*Friends$/) },
  { name: 'home-match', at: '', act: press('Make friends') },
  { name: 'discover', at: '', act: homeTab(2), main: true },
  { name: 'party', at: '', act: homeTab(3), main: true },
  { name: 'chats', at: '', act: homeTab(4), main: true },
  { name: 'me', at: '', act: homeTab(5), main: true },
  { name: 'visitors', at: 'myVisitors' },
  { name: 'power-check', at: 'gameORCGuide' },
  { name: 'power', at: 'gameORCPower' },
  { name: 'create-room', at: 'createRoomAndPost', main: true },
  { name: 'game-rooms', at: 'home/channel_list?tab=201' },
  { name: 'related-rooms', at: 'related_room' },
  { name: 'friends-playing', at: 'home/online_friends' },
  { name: 'gamers-in-rooms', at: 'home/in_room_gamers' },
  { name: 'new-gamers', at: 'fresh_man' },
  { name: 'gamers-filter', at: 'home/in_room_gamers', act: press('Filter') },
  { name: 'teammate-match', at: 'home/teammateV2?collectionId=mobile_legends' },

  { name: 'room-karaoke', at: `channel_live?channel_id=${rooms.karaoke}`, main: true },
  { name: 'room-talk', at: `channel_live?channel_id=${rooms.talk}`, main: true },
  { name: 'room-team', at: `channel_live?channel_id=${rooms.team}`, main: true },
  { name: 'room-stage', at: `channel_live?channel_id=${rooms.stage}` },
  { name: 'room-ludo', at: `channel_live?channel_id=${rooms.ludo}`, main: true },
  { name: 'room-draw', at: `channel_live?channel_id=${rooms.draw}` },
  { name: 'room-wheel', at: `channel_live?channel_id=${rooms.wheel}` },
  { name: 'room-companions', at: `channel_live?channel_id=${rooms.order}` },
  { name: 'room-birthday', at: `channel_live?channel_id=${rooms.birthday}` },
  { name: 'room-own', at: `channel_live?channel_id=${rooms.own}`, main: true },
  { name: 'room-gifts', at: `channel_live?channel_id=${rooms.karaoke}`, act: press(/^Gift$/), main: true },
  { name: 'room-gift-records', at: 'channel_live/channel_gift_record' },
  { name: 'room-user-card', at: `channel_live?channel_id=${rooms.karaoke}`, act: touch('[data-seat="1"]'), main: true },
  { name: 'room-free-seat', at: `channel_live?channel_id=${rooms.own}`, act: touch('[data-seat="8"]') },
  { name: 'room-more', at: `channel_live?channel_id=${rooms.karaoke}`, act: press('More') },
  { name: 'room-more-own', at: `channel_live?channel_id=${rooms.own}`, act: press('More') },
  { name: 'room-newcomers', at: `channel_live?channel_id=${rooms.own}`, act: press('More', 'Greet new users') },
  { name: 'room-next-round', at: `channel_live?channel_id=${rooms.own}`, act: press('More', /team up/) },
  { name: 'room-lucky-bag', at: `channel_live?channel_id=${rooms.own}`, act: press('More', 'Lucky bag') },
  { name: 'lucky-bag', at: `red_packet_open?redPacketId=${bag}&roomId=${rooms.talk}` },
  { name: 'lucky-bag-details', at: `red_packet_receive_detail?redPacketId=${bag}` },
  { name: 'lucky-bag-records', at: 'red_packet_record' },
  { name: 'room-settings', at: `channel_live?channel_id=${rooms.own}`, act: press(/Room ID/) },
  { name: 'room-backgrounds', at: `channel_live?channel_id=${rooms.talk}`, act: (page) => page.goto('/#/mySettingBackground') },
  { name: 'room-people', at: `channel_live?channel_id=${rooms.karaoke}`, act: press(/^\d+$/) },
  { name: 'room-writing', at: `channel_live?channel_id=${rooms.karaoke}`, act: press(/^Hi/) },
  { name: 'room-emojis', at: `channel_live?channel_id=${rooms.own}`, act: press('Emoji') },
  { name: 'room-private-chats', at: `channel_live?channel_id=${rooms.karaoke}`, act: press('Message') },
  { name: 'room-share', at: `channel_live?channel_id=${rooms.karaoke}`, act: press('Share') },
  { name: 'room-invite-several', at: `channel_live?channel_id=${rooms.own}`, act: press('Share', /several/) },
  { name: 'room-exit', at: `channel_live?channel_id=${rooms.own}`, act: press('Exit') },

  { name: 'conversation', at: `chat?uid=${friend}`, main: true },
  { name: 'conversation-stickers', at: `chat?uid=${friend}`, act: press('Emoji') },
  { name: 'conversation-gifts', at: `chat?uid=${friend}`, act: press('Gift') },
  { name: 'group-conversation', at: `chat?session=${group}_3`, main: true },
  { name: 'group', at: `group_info_page?groupId=${group}` },
  { name: 'group-members', at: `group_member_page?groupId=${group}` },
  { name: 'create-group', at: 'create_group' },
  { name: 'contacts', at: 'contacts' },
  { name: 'new-followers', at: 'ugcFollow' },
  { name: 'confidants', at: 'closeFriend' },
  { name: 'chat-search', at: 'searchChat' },
  { name: 'greetings', at: 'multi_conversation' },

  { name: 'post', at: `ugcPost?postId=${post}` },
  { name: 'write-post', at: 'ugcPostCreater' },
  { name: 'interactions', at: 'ugcInteract' },
  { name: 'post-record', at: 'ugcKeywordPost' },
  { name: 'topic', at: `ugcTopicPost?topicId=${topic}&topicName=${topicName}` },
  { name: 'search', at: 'search' },
  { name: 'search-found', at: 'search?keyword=a' },
  { name: 'add-friend', at: 'invite_friend' },

  { name: 'profile', at: `myHome?uid=${friend}`, main: true },
  { name: 'profile-own', at: `myHome?uid=${me}` },
  { name: 'edit-profile', at: 'my' },
  { name: 'album', at: 'myPhoto' },
  { name: 'gift-wall', at: `gift_wall?uid=${friend}` },
  { name: 'medals', at: `personal_medal?uid=${friend}` },
  { name: 'vip', at: `vip_home?uid=${me}` },
  { name: 'visitor-settings', at: `visitUserSetting?uid=${friend}` },
  { name: 'report', at: `myReport?targetId=${friend}&reportType=user` },
  { name: 'wallet', at: '', act: async (page) => [await homeTab(5)(page), await press('Wallet')(page)] },
  { name: 'settings', at: 'mySetting', main: true },
  { name: 'language', at: 'mySettingLanguage' },
  { name: 'notification-settings', at: 'mySettingNotification' },
  { name: 'privacy', at: 'myPrivacy' },
  { name: 'blacklist', at: 'mySettingBlackList' },
  { name: 'about', at: 'mySettingAbout' },
  { name: 'help', at: 'mySettingHelpAndFeedback' },
  { name: 'feedback', at: 'mySettingFeedback' },
  { name: 'delete-account', at: 'mySettingCancellation' },

  { name: 'championship', at: 'championship' },
  { name: 'championship-ranking', at: 'championship', act: press('Ranking') },
  { name: 'championship-applications', at: 'competition/apply_record' },
  { name: 'championship-record', at: 'competition/record' },
  { name: 'championship-rewards', at: 'competition/reward' },
  { name: 'teams', at: 'teamWall', main: true },
  { name: 'team-card', at: 'editPlaymatePost?collectionId=mobile_legends' },
  { name: 'companions', at: 'ladderPlayers', main: true },
  { name: 'companion-skill', at: `ladderPlayers/skillDetail?uid=${companion}&collectionId=mobile_legends` },
  { name: 'order', at: `orderConfirm?uid=${companion}&id=mobile_legends` },
  { name: 'orders', at: 'orderList' },
  { name: 'quick-order', at: 'flashOrderMatch' },
  { name: 'quick-orders', at: 'ladderPlayers/quickOrderList' },
  { name: 'companion-coupons', at: 'coupon' },
  { name: 'companion-centre', at: 'ladderPlayers/center' },
  { name: 'companion-services', at: 'ladderPlayers/center/add' },
  { name: 'companion-new-service', at: 'ladderPlayers/skillDetail/editAdd?tagCollection=free_fire' },
  { name: 'companion-application', at: 'ladderPlayers/center/photo' },
];
