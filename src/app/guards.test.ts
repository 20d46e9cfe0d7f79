/*
 * Runs links through the real guards and checks which pages are left open, in what order and with
 * what parameters. Before a test, the stack is emptied, a session started and home opened, so the
 * expected lists start from "main" unless the person signs out. Links are followed one at a time,
 * with a pause in which the guards can redirect, drop or replace a page. The current room, the
 * selected tabs and the event subscriptions are shared by the whole module and are not reset in
 * between, so a test that sets a room has to clear it again.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { subscribeEvent } from '#core/events';
import { encodeRouteParam, openPage, openPages, pushRouteLink } from '#core/pages';
import {
  championshipAsked,
  currentHomeTab,
  discoverSubTab,
  homePanelAsked,
  homePartAsked,
  playWallGame,
  quickMatchAsked,
} from '#core/pages/home';
import { setPageDefinitions } from '#core/pages/navigation';
import { setEntries } from '#core/pages/stack';
import { setServer } from '#core/rpc/endpoints';
import { appScope, endSession, startSession } from '#core/session';
import { currentRoom } from '#features/room/currentRoom';
import type { Room } from '#features/room/room';
import { readWebLook } from '#features/web/webLook';
import { extractLaunchUrl, guards } from './guards';
import { mergeLayers } from './layers';

/**
 * A timer fires only after the promise callbacks already queued, so the steps of an async guard
 * get their turn before a test looks at the stack.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));
const names = () => openPages.value.map((entry) => entry.name).join(' ');
async function open(...links: string[]) {
  for (const link of links) {
    void pushRouteLink(link);
    await settled();
  }
}

beforeEach(async () => {
  // The guards are the real ones, but the looks are stubs: even a dialog counts as a page here and
  // draws nothing.
  setPageDefinitions((name) => ({ guard: guards[name], look: () => ({ kind: 'page', draw: () => null }) }));
  setEntries([]);
  // The session has to come before home is opened: without one, the guard of "main" leads to
  // "login".
  startSession(5n);
  await open('main');
});

test('home is the welcome page for whoever is not signed in', async () => {
  endSession();
  await open('main?tab=me');
  expect([names(), currentHomeTab.value]).toEqual(['login', 'entertainment']);
});

// A conversation is opened first, so that there is something to close: with "main" already in the
// stack, its guard pops back to it instead of opening a second one.
test.each([
  ['main?tab=home&sub_tab=party', 'party'],
  ['main?tab=home&sub_tab=party&tertiary_tab=103', 'entertainment'],
  ['main?tab=nowhere', 'entertainment'],
  ['home/home_discover_clear', 'discover'],
  ['home/home_entertainment_clear', 'entertainment'],
])('"%s" closes what lies over home and selects its tab', async (link, tab) => {
  await open('chat?uid=7', link);
  expect([names(), currentHomeTab.value]).toEqual(['main', tab]);
});

test('banners lead to web pages of the service', async () => {
  await open('/omcCommonality/wapp/playmate-weekly/?fullScreen=2');
  expect([names(), openPages.value.at(-1)?.parameters.url]).toEqual(['main webview', '/omcCommonality/wapp/playmate-weekly/?fullScreen=2']);
});

test('the copied address of a page opens that page, and a website stays one', async () => {
  setServer('https://vemo.example');
  void openPage('webview', { url: 'https://vemo.example/#/group_info_page?groupId=7&invitation=8' });
  await settled();
  expect([names(), openPages.value.at(-1)?.parameters]).toEqual(['main group_info_page', { groupId: 7n, invitation: 8n }]);
  // The part after "#" leads to the same page as before; only the host differs, and that alone
  // keeps it a web page.
  void openPage('webview', { url: 'https://elsewhere.example/#/group_info_page?groupId=7' });
  await settled();
  expect(names()).toBe('main group_info_page webview');
});

test('who was refused in a room enters it anew with a new invitation', async () => {
  await open('channel_live?channel_id=7', 'channel_live?channel_id=7');
  const [, refused] = openPages.value;
  expect(names()).toBe('main channel_live');
  await open('channel_live?channel_id=7&short_lived_token=key');
  expect(names()).toBe('main channel_live');
  // The names are the same before and after, so only the identity of the entry shows that the old
  // page was closed and a new one opened.
  expect(openPages.value[1]).not.toBe(refused);
});

test('a link with the number of another room leads there, one with the number of the present room back to it', async () => {
  currentRoom.value = { id: 7n, info: { displayId: 600n }, game: { isPlaying: () => false } } as unknown as Room;
  // The page knows only channel_id 7, so 600 is matched through the current room, which has id 7
  // and displayId 600. The profile above it is popped. Its uid has six digits because the guard
  // drops 10000 to 99999.
  await open('channel_live?channel_id=7', 'myHome?uid=123456', 'channel_live?display_id=600');
  expect([names(), openPages.value.at(-1)?.parameters]).toEqual(['main channel_live', { channel_id: 7n }]);
  await open('channel_live?display_id=607');
  expect([names(), openPages.value.at(-1)?.parameters]).toEqual(['main channel_live', { display_id: 607n, from_room: 7n }]);
  // The room outlives the test, and a later link to a room would be judged against it.
  currentRoom.value = undefined;
});

test('a link to a gift leads back into the room first, whether its page is still open or not', async () => {
  const present = '{"id":"12"}';
  const link = `channel/present?present=${encodeRouteParam(present)}`;
  currentRoom.value = { id: 7n, info: {} } as Room;
  await open(link);
  expect([names(), openPages.value.at(-1)?.parameters]).toEqual(['main channel_live', { channel_id: 7n, present }]);
  // Now the room's page lies under a profile: the gift's guard asks for the room, which pops back
  // to its page and then opens the gift again, this time with the room on top.
  await open('myHome?uid=123456', link);
  expect([names(), openPages.value.at(-1)?.parameters]).toEqual(['main channel_live channel/present', { present }]);
  currentRoom.value = undefined;
});

test('a link to home chooses the tabs inside a tab', async () => {
  await open('main?tab=discover&sub_tab=unknown&tertiary_tab=free_fire');
  expect([discoverSubTab.value, playWallGame.value]).toEqual(['playWall', 'free_fire']);
  // Home itself may come later, and the same link may be followed twice.
  await open('main?tab=entertainment&sub_tab=game&tertiary_tab=103&position=top');
  const asked = vi.fn();
  // Subscribing after the first link is deliberate: the "game" request must still arrive, ahead of
  // the two equal "match" requests, which are not merged into one.
  subscribeEvent(homePartAsked, asked, appScope);
  await open('main?tab=entertainment&sub_tab=match');
  await open('main?tab=entertainment&sub_tab=match');
  const match = { part: 'match', kind: 0, isTop: false };
  expect(asked.mock.calls.flat()).toEqual([{ part: 'game', kind: 103, isTop: true }, match, match]);
});

test('a link to home starts a match, and a broken one is ignored', async () => {
  // With setTimeout faked, settled() would never resolve, so this test calls openPage directly and
  // moves the clock itself. Real timers return before the expectation, so a failure there leaves
  // no fake ones behind.
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const asked = vi.fn();
  subscribeEvent(quickMatchAsked, asked, appScope);
  // One spy hears both events, so the single call expected below also means that no panel had been
  // asked for by then.
  subscribeEvent(homePanelAsked, asked, appScope);
  void openPage('main', { quickmatchv2: '{"matchType":1,"tabId":6,"secondaryTabIds":[2]}' });
  void openPage('main', { quickmatchv2: '{"matchType":9,"tabId":6,"secondaryTabIds":[]}' });
  void openPage('main', { quickmatchv2: 'null', from_notice_bar: 'SHOW_TAB_MESSAGE' });
  vi.advanceTimersByTime(2000);
  vi.useRealTimers();
  expect(asked.mock.calls).toEqual([[{ matchType: 1, tabId: 6, secondaryTabIds: [2] }]]);
});

// In the first row uid 7 gets the default type 1, which makes the session "7_1", the one already
// on top, so the second link is dropped. "nobody" doesn't have the form of a session and leads
// home. A conversation deeper in the stack doesn't count: with a profile over it, the same chat
// opens again.
test.each([
  [['chat?uid=7', 'chat?session=7_1'], 'main chat'],
  [['chat?session=nobody'], 'main'],
  [['chat?uid=7', 'chat?uid=8'], 'main chat chat'],
  [['chat?uid=7', 'myHome?uid=7', 'chat?uid=7'], 'main chat myHome chat'],
  [['notificationBox', 'notificationBox'], 'main notificationBox'],
  [['gameORCGuide', 'gameORCGuide'], 'main gameORCGuide'],
  [['myHome?uid=12345', 'myHome?uid=123456'], 'main myHome'],
  [['ugcInteract?tab_index=1', 'ugcInteract?tab_index=2'], 'main ugcFollow ugcInteract'],
  [['webview?url=https://x.y/ac-mlbb-rank', 'teammate_dialog'], 'main webview'],
  [['enter_party_dialog', 'enter_party_dialog'], 'main enter_party_dialog'],
  [['championship_dialog', 'ugcCollection?tab_index=1', 'myPrivacySetting'], 'main championship ugcKeywordPost myPrivacy'],
  [['ugcKeywordPost?topicId=3', `ugcKeywordPost?keyword=${encodeRouteParam('tea')}`], 'main ugcTopicPost searchDetail'],
  [['web_launch?url=javascript:alert(1)'], 'main'],
])('after the links %j "%s" is open', async (links, left) => {
  await open(...links);
  expect(names()).toBe(left);
});

test('a conversation takes the place of the one on top', async () => {
  await open('chat?uid=7', `conversation?uid=8&name=${encodeRouteParam('Mia')}`);
  expect([names(), openPages.value.at(-1)?.parameters]).toEqual(['main chat', { uid: 8n, name: 'Mia', type: 1 }]);
});

// The guard of "main" passes the link on to "championship", whose own guard posts the parameters
// and drops the request because that page is on top. The other parameters of the link come along,
// hence the partial match.
test('the championship page on top hears what a link asks of it', async () => {
  const asked = vi.fn();
  subscribeEvent(championshipAsked, asked, appScope);
  await open('championship', 'main?tab=championship&join_team=9');
  expect(names()).toBe('main championship');
  expect(asked).toHaveBeenCalledWith(expect.objectContaining({ join_team: '9' }));
});

// The text between the first and second "&url=" wins, and "?url=" counts only when there is no
// "&url=". The address may therefore hold a "?" of its own.
test('finds the address that a link hands to the browser', () => {
  expect(extractLaunchUrl('web_launch?a=1&url=https://a.b/?c=d&url=no')).toBe('https://a.b/?c=d');
  expect(extractLaunchUrl('web_launch?url=https://a.b')).toBe('https://a.b');
  expect(extractLaunchUrl('web_launch')).toBe('');
});

// An empty showDialog turns a half sheet back into a page, yet leaves a centred one as it is.
// Without screenHeight the heights are 580 and 386.
test.each([
  ['https://a.b', { as: 'page' }],
  ['https://a.b?showDialog=false', { as: 'half', height: 580 }],
  ['https://a.b?showDialog=&display_type=half', { as: 'page' }],
  ['https://a.b?display_type=half&screenHeight=300', { as: 'half', height: 300 }],
  ['https://a.b?display_type=center&showDialog=', { as: 'centre', height: 386 }],
  ['/wallet/?display_type=half&screenHeight=300', { as: 'half', height: 300 }],
  ['no address', { as: 'page' }],
])('the web address %s tells how its page comes', (url, look) => {
  expect(readWebLook({ url })).toEqual(look);
});

// The replaced profile stays in front of the search page that took its place. RootView compares
// these positions: a gone layer below the top one is "replaced", one above it is "leaving".
test('a closed page keeps its place until it is out of sight', async () => {
  await open('chat?uid=7', 'myHome?uid=7');
  const [main, chat, profile] = openPages.value;
  const before = mergeLayers([], openPages.value);
  await open('search?__omrouter_replace=true');
  const layers = mergeLayers(before, openPages.value);
  expect(layers.map(({ entry, gone }) => [entry, gone])).toEqual([
    [main, false],
    [chat, false],
    [profile, true],
    [openPages.value[2], false],
  ]);
});
