/*
 * Drives the page stack through links, `openPage`, `goBack` and the entries themselves, and reads
 * what happened from `openPages`. A request passes its guard first, then becomes an entry with its
 * own scope; closing the entry ends that scope and completes the opener's promise. The stack is
 * one module-wide signal, so the setup empties it before each test. Opening goes on after an
 * `await`, which is why the helpers let a timer run before the stack is read.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { buildAddress, parseAddress, parseLink } from './links';
import { goBack, openPage, type PageDefinition, pushRouteLink, setPageDefinitions } from './navigation';
import { encodeRouteParam } from './parameters';
import { closeTopPage, currentPageName, openOverlay, openPages, popUntilRoute, type StackEntry, setEntries } from './stack';

const page = { kind: 'page', draw: () => null } as const;
const guards: Record<string, PageDefinition['guard']> = {};

beforeEach(() => {
  setEntries([]);
  for (const name of Object.keys(guards)) delete guards[name];
  setPageDefinitions((name) => ({ guard: guards[name], look: () => page }));
});

const names = () => openPages.value.map((entry) => entry.name);
const settled = () => new Promise((resolve) => setTimeout(resolve));
async function open(...links: string[]) {
  for (const link of links) {
    // For a page that stays open the promise doesn't complete, so awaiting it here would hang the
    // test.
    void pushRouteLink(link);
    await settled();
  }
  return openPages.value.at(-1) as StackEntry;
}

// A name ends at the first "=", but where no text follows it, as in "scene=", the sign stays in
// the name. 12x isn't a whole number and 99999999999999999999 doesn't fit into 64 signed bits, so
// both give undefined.
test.each([
  ['ombrel://channel_live?channel_id=12&ext_data=a=b', 'ombrel', 'channel_live', { channel_id: 12n, ext_data: 'a=b' }],
  ['ombrel:///myHome?uid=7', 'ombrel', 'myHome', { uid: 7n }],
  ['search?keyword=ab://c', '', 'search', { keyword: 'ab://c' }],
  ['chat?name=SmlhIOWutg==&=x& uid=7 &scene=', '', 'chat', { name: 'Jia 家', uid: 7n, 'scene=': '' }],
  ['webview?url=https://a.b/?x', '', 'webview', { url: 'https://a.b/?x' }],
  ['chat?uid=12x&type=1&type=2', '', 'chat', { uid: undefined, type: 2 }],
  ['chat?uid=99999999999999999999', '', 'chat', { uid: undefined }],
  ['unknown?toString=1', '', 'unknown', { toString: '1' }],
])('reads the link %s', (link, scheme, name, parameters) => {
  expect(parseLink(link)).toEqual({ scheme, name, parameters });
});

test('an address opens the same page again, and never holds a secret or an object', () => {
  // This uid lies above 2^53, so a detour through `Number` would round it.
  const parameters = { name: 'Jia & 家?', uid: 12345678901234567n, scene: 'a&b=c%20#' };
  expect(parseAddress(buildAddress('chat', parameters) ?? '')).toMatchObject({ name: 'chat', parameters });
  expect(buildAddress('login/phone/password', { type: 1, token: 'hush' })).toBeUndefined();
  expect(buildAddress('video_1v1_finish_page', { data: {} })).toBeUndefined();
});

test('a page ends once, hands its result to its opener and closes what lies over it', async () => {
  await open('main');
  const opened = openPage('my');
  await settled();
  const avatar = openPages.value[1] as StackEntry;
  const ended = vi.fn();
  avatar.scope.own(ended);
  const sheet = openOverlay('list', { kind: 'sheet', draw: () => null });
  expect(currentPageName.value).toBe('my');

  avatar.close('chosen');
  // By now the entry has left the stack, so its place is -1 and the call returns before it touches
  // the result.
  avatar.close('too late');

  expect(await opened).toBe('chosen');
  expect(await sheet).toBeUndefined();
  expect(ended).toHaveBeenCalledOnce();
  closeTopPage();
  expect(names()).toEqual(['main']);
});

test('what goes by itself waits until nothing lies over it', async () => {
  const invitation = await open('main', 'search');
  const chat = await open('chat?uid=7');
  invitation.closeWhenOnTop('nobody answered');
  await settled();
  expect(names()).toEqual(['main', 'search', 'chat']);
  // This puts the invitation on top. Its effect then closes it in a microtask, so the test waits
  // for `closed` before it looks at the stack.
  chat.close();
  expect(await invitation.closed).toBe('nobody answered');
  expect(names()).toEqual(['main']);
});

test('a double tap opens a page once, and what was chosen on it opens another one', async () => {
  // The second uid 5 matches the top entry within 700 ms and is ignored; uid 6 differs, so it
  // opens at once.
  await open('main', 'chat?uid=5', 'chat?uid=5', 'chat?uid=6');
  expect(openPages.value.map(({ parameters }) => parameters.uid)).toEqual([undefined, 5n, 6n]);
});

test('closes pages until the named one, and nothing when it is not open', async () => {
  await open('main', 'chat', 'myHome', 'mySetting');
  popUntilRoute('search');
  expect(openPages.value).toHaveLength(4);
  popUntilRoute('chat');
  expect(names()).toEqual(['main', 'chat']);
});

test('a link can replace the top page, clear the stack and lay pages beneath', async () => {
  await open('main', 'chat', 'search?__omrouter_replace=true');
  expect(names()).toEqual(['main', 'search']);
  // The value 1 doesn't turn the option on, so a second search is laid on top. Its keyword differs
  // from the page beneath, which keeps it from passing for a double tap.
  await open('search?keyword=tea&__omrouter_replace=1');
  expect(names()).toEqual(['main', 'search', 'search']);
  // The pages laid beneath become entries directly, without their guards being asked.
  await open('mySetting?__omrouter_clear_stack=true&__omrouter_skip=[main, chat?uid=5]');
  expect(names()).toEqual(['main', 'chat', 'mySetting']);
  expect(openPages.value[1]?.parameters).toEqual({ uid: 5n });
});

test('a guard can drop a request, take it over or change it, and a failing one opens nothing', async () => {
  guards.myVisitors = () => 'drop';
  guards.questionnaire = () => () => 'answered';
  guards.conversation = (request) => {
    request.name = 'chat';
    return undefined;
  };
  guards.championship = async () => {
    throw new Error('broken');
  };
  await open('main', 'myVisitors', 'conversation?uid=5');
  expect(names()).toEqual(['main', 'chat']);
  expect(await pushRouteLink('questionnaire')).toBe('answered');
  // Awaited directly, as `open` discards the promise and would leave the rejection unhandled.
  await expect(pushRouteLink('championship')).rejects.toThrow('broken');
  expect(names()).toEqual(['main', 'chat']);
});

test('"back" asks a page with unsaved input first', async () => {
  const editor = await open('main', 'ugcPostCreater');
  editor.mayLeave = async () => false;
  await goBack();
  expect(names()).toEqual(['main', 'ugcPostCreater']);
  editor.mayLeave = () => true;
  await goBack();
  expect(names()).toEqual(['main']);
});

test('the last page leads home, and links carry any text', async () => {
  await open('chat?uid=5&__omrouter_clear_stack=true');
  // With one page open the position is -1, so `main` opens over the chat, which stays beneath.
  await goBack();
  expect(names()).toContain('main');
  expect(encodeRouteParam('家?>')).toMatch(/^[\w-]+=*$/);
});
