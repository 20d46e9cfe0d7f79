import { createRoom } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

const seat = (page: Page, place: number) => page.locator(`[data-seat="${place}"]`);
const roomLink = (roomId: bigint) => `/#/channel_live?channel_id=${roomId}`;

test('a third enters with the password after a wrong one, sits down, and the owner puts them out', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Tea for three', tabId: 101, password: '4711' });
  await page.goto(roomLink(roomId));
  await expect(seat(page, 1)).toContainText('Olga'); // the owner sits on the host's seat at once

  const third = await browser.newPage();
  await vemo.signUp(third, { nickname: 'Theo', gender: 1, open: roomLink(roomId) });
  const password = third.getByRole('textbox', { name: 'Password' });
  await password.fill('1234');
  await expect(third.getByText('The password is wrong')).toBeVisible();
  await password.fill('4711');
  await seat(third, 4).click();
  await expect(seat(third, 4)).toContainText('Theo');

  await seat(page, 4).click();
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('button', { name: /kick out/i }).click();
  await expect(seat(page, 4)).not.toContainText('Theo');
  await expect(third.getByText('You have been kicked out of the room')).toBeVisible();
  await expect(third.getByRole('button', { name: 'Discover' })).toBeVisible();
});
