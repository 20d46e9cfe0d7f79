/*
 * Shows that what an owner does in a room reaches other people's pages. One test changes the
 * room's picture and background and looks for both on a guest's page and then in the guest's list
 * of rooms; the other publishes a call for players and lets two of them arrive by different ways.
 * Rooms are made on the server after the owner has signed up, since createRoom needs the owner's
 * uid.
 */
import { createRoom, roomOf } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

const roomLink = (roomId: bigint) => `/#/channel_live?channel_id=${roomId}`;
const seated = (page: Page, name: string) => page.locator('[data-seat]').filter({ hasText: name });

/**
 * Must be called when the Album button is already on offer. The chooser is awaited from before the
 * click, and the path of the picture counts from the directory in which the tests run.
 */
async function chooseFromAlbum(page: Page): Promise<void> {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Album' }).click();
  await (await chooser).setFiles('public/icon-512.png');
  await page.getByRole('button', { name: 'Confirm' }).click();
}

test('a new picture and background are seen by a guest, and by friends in their lists', async ({ page, browser, vemo }) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Tea for three', tabId: 101 });
  await page.goto(roomLink(roomId));
  const guest = await browser.newPage();
  await vemo.signUp(guest, { nickname: 'Gil', gender: 1, open: roomLink(roomId) });
  const title = { name: /Room ID/ };
  // The guest opens the details before the owner changes anything and leaves them open, so the new
  // picture has to appear in a dialog that is already there.
  await guest.getByRole('button', title).click();
  await expect(guest.getByRole('dialog', { name: 'Room details' }).getByRole('button', { name: 'Report' })).toBeVisible();

  await page.getByRole('button', title).click();
  await page.getByRole('button', { name: 'Photo' }).click();
  await chooseFromAlbum(page);
  await expect(page.getByText('Others will see it after approval')).toBeVisible();
  // The proposal may or may not have been approved by the time the row is read. While it waits,
  // its key is in next_avatar_key; if that is empty, the key in avatar_key is taken instead, so
  // the selector below fits in both cases.
  const { next_avatar_key: proposed, avatar_key: shown } = roomOf(vemo, roomId);
  const picture = `img[src*="${proposed || shown}"]`;
  await expect(page.getByRole('dialog').locator(picture)).toBeVisible();
  await expect(guest.getByRole('dialog').locator(picture)).toBeVisible(); // once somebody has looked at it

  await page.getByRole('button', { name: 'Room theme' }).click();
  await page.getByRole('button', { name: 'Room background 3' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Saved successfully')).toBeVisible();
  // The background is read from the room once, when this line runs. Reading it before the save was
  // confirmed could make the test look for the old one.
  await expect(guest.locator(`img[src="${roomOf(vemo, roomId).background}"]`)).toBeVisible();

  await guest.goto('/#/related_room?related_room_index=1');
  await expect(guest.getByRole('button', { name: 'Tea for three' }).locator(picture)).toBeVisible();
});

test('a room that calls for players is found at home and by a match, and its seats fill', async ({ page, browser, vemo }) => {
  test.slow(); // three apps at once
  // Locks the rooms that tab 203 has so far. It must run before createRoom, or the new room would
  // be locked along with them.
  vemo.database.run("UPDATE room SET password = '4711' WHERE tab_id = 203"); // so that there is one to find
  const { uid } = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: uid, name: 'Squad', tabId: 203 });
  await page.goto(roomLink(roomId));
  await page.getByRole('button', { name: 'Publish' }).click();
  await page.getByLabel('Room Name').fill('Two more for Sanhok');
  await page.getByRole('button', { name: 'Sanhok' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect(page.getByText(/Searching/)).toBeVisible();

  // Gil comes through the room's own title and Mina through quick match, so both ways are tried
  // against the same room. With "as const" each pair stays a tuple, and nickname is a string
  // rather than a string or a pattern.
  for (const [nickname, way] of [
    ['Gil', /Two more for Sanhok/],
    ['Mina', 'Quick match'],
  ] as const) {
    const player = await browser.newPage();
    await vemo.signUp(player, { nickname, open: '/#/home/channel_list?tab=203' });
    await player.getByRole('button', { name: way }).first().click(); // whoever comes to play gets a seat
    await expect(seated(page, nickname)).toBeVisible();
    await player.close();
  }
});
