/*
 * Journeys under hard conditions: a slow connection with impatient fingers, and small or oddly
 * shaped screens. The first delays what passes through the page's web sockets and taps things
 * twice, then checks that nothing opened doubly and no coins were spent. The second visits several
 * kinds of rooms and resizes the window in each. Both use `openRoom`, which fills a room on the
 * service's side without a browser.
 */
import type { Locator } from '@playwright/test';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { sitDown } from '#server/world/world';
import { expect as expectSoon, type Page, test, type Vemo } from './vemo';

/** Far away, everything takes its time. */
const expect = expectSoon.configure({ timeout: 30_000 });
/**
 * A question and its answer together take at least 300 ms.
 */
const EACH_WAY_MS = 150;

/** Whatever the app and the service tell each other takes its time, as on a phone far away. */
const liveFarAway = (page: Page) =>
  page.routeWebSocket(/./, (app) => {
    // Once a message handler is set, Playwright passes nothing on by itself, so both directions
    // are forwarded by hand. The delay is the same for each message, which keeps their order. The
    // route must be in place before the page opens its socket.
    const service = app.connectToServer();
    app.onMessage((message) => setTimeout(() => service.send(message), EACH_WAY_MS));
    service.onMessage((message) => setTimeout(() => app.send(message), EACH_WAY_MS));
  });

/** As many people tap who don't see at once that something happens. */
async function tapTwice(button: Locator) {
  // Hovering waits until the button is there, stands still and isn't covered. After that its place
  // can be measured.
  await button.hover();
  const { x, y, width, height } = (await button.boundingBox())!;
  // The mouse taps a point and not an element, so the second tap hits whatever lies there by then,
  // such as a sheet that the first one opened. Clicking the button itself twice would miss that.
  await button.page().mouse.click(x + width / 2, y + height / 2, { clickCount: 2, delay: 200 });
}

/**
 * Opens a room where its host and Amara are both present and seated. The options come after the
 * default tab, so a given `tabId` replaces 101.
 */
function openRoom(vemo: Vemo, name: string, options: { tabId?: number; seatCount?: number } = {}): bigint {
  const host = vemo.newPerson({ nickname: `Host of ${name}` });
  const id = createRoom(vemo, { ownerUid: host.uid, name, tabId: 101, ...options });
  for (const { uid } of [host, vemo.newPerson({ nickname: 'Amara' })]) {
    enterRoom(vemo, roomOf(vemo, id), uid);
    sitDown(vemo, id, uid);
  }
  return id;
}
const titleOf = (page: Page) => page.locator('[data-page="channel_live"] header');
const linkOf = (id: bigint) => `/#/channel_live?channel_id=${id}`;

test('two quick taps open a thing once and give nothing, and another room is entered from the one before', async ({ page, vemo }) => {
  test.slow();
  await liveFarAway(page);
  const [tea, coffee] = [openRoom(vemo, 'Tea'), openRoom(vemo, 'Coffee')];
  const { uid } = await vemo.signUp(page, { open: linkOf(tea) });
  // A known sum, so that the balance further down can tell whether a tap gave something away.
  moveCoins(vemo, { requestId: 'pocket', to: uid, amount: 500, reason: 'top up' });
  await expect(titleOf(page)).toContainText('Tea');

  await tapTwice(page.getByRole('button', { name: 'Gift', exact: true }));
  await expect(page.getByRole('button', { name: /Rose/ })).toBeVisible();
  await page.keyboard.press('Escape');
  await tapTwice(page.getByRole('button', { name: 'Exit' }));
  await expect(page.getByRole('dialog', { name: 'Exit' })).toBeVisible();
  await page.keyboard.press('Escape');
  // One Escape has to be enough: had the two taps opened the dialog twice, the second one would
  // still be there.
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(balanceOf(vemo, uid)).toBe(500n);

  await page.getByRole('button', { name: 'Minimize' }).click();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  // Just the part after the # changes, so the app keeps running with Tea minimised, and Coffee is
  // entered from there and not from a fresh start.
  await page.goto(linkOf(coffee));
  await expect(titleOf(page)).toContainText('Coffee');
  await expect(page.getByRole('log')).toContainText('Host of Coffee');
});

/** Whether the whole bar can be seen and tapped. */
const isInSight = (bar: Element): boolean =>
  [...bar.querySelectorAll('button')].every((button) => {
    // A button without width isn't shown at all and doesn't count. Any other must lie inside the
    // window on all four sides.
    const { top, left, right, bottom, width } = button.getBoundingClientRect();
    return !width || (top >= 0 && left >= 0 && right <= innerWidth && bottom <= innerHeight);
  });

test('microphone, chat and gifts are at hand in every room on every screen', async ({ page, vemo }) => {
  test.slow();
  await vemo.signUp(page);
  for (const options of [{ seatCount: 19 }, { tabId: 106 }, { tabId: 202 }, { tabId: 301 }]) {
    const id = openRoom(vemo, 'Crowded', options);
    // This is set before the page opens the room, so the room is already so when it is first
    // drawn.
    vemo.database.run('UPDATE room SET counts_charm = 1 WHERE id = ?', [id]);
    await page.goto(linkOf(id));
    await expect(page.locator('[data-seat]').first()).toBeVisible();
    for (const [width, height] of [
      [390, 664],
      [844, 390],
      [320, 640],
      [195, 422],
    ] as const) {
      await page.setViewportSize({ width, height });
      // The layout needs a moment after the window changes, so the bar is measured until it fits.
      // The message says which size failed.
      await expect.poll(() => page.locator('footer').evaluate(isInSight), `${width} x ${height}`).toBe(true);
    }
    // The window still has the last size, 195 x 422, so the gifts are tried on the narrowest
    // screen of the four.
    await page.locator('footer').getByRole('button', { name: 'Gift' }).click();
    await expect(page.getByRole('button', { name: /^Send/ })).toBeInViewport({ ratio: 0.9 });
    await page.keyboard.press('Escape');
  }
});
