/*
 * Plays one invitation through two browser pages at once: the owner of a room sends it, the guest
 * accepts, and the owner then presses the "Play together at" button. The room is made directly on
 * the server, so both pages only have to walk to it. Each side must end up with a download called
 * vemo.ics.
 */
import { createRoom } from '#server/room/rooms';
import { expect, test } from './vemo';

const roomLink = (roomId: bigint) => `/#/channel_live?channel_id=${roomId}`;

test('two who play together agree on the next round, and both find it in their calendars', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Mythic push', tabId: 201 });
  await page.goto(roomLink(roomId));
  const friend = await browser.newPage();
  await vemo.signUp(friend, { nickname: 'Ben', open: roomLink(roomId) });
  await expect(page.locator('[data-seat]').filter({ hasText: 'Ben' })).toBeVisible();

  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('button', { name: "Let's team up!" }).click();
  await page.getByRole('button', { name: 'Send the invitation' }).click();
  // The wait starts before the click and is awaited after it, because a download that began before
  // anybody listened would be missed.
  const accepted = friend.waitForEvent('download');
  await friend.getByRole('button', { name: 'Accept' }).click();
  expect((await accepted).suggestedFilename()).toBe('vemo.ics');

  await expect(page.getByText('Ben accepted the invitation')).toBeVisible();
  const proposed = page.waitForEvent('download');
  await page.getByRole('button', { name: /Play together at/ }).click();
  expect((await proposed).suggestedFilename()).toBe('vemo.ics');
});
