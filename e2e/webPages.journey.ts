/*
 * Opens the service's web pages one after the other in the app's web view, presses what matters on
 * each, and checks what comes of it. A table leads from a page's address to its visit, and is
 * first compared with the HTML files on disk, so a page without an entry fails the test. All
 * visits share one person, one browser page and one purse, prepared by `setScene` beforehand, so
 * what an earlier visit does is still there for a later one.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { RelationShipType } from '#proto/friendship/relations_pb';
import { GetOnlineCustomerServiceInfoReqInfo as Info, Profile } from '#proto/profile/profile_pb';
import { openSession } from '#server/account/sessions';
import { bind } from '#server/contacts/relations';
import { giftOf } from '#server/gifts/giftList';
import { keepRecord } from '#server/gifts/giving';
import { createRoom } from '#server/room/rooms';
import { callAs } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { expect, type Page, test, type Vemo } from './vemo';

type Frame = ReturnType<Page['frameLocator']>;

/**
 * A text matches as a part of the button's name, so several may fit: the first is taken.
 */
const press = (frame: Frame, name: string | RegExp) => frame.getByRole('button', { name }).first().click();
/** Does what costs coins, and says yes to it. */
const buy = async (frame: Frame, button: string) => {
  // Takes a CSS selector, unlike `press`, which goes by the name that a button shows.
  await frame.locator(button).first().click();
  await press(frame, 'Confirm');
};
/**
 * Gives back a function instead of looking at once, so it can stand in the table as a whole visit,
 * or be called with a frame within a longer one.
 */
const shows = (text: string | RegExp) => async (frame: Frame) => expect(frame.getByText(text).first()).toBeVisible();
const takes = async (frame: Frame) => {
  await press(frame, 'Take');
  await shows('Taken')(frame);
};

/** A page's address, what its main button is for, and what one sees then. Games are played in the journeys of games and films. */
const visits = (friend: bigint, talk: string): Readonly<Record<string, 'elsewhere' | ((frame: Frame, app: Page) => Promise<unknown>)>> => ({
  'wallet/': async (frame) => {
    // Ana's coins from `setScene` pay for this. The count of crystals is compared as a whole text,
    // so 100 would not pass for 10.
    await buy(frame, '#exchanges button');
    await expect(frame.locator('#crystals')).toHaveText('10');
  },
  'store/': async (frame) => {
    // Passes over buttons that are disabled, which a click would wait for in vain.
    await buy(frame, '.buy:enabled');
    await shows('30 days')(frame);
  },
  'package/': async (frame) => {
    // Needs something worn already. The second press waits for a button that says Wear, so it also
    // proves that taking off has worked.
    await press(frame, 'Take off');
    await press(frame, 'Wear');
  },
  'wapp/noble-level/': async (frame) => {
    await buy(frame, '#ranks button:enabled');
    await shows('30 days')(frame);
  },
  'cards/': async (frame) => {
    // The apostrophe is the curly one, as on the page; a straight one would not match.
    await press(frame, 'Today’s card');
    await shows('Come back tomorrow')(frame);
  },
  'tasks/': takes,
  'tasks/mark/': shows('1/5'),
  'wapp/ac-mlbb-rank/': takes,
  'beans/': takes,
  'levels/': shows('LV.0'),
  'vip/': shows('You haven’t bought coins yet'),
  'vip/rule.html': shows('VIP5'),
  'leaderboard/': async (frame) => {
    // Ben is there to be found since `setScene` records a gift to him.
    await press(frame, 'Stars');
    await shows('Ben')(frame);
  },
  [`package/intimacy-relation/?friendid=${friend}`]: shows('LV 0'),
  'wapp/playmate-weekly/': async (frame, app) => {
    // The link lies in the frame, but it is the address of the app around it that has to change.
    await frame.getByRole('link', { name: 'Find a playmate' }).click();
    await expect(app).toHaveURL(/ladderPlayersV2/);
  },
  'ac-guild/': async (frame) => {
    // Once it is done no button may be left, which also rules out doing it twice.
    await press(frame, 'Become a host');
    await expect(frame.getByRole('button')).toHaveCount(0);
  },
  // The talk in the address comes from the service's own answer, fetched before the table is
  // built.
  [`help/?talk=${talk}`]: async (frame) => {
    await frame.getByRole('textbox').fill('Where is my hat?');
    await press(frame, 'Send');
    await shows('Somebody will read this')(frame);
  },
  'ac-competition-center/tournament-rule/': shows('Teams sign up'),
  'playmate-rules/': shows('You say what a game with you costs'),
  'cp-rule/': shows('You can have one CP'),
  // Others may have played meanwhile.
  'games/ranking/?game=301': async (frame) =>
    expect(frame.getByRole('listitem').or(frame.getByText('Nobody has played yet')).first()).toBeVisible(),
  'channel-pk/': async (frame) => {
    // As with becoming a host, success shows in the buttons being gone.
    await press(frame, 'Find an opponent');
    await expect(frame.getByRole('button')).toHaveCount(0);
  },
  // The last one: gifts open over whatever comes next.
  [`wapp/cp-system/?cpuid=${friend}`]: async (frame, app) => {
    // The dialog is looked for in the app, not in the frame: the page only asks for it.
    await frame.getByRole('link', { name: 'Give a gift' }).click();
    await expect(app.getByRole('dialog').getByText('Rose').first()).toBeVisible();
  },
  'cinema/': 'elsewhere',
  'games/ludo/': 'elsewhere',
  'games/drawing/': 'elsewhere',
  'games/wheel/': 'elsewhere',
});

/**
 * Prepares what the visits rely on and gives back Ben's uid, which two of the addresses carry. It
 * has to run before the first page opens.
 */
function setScene(vemo: Vemo, ana: bigint): bigint {
  const { uid: ben } = vemo.newPerson({ nickname: 'Ben' });
  const now = vemo.now();
  // The request's id carries Ana's uid, so each person's top-up has an id of its own.
  moveCoins(vemo, { requestId: `pocket ${ana}`, to: ana, amount: 100_000, reason: 'top up' });
  keepRecord(vemo, { data: giftOf(1n)!, amount: 1, price: 1, sender: ana, receivers: [{ uid: ben, nickname: 'Ben', gender: 1 }] });
  bind(vemo, ana, ben, RelationShipType.RelationType_CP);
  vemo.database.run("INSERT INTO praise (uid, by_uid, at, phrases) VALUES (?, ?, ?, '')", [ben, ana, now]);
  vemo.database.run('INSERT INTO host_invitation (uid, agency, at) VALUES (?, 1, ?)', [ana, now]);
  vemo.bringInto(createRoom(vemo, { ownerUid: ana, name: 'Tea house', tabId: 101 }), ana);
  return ben;
}

test('every web page of the service shows what it should, and its main button does what it says', async ({ page, vemo }) => {
  // Triples the time limit: with the 180 seconds of the configuration, 540 for the whole round.
  test.slow();
  const { uid } = await vemo.signUp(page, { nickname: 'Ana' });
  const friend = setScene(vemo, uid);
  // Opens a second session for Ana, whose access token lets the test itself ask as her, beside the
  // browser.
  const { entrance } = await callAs(vemo, Profile, openSession(vemo, uid, 'second phone').accessToken).getOnlineCustomerServiceInfo({
    info: Info.INFO_CLIENT,
  });
  // Keeps what follows `talk=` in the link.
  const talk = entrance.case === 'client' ? entrance.value.url.split('talk=')[1]! : '';

  // Entries come in the order in which the table names them, which the visit that must be last
  // depends on.
  const pages = Object.entries(visits(friend, talk));
  const files = readdirSync(join(import.meta.dirname, '../server/web/pages'), { recursive: true, encoding: 'utf8' });
  // Both sides are brought to one form and sorted: `wallet/index.html` becomes `wallet/`,
  // `vip/rule.html` stays, and `help/?talk=…` loses its query. Pages marked as played elsewhere
  // count here too.
  expect(pages.map(([address]) => address.split('?')[0]!).sort()).toEqual(
    files.flatMap((file) => (file.endsWith('.html') ? file.replace('index.html', '') : [])).sort(),
  );
  for (const [address, visit] of pages) {
    if (visit === 'elsewhere') continue;
    await test.step(address, async () => {
      // The page's address is itself a parameter of the route, so its own `?` and `=` have to be
      // encoded.
      await page.goto(`/#/webview?url=${encodeURIComponent(`/omcCommonality/${address}`)}`);
      // Only the hash has changed, so the app was not loaded anew and the frame before may linger.
      // Choosing the frame by its address keeps the visit from acting on the wrong one.
      await visit(page.frameLocator(`iframe[src*="/omcCommonality/${address.split('?')[0]}"]`), page);
    });
  }
});
