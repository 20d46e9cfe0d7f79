/*
 * Checks how web pages open, what they may ask of the app and how their addresses are rewritten.
 * Most tests call runAction with a fresh page() and look at its answer or at the signals of its
 * chrome. Others open pages for real and watch the shared openPages stack, which grows from test
 * to test. The server address and the page definitions must be set before any of them runs.
 */
import { signal } from '@preact/signals';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { encodeRouteParam, openPages } from '#core/pages';
import { setPageDefinitions } from '#core/pages/navigation';
import { setServer } from '#core/rpc/endpoints';
import { startSession } from '#core/session';
import { currentRoom } from '#features/room/currentRoom';
import { until } from '#testing';
import type { AskingPage } from './action';
import { runAction } from './actions';
import { withAppParameters, withoutAppParameters } from './appParameters';
import { createChrome } from './chrome';
import { openLink, openWebPage } from './openWebPage';
import { createPageTiming } from './pageTiming';
import { pressRightButton } from './rightButton';
import { isBelow } from './trustedPages';
import { readTabs, tabAddress } from './webTabs';

const home = 'https://vemo.test';
beforeAll(() => {
  setServer(home);
  // Any page name is accepted and draws nothing, so a test can follow openPages without the real
  // screens.
  setPageDefinitions(() => ({ guard: undefined, look: () => ({ kind: 'page', draw: () => null }) }));
});
/**
 * The address of the page on top, which is the one opened last.
 */
const openedUrl = () => openPages.peek().at(-1)?.parameters.url;

/**
 * Starts in mode 'full' because of fullScreen=1. The clock stands still at 1000, which makes the
 * timing key "7_1000" and lets times be compared exactly.
 */
const page = (): AskingPage => ({
  address: home,
  chrome: createChrome(`${home}/?fullScreen=1`),
  timing: createPageTiming(7n, () => 1000),
  pictures: new Map(),
  close: vi.fn(),
  answer: vi.fn(),
  lastLink: '',
});
afterEach(() => vi.restoreAllMocks());

test.each([
  ['/pages/wallet/', true],
  [`${home}/pages/a?x=1`, true],
  [`${home}/files/image/a.html`, false],
  [`${home}/pages/../files/a.html`, false],
  ['https://vemo.test.evil.test/pages/', false],
  ['http://vemo.test/pages/', false],
  ['https://other.test/app/x', true],
  ['javascript:alert(1)', false],
])('the bridge to %s: %s', (address, isAllowed) => {
  // The first start is resolved against the home address, the second brings its own origin.
  // "/pages/../files/a.html" fails because parsing turns it into "/files/a.html", and the longer
  // host fails because origins are compared whole, not by their beginning.
  expect(isBelow(address, ['/pages/', 'https://other.test/app/'])).toBe(isAllowed);
});

test.each([
  ['view_type=gameBS', true],
  [`view_type=gameBS&ext_params=${encodeURIComponent(encodeURIComponent('{"type":"game"}'))}`, false],
  ['view_type=gameBS&ext_params=nonsense', false],
  ['view_type=gameLX', false],
])('%s: the app waits until the game says that it is ready: %s', (query, waits) => {
  // ext_params is encoded twice since the code decodes it twice, once through the query and once
  // by hand. Text that isn't JSON counts as not waiting, whereas a missing ext_params counts as
  // waiting.
  expect(createChrome(`${home}/?${query}`).isGameLoading.value).toBe(waits);
});

test('a page as a sheet keeps what its address says already', async () => {
  // display_type is always overwritten, so "x" becomes "half"; display_head is only filled in when
  // missing, so "false" stays.
  void openWebPage('/pages/?display_head=false&display_type=x', { halfScreen: true });
  // Setting an existing parameter keeps its place, hence display_head comes before display_type
  // here.
  await until(() => expect(openedUrl()).toContain('display_head=false&display_type=half&display_corner=false&home_icon_type=normal'));
});

test('links of pages lead to pages of the app and to the web, and nowhere else', async () => {
  await expect(openLink('javascript:alert(1)')).rejects.toThrow();
  await expect(openLink('file:///etc/passwd')).rejects.toThrow();
});

test('pages change their title bar, and get nothing for names that are no actions', async () => {
  const asking = page();
  expect(asking.chrome.mode.value).toBe('full');
  await runAction('setTitleBar', { title: 'Rules', backgroundColor: '0x80FF0000' }, asking);
  // 0x80FF0000 has an alpha of 0x80, which is dropped: a colour set later by the page is opaque.
  expect([asking.chrome.title.value, asking.chrome.barColour.value]).toEqual(['Rules', 'rgb(255 0 0)']);
  await runAction('setTitleBar', { gobackButtonWidth: 40 }, asking);
  // There are modes for 0, 1 and 2 alone; 3 leaves the mode as it was.
  await runAction('setFullScreen', { fullScreen: 3 }, asking);
  // Width alone is there because the top and height that weren't sent count as zero and are
  // filtered out.
  expect([asking.chrome.backFrame.value, asking.chrome.mode.value]).toEqual([{ width: 40 }, 'full']);
  await expect(runAction('setTitleBar', { title: 5 }, asking)).rejects.toThrow();
  // Every plain object inherits a "constructor", so looking the name up without care would find a
  // function to call.
  expect(await runAction('constructor', {}, asking)).toBeUndefined();
  expect(await runAction('closeToNewPage', { closeCurrentPage: 1, url: '' }, asking)).toBe('{"code":0}');
  expect(asking.close).toHaveBeenCalled();
});

test('a game gives the room around it a new ground', async () => {
  // The request below names no gameUrl, so "/wheel/" has to survive while the theme is replaced.
  const webGame = signal({ gameUrl: '/wheel/', gameTheme: undefined });
  // Holds just what the action reads: the kind, which must be 'webGame', and the signal that it
  // changes.
  currentRoom.value = { info: { kind: signal('webGame'), webGame } } as never;
  await runAction('webGameThemeChanged', { gameTheme: { backgroundColor: '#123456' } }, page());
  expect(webGame.value).toMatchObject({ gameUrl: '/wheel/', gameTheme: { backgroundColor: '#123456' } });
  // The current room is shared by the whole module, and would otherwise still be there for the
  // tests that follow.
  currentRoom.value = undefined;
});

test('pages tell how long they took, and hear what the app has measured', async () => {
  const asking = page();
  // 1500 less the opening time of 1000 gives the 500 expected below. 'soon' is no integer, so it
  // is logged and not stored, and clientFunName is skipped.
  await runAction('sendPagePerformanceTiming', { clientFunName: 'x', app_user_cancel_time: 1500, web_page_end_time: 'soon' }, asking);
  const answer = JSON.parse((await runAction('getClientPerformance', {}, asking))!);
  // initPageTs is the clock's own time while the others count from it; -1 stands for a moment that
  // never came.
  expect(answer).toEqual({
    h5PageUniqueKey: '7_1000',
    initPageTs: '1000',
    pageStartTs: '-1',
    pageCreatedTs: '-1',
    pageFinishTs: '-1',
    pageCancel: '500',
  });
});

test.each([
  ['a link', '"https://vemo.test/rules/"', 'webview'],
  ['a link in a record', '{"url":"https://vemo.test/prizes/"}', 'webview'],
  ['a share, packed twice', JSON.stringify('{"clientFunName":"share","link":"https://vemo.test/a"}'), 'share'],
])('the button at the end of a page’s bar does what the page wants: %s', async (_what, action, opened) => {
  // Earlier tests leave their pages open, so the count is compared with what was there before.
  const before = openPages.peek().length;
  // Not awaited: the promise lasts as long as the opened page. The icon isn't the share icon, so
  // the last case is recognised by clientFunName alone.
  void pressRightButton({ icon: '/icon.svg', action });
  await until(() => expect(openPages.peek().length).toBe(before + 1));
  expect(openPages.peek().at(-1)!.name).toContain(opened);
});

test('a button can ask for nothing else', async () => {
  // This one fails for its name, the next for its link, although sharing itself is allowed.
  await expect(pressRightButton({ icon: '/icon.svg', action: '{"clientFunName":"getBaseInfo"}' })).rejects.toThrow();
  await expect(pressRightButton({ icon: '/icon.svg', action: '{"clientFunName":"share","link":"javascript:alert(1)"}' })).rejects.toThrow();
});

test.each([
  ['data:image/png;base64,abcde', 1],
  ['no picture at all', 3],
])('a damaged picture is not saved, and the page hears so', async (base64, code) => {
  // Five characters can't be base64, so decoding throws and gives 1. Text without "base64,"
  // decodes to nothing and gives 3.
  expect(JSON.parse((await runAction('saveImgToGallery', { base64 }, page()))!)).toMatchObject({ code });
});

test('a half page opens with its tabs; those that lead nowhere are left out', async () => {
  const tabs = [
    { name: 'Today', url: '/tasks/' },
    { name: 'Teams', url: '/teams/?a=1' },
  ];
  void openWebPage('/tasks/', { halfScreen: true, tabs, selected: 1 });
  await until(() => expect(openedUrl()).toContain('selected=1'));
  const address = String(openedUrl());
  expect(readTabs(address)).toMatchObject({ tabs, selected: 1 });
  // The tab keeps its own a=1 and takes over display_type from the sheet that it stands in.
  expect(tabAddress(tabs[1]!, address, 'tab_select')).toMatch(
    /^https:\/\/vemo.test\/teams\/\?a=1&display_type=half&.*open_from=tab_select$/,
  );
  void openWebPage('/x/', { halfScreen: true, tabs: [{ name: 'Bad', url: 'javascript:alert(1)' }] });
  await until(() => expect(openedUrl()).toContain('/x/'));
  // The one tab leads to no web address, and a list left empty counts as no tabs at all.
  expect(readTabs(String(openedUrl()))).toBeUndefined();
});

test.each([
  ['display_type=half', 0],
  ['display_type=half&selected=1', 1],
  ['display_type=half&selected=9', 0],
  ['showDialog=1&selected=-1', 0],
])('a link may list tabs alone: with "%s" tab %i comes first', (query, selected) => {
  // A bare array, unlike the record with "tabs" that openWebPage writes; both forms must be
  // readable. A missing or out-of-range selected, such as 9 or -1, falls back to 0.
  const tabs = [{ url: '/a/' }, { url: '/b/' }];
  expect(readTabs(`https://vemo.test/?${query}&tabs=${encodeRouteParam(JSON.stringify(tabs))}`)).toMatchObject({ tabs, selected });
});

test('only pages that the service trusts learn who looks at them; what an address says itself, stays', () => {
  startSession(7n, 'token');
  // With false the uid is left out. The address's own lang=fr isn't replaced, "a%20b" keeps its
  // exact spelling, and the fragment stays at the end.
  const stranger = withAppParameters('https://other.test/a?sign=a%20b&lang=fr#top', false);
  expect(stranger).toMatch(
    /^https:\/\/other.test\/a\?sign=a%20b&lang=fr&hairHeight=0.0&version=[^&]+&package_id=ombrel-international&in_ombrel_app=1#top$/,
  );
  expect(withAppParameters(home, true)).toContain('?uid=7&');

  // Passed on, it tells nobody else either.
  const ranking = `${home}/leaderboard/?week=3`;
  // What the app added is taken off again, while week=3 and the later tab=2 remain.
  expect(withoutAppParameters(`${withAppParameters(ranking, true)}&tab=2`, ranking)).toBe(`${ranking}&tab=2`);
  // This link has another path than the page, so its uid is taken as its own and kept.
  expect(withoutAppParameters(`${home}/invited?uid=7`, ranking)).toBe(`${home}/invited?uid=7`);
});
