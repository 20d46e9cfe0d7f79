/*
 * Tries calls between two pages with sound and pictures: ringing, reloads, broken connections,
 * hanging up, cameras and payment. `meet` prepares both people and `call` starts the call from
 * Ana's open conversation. Sound and silence are judged by the device helpers, moving pictures by
 * counting the frames of a video. Where waiting would take minutes or a fault is needed, the tests
 * reach into the server's database or media instead.
 */
import type { Browser, Locator } from '@playwright/test';
import { openCallOf } from '#server/calls/calls';
import { setFollow } from '#server/contacts/follows';
import { createRoom } from '#server/room/rooms';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { expectSilence, expectSound, watchDevices } from './devices';
import { expect, type Page, test, type Vemo } from './vemo';

test.slow(); // two phones, with sound and pictures

/**
 * The exact name matters: "Voice call" would otherwise also match "Voice call with Ana".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
/** The buttons of a call with pictures hide after a while; a tap on the other person brings them back. */
const pressInCall = (page: Page, other: string, name: string) =>
  expect(async () => {
    // The buttons may hide again between the two clicks, so both are repeated together. The short
    // timeout of the second ends a failed try early enough for another tap.
    await page.getByRole('button', { name: other, exact: true }).click({ position: { x: 60, y: 300 } });
    await page.getByRole('button', { name, exact: true }).click({ timeout: 3000 });
  }).toPass();
/**
 * Fits lengths under ten minutes, such as "Call duration 00:07".
 */
const duration = (page: Page) => page.getByText(/^Call duration 0\d:\d\d$/);

/** Ana, who has the conversation with Ben open, and Ben, who is at home. */
async function meet(anasPage: Page, browser: Browser, vemo: Vemo, { areFriends = true } = {}) {
  const bensPage = await browser.newPage();
  for (const page of [anasPage, bensPage]) await watchDevices(page);
  const ben = await vemo.signUp(bensPage, { nickname: 'Ben' });
  const ana = await vemo.signUp(anasPage, { nickname: 'Ana' });
  if (areFriends) {
    setFollow(vemo, ana.uid, ben.uid);
    setFollow(vemo, ben.uid, ana.uid);
  }
  await anasPage.goto(`/#/chat?uid=${ben.uid}&type=1`);
  return { ana, ben, bensPage };
}

/**
 * The conversation has one button for both kinds, "Voice call"; the dialog it opens holds the
 * choice, for a video call as well.
 */
async function call(page: Page, kind: 'Voice call' | 'Video call') {
  await press(page, 'Voice call');
  await page.getByRole('dialog').getByRole('button', { name: kind }).click();
}

test('a voice call rings anywhere, goes on beside everything else, ends for both, and leaves its length in the chat', async ({
  page: anasPage,
  browser,
  vemo,
}) => {
  const { ana, bensPage } = await meet(anasPage, browser, vemo);
  await call(anasPage, 'Voice call');
  await expect(anasPage.getByText('Waiting to connect')).toBeVisible();
  await expect(bensPage.getByRole('alert')).toContainText('Ana', { timeout: 30_000 });
  // Silence while it rings shows that the sound after Accept comes from the accepted call.
  await expectSilence(bensPage);
  await press(bensPage, 'Accept');
  for (const page of [anasPage, bensPage]) await expectSound(page);

  await test.step('a reload finds the way back', async () => {
    await bensPage.reload();
    await expect(bensPage.getByRole('button', { name: 'Voice call with Ana' })).toBeVisible({ timeout: 20_000 });
    await expectSound(anasPage);
  });

  await test.step('a connection that broke comes back by itself', async () => {
    // The break is made on the server while both pages are left alone, so Ana's page has to notice
    // and mend it. The call itself must still be open here, or there would be no id to take.
    vemo.callMedia.end(ana.uid, openCallOf(vemo, ana.uid)!.id);
    // The notice has to be seen before its absence is checked, or the next line would pass before
    // the break was noticed.
    await expect(anasPage.getByText('Connecting…')).toBeVisible({ timeout: 20_000 });
    await expect(anasPage.getByText('Connecting…')).toBeHidden({ timeout: 20_000 });
    await expectSound(anasPage);
  });

  await test.step('a room asks first whether the call may end', async () => {
    const roomId = createRoom(vemo, { ownerUid: ana.uid, name: 'Tea', tabId: 101 });
    await bensPage.goto(`/#/channel_live?channel_id=${roomId}`);
    await expect(bensPage.getByText('Entering the room ends the call')).toBeVisible();
    // Cancelling keeps the call alive, which the hanging up below relies on.
    await bensPage.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click();
  });

  await press(bensPage, 'Voice call with Ana');
  await press(bensPage, 'Hang up');
  for (const page of [anasPage, bensPage]) await expect(duration(page)).toBeVisible();
  await expectSilence(anasPage);
});

test('a double tap hangs up, and presses nothing of what lay beneath', async ({ page, vemo }) => {
  const ben = vemo.newPerson({ nickname: 'Ben' });
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  setFollow(vemo, ana.uid, ben.uid);
  setFollow(vemo, ben.uid, ana.uid);
  await page.goto(`/#/chat?uid=${ben.uid}&type=1`);
  await call(page, 'Voice call');
  const button = page.getByRole('button', { name: 'Hang up' });
  // The place is measured while the button is there, because the second tap must hit the same
  // point after the button may have gone.
  const { x, y, width, height } = (await button.boundingBox())!;
  // The handle refers to the array inside the page, so clicks that come later are still found in
  // it at the end. Those on the button or its contents are left out; any other is kept as its
  // HTML.
  const others = await button.evaluateHandle((hangUp) => {
    const pressed: string[] = [];
    addEventListener('click', ({ target }) => void (hangUp.contains(target as Node) || pressed.push((target as Element).outerHTML)));
    return pressed;
  });
  // Taps by coordinates don't wait for an element, so the second follows at once and lands on
  // whatever is there then.
  for (const _ of ['first', 'second']) await page.touchscreen.tap(x + width / 2, y + height / 2);
  await expect(page.getByText('The call has been cancelled')).toBeVisible();
  expect(await others.jsonValue()).toEqual([]);
});

/** How many different pictures a video shows within a second. */
const picturesOf = (video: Locator) =>
  video.evaluate(async (element: HTMLVideoElement) => {
    // The counter runs on from the start of the video, so the difference counts: 40 before and 55
    // after give 15. A video without a width has no picture yet and gives 0.
    const before = element.getVideoPlaybackQuality().totalVideoFrames;
    await new Promise((later) => setTimeout(later, 1000));
    return element.videoWidth ? element.getVideoPlaybackQuality().totalVideoFrames - before : 0;
  });

test('two people see each other, until one turns the camera off', async ({ page: anasPage, browser, vemo }) => {
  const { bensPage } = await meet(anasPage, browser, vemo);
  await call(anasPage, 'Video call');
  await press(bensPage, 'Accept');
  // More than two new frames in a second mean a moving picture, not a single still one. Polling
  // allows for the time the connection takes.
  await expect.poll(() => picturesOf(anasPage.getByLabel('Ben').locator('video')), { timeout: 20_000 }).toBeGreaterThan(2);
  await expect.poll(() => picturesOf(bensPage.getByLabel('Ana').locator('video')), { timeout: 20_000 }).toBeGreaterThan(2);
  await expectSound(anasPage);

  await pressInCall(anasPage, 'Ben', 'Camera');
  await expect(bensPage.getByText('Camera not turned on')).toBeVisible();
  // Ana turned off her own camera alone, so Ben's pictures must go on reaching her.
  await expect.poll(() => picturesOf(anasPage.getByLabel('Ben').locator('video'))).toBeGreaterThan(2);

  await pressInCall(anasPage, 'Ben', 'Hang up');
  await expect(bensPage.getByText('Call ended')).toBeVisible();
  await expect(duration(anasPage)).toBeVisible();
});

test('a paid call tells what is left, and ends with the coins', async ({ page: anasPage, browser, vemo }) => {
  // Without following each other the two aren't friends, and the call has its price.
  const { ana, ben, bensPage } = await meet(anasPage, browser, vemo, { areFriends: false });
  vemo.database.run("INSERT INTO companion_skill (uid, collection, price, call_price) VALUES (?, 'mobile_legends', 60, 20)", [ben.uid]);
  moveCoins(vemo, { requestId: `journey ${ana.uid}`, to: ana.uid, amount: 50, reason: 'journey' });
  await press(anasPage, 'Voice call');
  await expect(anasPage.getByText('20 coins a minute')).toBeVisible();
  await anasPage.getByRole('dialog').getByRole('button', { name: 'Voice call' }).click();
  // Ana pays 20 a minute and Ben is shown 16, four fifths of it.
  await expect(bensPage.getByText('16/min')).toBeVisible();
  await press(bensPage, 'Accept');
  // 50 coins pay for two minutes at 20, so the time left begins with 02 or 01. The first minute is
  // taken already: 50 - 20 = 30.
  await expect(anasPage.getByText(/^0[12]:\d\d left$/)).toBeVisible({ timeout: 20_000 });
  expect(balanceOf(vemo, ana.uid)).toBe(30n);

  // Half a second before the first minute is over, the second is soon due, and 30 - 20 leaves 10.
  vemo.database.run('UPDATE call SET talked_ms = 59500 WHERE caller = ?', [ana.uid]);
  await expect.poll(() => balanceOf(vemo, ana.uid)).toBe(10n);
  // One second before the end of the second minute, the 10 coins left can't pay for a third, so
  // the call ends and the balance stays.
  vemo.database.run('UPDATE call SET talked_ms = 119000 WHERE caller = ?', [ana.uid]);
  await expect(anasPage.getByText('The call ended with the last paid minute').last()).toBeVisible();
  await expect(duration(anasPage)).toBeVisible();
  expect(balanceOf(vemo, ana.uid)).toBe(10n);
  // Two minutes at 16 make 32 for Ben, kept in another currency than the coins Ana paid with.
  expect(balanceOf(vemo, ben.uid, 'blueDiamond')).toBe(32n);
});
