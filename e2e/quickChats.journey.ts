/*
 * Plays a quick chat from the voice ball, first in its own window and then, once that is closed,
 * over the app's pages. Olga acts on her page and the floating one; what arrives is read from her
 * seat on Theo's page, so each check covers the way through the server.
 */
import { createRoom } from '#server/room/rooms';
import { expect, test } from './vemo';

test('somebody chooses a sound and plays it from the ball over their game; the other sees who it was', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Rank push', tabId: 201 });
  const open = `/#/channel_live?channel_id=${roomId}`;
  await page.goto(open);
  const other = await browser.newPage();
  await vemo.signUp(other, { nickname: 'Theo', gender: 1, open });
  const ownersSeat = other.locator('[data-seat="1"]');
  await expect(ownersSeat).toContainText('Olga');

  await page.getByRole('button', { name: 'Voice Ball' }).click();
  // Turning the switch opens a second page in the same context. The wait is set up together with
  // the tap, since the event could otherwise pass unnoticed.
  const [floating] = await Promise.all([page.context().waitForEvent('page'), page.getByRole('switch', { name: 'Voice ball' }).click()]);
  await page.getByRole('button', { name: 'More Quick Chats' }).click();
  await page.getByRole('radio', { name: 'Games' }).click();
  await page.getByRole('listitem').filter({ hasText: 'Laser' }).getByRole('button', { name: 'Add' }).click();
  await floating.getByRole('button', { name: 'Microphone' }).click(); // nobody is heard before they want to be
  await floating.getByRole('button', { name: 'Laser' }).click();
  await expect(ownersSeat).toContainText('Laser');

  // Without that window, the ball floats over the app's own pages.
  await floating.close();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  // The sheet must be back before the history step that closes it.
  await page.getByRole('switch', { name: 'Voice ball' }).waitFor();
  await page.goBack(); // the sheet
  await page.getByRole('button', { name: 'Minimize' }).click();
  await page.getByRole('button', { name: 'Rank push' }).click();
  await page.getByRole('button', { name: 'Ready?' }).click();
  await expect(ownersSeat).toContainText('Ready?');
});
