/*
 * Plays both kinds of PK to the end, one room against another and one half of the seats against
 * the other. The pages start and accept the contest, while the server delivers the gift that
 * scores and then brings the end forward. Somebody always joins after the start, so the standing
 * must also reach a page that didn't see the contest begin.
 */
import { giftOf } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { createRoom, roomOf } from '#server/room/rooms';
import { expect, type Page, test } from './vemo';

const roomLink = (roomId: bigint) => `/#/channel_live?channel_id=${roomId}`;
/**
 * Needs a page that is in a room. Both names are matched exactly, so "PK" doesn't also find a
 * button with a longer name, and the second search stays inside the dialog that "More" opens.
 */
const tool = async (page: Page, name: string) => {
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
};

test('a room challenges another, a third sees how it stands, and all hear who has won', async ({ page, browser, vemo }) => {
  const olga = await vemo.signUp(page, { nickname: 'Olga' });
  const tea = createRoom(vemo, { ownerUid: olga.uid, name: 'Tea house', tabId: 101 });
  await page.goto(roomLink(tea));
  // Waits until Olga is in the first seat, which shows that her page has really entered the room
  // before the next one opens.
  await expect(page.locator('[data-seat="1"]')).toContainText('Olga');

  const other = await browser.newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben' });
  const coffee = createRoom(vemo, { ownerUid: ben.uid, name: 'Coffee house', tabId: 101 });
  await other.goto(roomLink(coffee));
  await expect(other.locator('[data-seat="1"]')).toContainText('Ben');

  await tool(page, 'PK');
  await page.getByRole('button', { name: /Cross-room PK/ }).click();
  // The form takes the number that people see, display_id, and not the roomId that the address
  // uses.
  await page.getByPlaceholder('Enter a room ID').fill(String(roomOf(vemo, coffee).display_id));
  await page.getByRole('listitem').filter({ hasText: 'Coffee house' }).getByRole('button', { name: 'PK' }).click();
  await other.getByRole('button', { name: /Let's PK!/ }).click();
  await expect(page.getByRole('button', { name: 'Coffee house' })).toBeVisible();

  const receivers = [{ uid: ben.uid, nickname: 'Ben', gender: 1 }];
  // The gift goes to Ben in the coffee house, so the points belong to his room although Olga, the
  // owner of the other room, pays for it.
  deliver(vemo, { data: giftOf(1n)!, amount: 70, sender: olga.uid, receivers, roomId: coffee, price: 70 });
  const listener = await browser.newPage();
  await vemo.signUp(listener, { nickname: 'Lea', open: roomLink(tea) });
  // The two scores stand in one text with nothing between them: 0 for the tea house, then 70 for
  // the coffee house. All three pages show them in this order, whichever room they are in.
  for (const phone of [page, other, listener]) await expect(phone.getByRole('button', { name: 'PK contributions' })).toHaveText('070');

  await expect(listener.getByText('Welcome to the room')).toBeVisible(); // hears the room from now on
  // Ends the contest now instead of waiting for its time to run out. Without a WHERE clause this
  // applies to each row in room_pk.
  vemo.database.run('UPDATE room_pk SET ends_at = ?', [Date.now()]);
  await expect(page.getByRole('dialog')).toContainText('Defeat');
  // Lea is in the tea house, so she sees the result from that room's side, as Olga does; only
  // Ben's page speaks of a victory.
  await expect(listener.getByRole('dialog')).toContainText('Defeat');
  await expect(other.getByRole('dialog')).toContainText('Victory');
});

test('two halves of the seats play, and the room’s owner wants one more round', async ({ page, browser, vemo }) => {
  const olga = await vemo.signUp(page, { nickname: 'Olga' });
  const id = createRoom(vemo, { ownerUid: olga.uid, name: 'Tea house', tabId: 101, seatCount: 9 });
  await page.goto(roomLink(id));
  const [blue, red] = [await browser.newPage(), await browser.newPage()];
  const ben = await vemo.signUp(blue, { nickname: 'Ben', open: roomLink(id) });
  // Ben has to sit down before the start: the halves are made of seats, and he is the one who
  // receives the gift.
  await blue.locator('[data-seat="2"]').click();
  await expect(page.locator('[data-seat="2"]')).toContainText('Ben');

  await tool(page, 'PK');
  await page.getByRole('button', { name: /In-room PK/ }).click();
  await page.getByRole('button', { name: 'START' }).click();
  await expect(blue.getByRole('timer')).toBeVisible();
  const receivers = [{ uid: ben.uid, nickname: 'Ben', gender: 1 }];
  deliver(vemo, { data: giftOf(1n)!, amount: 70, sender: olga.uid, receivers, roomId: id, price: 70 });

  // Eva comes when the round is already running, so her timer can't depend on having seen it
  // start.
  await vemo.signUp(red, { nickname: 'Eva', open: roomLink(id) });
  await expect(red.getByRole('timer')).toBeVisible();
  await expect(red.getByRole('button', { name: '@Eva' })).toBeVisible(); // now she hears the room
  vemo.database.run('UPDATE room_pk SET ends_at = ?', [Date.now()]);
  for (const phone of [page, blue, red]) await expect(phone.getByRole('dialog')).toContainText('MVP of the winning team');
  await page.getByRole('button', { name: 'One more round' }).click();
  // The start button is back, so another round is prepared but doesn't begin by itself.
  await expect(page.getByRole('button', { name: 'START' })).toBeVisible();
});
