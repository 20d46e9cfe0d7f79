/*
 * Fills a room of five from two sides: the owner and the last two players use real pages, while
 * three others are placed through the server's functions and need no browser. The owner's page
 * then shows whether what the others do arrives there.
 */
import { createRoom } from '#server/room/rooms';
import { sitDown } from '#server/world/world';
import { expect, test } from './vemo';

test('a team fills its seats, tells how to be found, and starts the game', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Omar' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Five for Mythic', tabId: 201, seatCount: 5 });
  await page.goto(`/#/channel_live?channel_id=${roomId}`);
  await expect(page.locator('[data-seat="1"]')).toContainText('Omar');
  // With Omar on seat 1 these three make four, so Eli gets seat 5 and Lea finds none.
  for (const nickname of ['Bea', 'Cem', 'Dina']) {
    const { uid } = vemo.newPerson({ nickname });
    vemo.bringInto(roomId, uid);
    sitDown(vemo, roomId, uid);
  }

  // Whoever comes to play sits down at once: the fifth fills the team.
  const fifth = await browser.newPage();
  await vemo.signUp(fifth, { nickname: 'Eli', open: `/#/channel_live?channel_id=${roomId}` });
  await expect(page.locator('[data-seat="5"]')).toContainText('Eli');
  const late = await browser.newPage();
  await vemo.signUp(late, { nickname: 'Lea', open: `/#/channel_live?channel_id=${roomId}` });
  await expect(late.getByRole('button', { name: 'Team is full' })).toBeDisabled();

  await fifth.getByRole('button', { name: 'Game ID' }).click();
  await fifth.getByRole('dialog').getByRole('textbox').fill('12345678');
  await fifth.getByRole('button', { name: 'Send' }).click();
  await expect(page.getByRole('log')).toContainText('12345678');

  // Set on the context, since the popup is a page of its own that a route on `page` wouldn't
  // cover.
  await page.context().route('**/play.google.com/**', (route) => route.fulfill({ body: 'The shop' }));
  // The wait begins before the click, or the popup could open unnoticed.
  const [shop] = await Promise.all([page.waitForEvent('popup'), page.getByRole('button', { name: 'Launch MLBB' }).click()]);
  expect(shop.url()).toContain('com.mobile.legends');
  // The database gives integers as bigint, hence `1n`.
  await expect.poll(() => vemo.database.get('SELECT game_started_at > 0 AS plays FROM room WHERE id = ?', [roomId])).toEqual({ plays: 1n });
});
