/*
 * Plays a person's way through the app against a pretended tab, and compares the pages on the
 * stack with the addresses in that tab. connectHistory joins the two: it answers a change of the
 * stack in a microtask, and a step of the tab once a timer has run, so the tests let things settle
 * between steps. The stack is shared, so the scope of one test ends before the next begins.
 */
import { beforeEach, expect, test } from 'vitest';
import { goBack, openPage, pushRouteLink, setPageDefinitions } from '#core/pages/navigation';
import { closeTopPage, openOverlay, openPages, popUntilRoute, setEntries } from '#core/pages/stack';
import { createScope, type Scope } from '#core/scope';
import type { BrowserHistory } from '#platform/browserHistory';
import { addressesAtStart, connectHistory, openWhenReady } from './history';

const draw = () => null;
/** Lets follow-ups happen, and theirs. Counted, since a busy machine may miss any length of time. */
async function settled() {
  // One step may need several turns: go() arrives in a timer, the stack changes then, and follow()
  // may call go() once more.
  for (let turn = 0; turn < 20; turn++) await new Promise((resolve) => setTimeout(resolve));
}
const names = () => openPages.value.map((entry) => entry.name);
let scope: Scope | undefined;

/** A tab's history as browsers keep it: going back or forth takes a while, and is told afterwards. */
function createTab(entries: { state: unknown; address: string }[]) {
  let shown = entries.length - 1;
  let tell = () => {};
  const tab: BrowserHistory & { entries: typeof entries; addresses(): string[]; type(address: string): void } = {
    entries,
    get state() {
      return entries[shown]?.state;
    },
    get address() {
      return entries[shown]?.address ?? '';
    },
    push(state, address) {
      // A new entry drops those that lay ahead: with three entries and the first one shown, a push
      // leaves two.
      entries.splice(++shown, Number.POSITIVE_INFINITY, { state, address });
    },
    replace(state, address) {
      entries[shown] = { state, address };
    },
    go(distance) {
      if (!entries[shown + distance]) throw new Error('the app left its own site');
      // Until the timer runs, state and address still tell of the old entry. connectHistory must
      // not write meanwhile, or it would change the wrong one.
      setTimeout(() => {
        shown += distance;
        tell();
      });
    },
    onTravel(listener) {
      tell = listener;
    },
    addresses: () => entries.slice(0, shown + 1).map((entry) => entry.address),
    type(address) {
      // No state is kept with it, and that is how connectHistory tells a typed address from an
      // entry of its own.
      tab.push(null, address);
      tell();
    },
  };
  return tab;
}

async function start(entries = [{ state: null as unknown, address: '' }], ...links: string[]) {
  const tab = createTab(entries);
  scope = createScope('test');
  connectHistory(tab, scope);
  // Home comes first and takes over the entry that the tab already has, with an empty address; the
  // links after it add theirs.
  for (const link of ['main', ...links]) {
    void pushRouteLink(link);
    await settled();
  }
  return tab;
}

beforeEach(() => {
  scope?.end();
  setEntries([]);
  setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw }) }));
});

test('the back button closes the sheet, then the pages, one by one', async () => {
  const tab = await start(undefined, 'chat?uid=5', 'myHome?uid=5');
  void openOverlay('list', { kind: 'sheet', draw });
  await settled();
  // A sheet has no address of its own, so its entry repeats that of the page below it.
  expect(tab.addresses()).toEqual(['', 'chat?uid=5', 'myHome?uid=5', 'myHome?uid=5']);

  for (const left of [['main', 'chat', 'myHome'], ['main', 'chat'], ['main']]) {
    tab.go(-1);
    await settled();
    expect(names()).toEqual(left);
  }
});

test('pages that the app closes or replaces leave no entry behind', async () => {
  const tab = await start(undefined, 'chat?uid=5', 'mySetting', 'mySettingAbout');
  // Two pages of four are left, so two entries are surplus. If the search page is open by the time
  // the history follows, the tab goes back one and replaces that entry; if not, it goes back two
  // and pushes. Both end with three addresses.
  popUntilRoute('chat');
  void openPage('search');
  await settled();
  expect(tab.addresses()).toEqual(['', 'chat?uid=5', 'search']);
  void openPage('contacts', {}, { replace: true });
  await settled();
  closeTopPage();
  await settled();
  expect(tab.addresses()).toEqual(['', 'chat?uid=5']);
});

test('a page that refuses to be left gets its entry back', async () => {
  const tab = await start(undefined, 'ugcPostCreater');
  const editor = openPages.value[1]!;
  editor.mayLeave = async () => (await openOverlay<boolean>('discard?', { kind: 'dialog', draw })) === true;
  tab.go(-1);
  await settled();
  expect(names()).toEqual(['main', 'ugcPostCreater', 'discard?']);
  // The tab was back at its first entry already, so the page and its dialog are both pushed again:
  // one and two make three.
  expect(tab.addresses()).toHaveLength(3);
  closeTopPage(false);
  await settled();
  expect(tab.addresses()).toHaveLength(2);

  void goBack();
  await settled();
  closeTopPage(true);
  await settled();
  expect([names(), tab.addresses()]).toEqual([['main'], ['']]);
});

test('the way forth opens a page again, and skips what cannot be opened again', async () => {
  const tab = await start(undefined, 'chat?uid=5');
  void openOverlay('list', { kind: 'sheet', draw });
  await settled();
  tab.go(-2);
  await settled();
  expect(names()).toEqual(['main']);
  tab.go(1);
  await settled();
  expect(openPages.value[1]).toMatchObject({ name: 'chat', parameters: { uid: 5n } });
  // The sheet's entry kept no address. Nothing opens, three entries stand against two pages, and
  // the tab is sent back by one.
  tab.go(1);
  await settled();
  expect([names(), tab.addresses()]).toEqual([
    ['main', 'chat'],
    ['', 'chat?uid=5'],
  ]);
});

test('after a reload all pages are there again, each with its entry', async () => {
  const old = await start(undefined, 'chat?uid=5', 'login/phone/password?token=hush', 'myHome?uid=5');
  expect(JSON.stringify(old.entries)).not.toContain('hush');
  scope?.end();
  setEntries([]);

  const tab = createTab(old.entries);
  // Has to be read before home opens: the tab then goes back from the fourth entry to the first
  // and writes home's state over it, which lists no other page.
  const addresses = addressesAtStart(tab);
  expect(addresses).toEqual(['chat?uid=5', 'myHome?uid=5']);
  scope = createScope('reloaded');
  connectHistory(tab, scope);
  void openPage('main');
  await settled();
  openWhenReady(addresses, scope);
  await settled();
  expect(tab.addresses()).toEqual(['', 'chat?uid=5', 'myHome?uid=5']);
  tab.go(-1);
  await settled();
  expect(names()).toEqual(['main', 'chat']);
});

test.each([
  ['main?tab=message', ['main?tab=message']],
  ['main', []],
  ['', []],
])('the address "%s" asks for %j at the start', (address, asked) => {
  expect(addressesAtStart(createTab([{ state: null, address }]))).toEqual(asked);
});

test('an address that is typed opens over what is open', async () => {
  const tab = await start();
  tab.type('myHome?uid=7');
  await settled();
  expect([names(), tab.addresses()]).toEqual([
    ['main', 'myHome'],
    ['', 'myHome?uid=7'],
  ]);
  // An empty address means home: what lies above it closes, and the tab goes back by two, past the
  // typed entry and that of myHome.
  tab.type('');
  await settled();
  expect([names(), tab.addresses()]).toEqual([['main'], ['']]);
});

test('a link that is opened while somebody signs up waits until they are in', async () => {
  const tab = createTab([{ state: null, address: '' }]);
  scope = createScope('test');
  connectHistory(tab, scope);
  void openPage('login');
  await settled();
  tab.type('channel_live?channel_id=5');
  await settled();
  expect(names()).toEqual(['login']);
  void openPage('main', {}, { clearStack: true });
  await settled();
  expect(names()).toEqual(['main', 'channel_live']);
});

test('a step of signing up that a reload brought back is not taken when the person signs out', async () => {
  scope = createScope('test');
  // Arriving home opens the chat and forgets the step of signing in, so nothing is left to open at
  // the login page later.
  openWhenReady(['login/registerRecommendUser', 'chat?uid=5'], scope);
  void openPage('main');
  await settled();
  expect(names()).toEqual(['main', 'chat']);
  void openPage('login', {}, { clearStack: true });
  await settled();
  expect(names()).toEqual(['login']);
});

test('who was invited somewhere gets there after signing up, also when the app had to start anew meanwhile', async () => {
  scope = createScope('test');
  openWhenReady(['channel_live?channel_id=5'], scope);
  void openPage('login');
  await settled();
  expect(names()).toEqual(['login']);
  scope.end();
  setEntries([]);

  scope = createScope('reloaded');
  // The first address comes from tabTexts, which outlast the scope. At the login page just the
  // step of signing in is ready; the other waits for home.
  openWhenReady(['login/phone/code'], scope);
  void openPage('login');
  await settled();
  expect(names()).toEqual(['login', 'login/phone/code']);
  void openPage('main', {}, { clearStack: true });
  await settled();
  expect(names()).toEqual(['main', 'channel_live']);
});
