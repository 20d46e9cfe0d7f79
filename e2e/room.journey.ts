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
  const told = expect(third.getByText('You have been kicked out of the room')).toBeVisible();
  await page.getByRole('button', { name: /kick out/i }).click();
  await told;
  await expect(seat(page, 4)).not.toContainText('Theo');
  await expect(third.getByRole('button', { name: 'Discover' })).toBeVisible();
});

test('a minimised room goes on, and leaving it ends it', async ({ page, vemo }) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Mina' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Late talk', tabId: 101 });
  await page.goto(roomLink(roomId));
  await expect(seat(page, 1)).toContainText('Mina');

  await page.getByRole('button', { name: 'Minimize' }).click();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  await page.reload();
  await expect(seat(page, 1)).toContainText('Mina');

  await page.getByRole('button', { name: 'Minimize' }).click();
  await page.getByRole('button', { name: 'Discover' }).click();
  await page.getByRole('button', { name: 'Late talk' }).click();
  await expect(seat(page, 1)).toContainText('Mina');

  await page.getByRole('button', { name: 'Exit' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Exit' }).click();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Late talk' })).toBeHidden();
});

test('a listener asks for a seat on the open stage, and the owner gives one', async ({ page, browser, vemo }) => {
  const owner = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: owner.uid, name: 'Open stage', tabId: 106 });
  await page.goto(roomLink(roomId));

  const guest = await browser.newPage();
  await vemo.signUp(guest, { nickname: 'Gil', gender: 1, open: roomLink(roomId) });
  await guest.getByRole('button', { name: 'Take the mic' }).click();
  await expect(guest.getByText('1 waiting')).toBeVisible();

  await page.getByRole('button', { name: 'Take the mic' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Gil' }).click();
  await expect(guest.locator('[data-seat]').filter({ hasText: 'Gil' })).toBeVisible();
  await expect(guest.getByRole('button', { name: 'Microphone', pressed: false })).toBeVisible();
});
