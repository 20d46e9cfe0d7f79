/*
 * Takes lucky bags from the sender's coins to the guest's balance, checking the pages against the
 * wallet on the server. The first test fills in the form, opens the bag as guest and as sender,
 * and compares the details with what the guest really got. The second throws a large bag straight
 * from the server and reaches it through the banner, with a guest who hasn't entered the room.
 */
import { throwPacket } from '#server/room/packets/packets';
import { createRoom } from '#server/room/rooms';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { expect, test } from './vemo';

test('one leaves a lucky bag, another reaches for it and thanks, and both see who got how much', async ({ page, browser, vemo }) => {
  const sender = await vemo.signUp(page, { nickname: 'Rosa' });
  const roomId = createRoom(vemo, { ownerUid: sender.uid, name: 'Tea', tabId: 101 });
  // The new person gets 500 coins, enough for the bag of 300 below. The request id contains the
  // uid, so it differs from one person to the next.
  moveCoins(vemo, { requestId: `pocket money ${sender.uid}`, to: sender.uid, amount: 500, reason: 'top up' });
  const open = `/#/channel_live?channel_id=${roomId}`;
  await page.goto(open);
  const guestPage = await browser.newPage();
  const guest = await vemo.signUp(guestPage, { nickname: 'Gil', open });

  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Lucky bag' }).click();
  const sheet = page.getByRole('dialog', { name: 'Lucky bag' });
  // 30 is below the lower limit of 100 and must bring up the hint; the 300 that follows is
  // accepted.
  await sheet.getByLabel('Coins').fill('30');
  await expect(sheet.getByText('Please enter between 100 and')).toBeVisible();
  await sheet.getByLabel('Coins').fill('300');
  await sheet.getByLabel('Quantity').fill('3');
  await sheet.getByRole('button', { name: 'Follow me' }).click();
  await sheet.getByRole('button', { name: 'Send' }).click();
  await expect(sheet).toBeHidden();
  // The whole amount leaves the wallet when the bag is sent, not when somebody opens it: 500 - 300
  // = 200.
  expect(balanceOf(vemo, sender.uid)).toBe(200n);

  await guestPage.getByRole('button', { name: 'Lucky bag' }).click();
  const bag = guestPage.getByRole('dialog', { name: 'Lucky bag' });
  await expect(bag).toContainText('Rosa');
  await bag.getByRole('button', { name: 'Open' }).click();
  await expect(bag).toContainText('You got');
  // The size of a share isn't known beforehand, so it is taken from the wallet after opening. This
  // relies on the guest having had no coins before, so that the balance and the share are the same
  // number.
  const got = Number(balanceOf(vemo, guest.uid));
  await expect(bag).toContainText(`${got}`);
  await bag.getByRole('button', { name: 'Thank you' }).click();
  await expect(bag).toBeHidden();
  await expect(guestPage.getByRole('button', { name: 'Lucky bag' })).toBeHidden();

  await expect(page.getByRole('log')).toContainText('Thank you for the lucky bag!');
  await page.getByRole('button', { name: 'Lucky bag' }).click();
  // Rosa takes a share of her own bag too, which matters for the count at the end.
  await page.getByRole('dialog', { name: 'Lucky bag' }).getByRole('button', { name: 'Open' }).click();
  await page.getByRole('button', { name: 'Lucky bag details' }).click();
  await expect(
    page
      .getByRole('listitem')
      .filter({ hasText: 'Gil' })
      .filter({ hasText: `+${got}` }),
  ).toBeVisible();
  // Two of the three shares are gone by now, Gil's and Rosa's own.
  await expect(page.getByText('2/3', { exact: true })).toBeVisible();
});

test('everybody hears of a large lucky bag, and its banner leads to it', async ({ page, vemo }) => {
  const sender = vemo.newPerson({ nickname: 'Rosa' });
  const roomId = createRoom(vemo, { ownerUid: sender.uid, name: 'Tea', tabId: 101 });
  const guest = await vemo.signUp(page, { nickname: 'Gil' });
  const banner = page.getByRole('button', { name: 'Rosa left a lucky bag with 5000 coins' });
  // The page may not be listening yet when the first bag is thrown, and it can't show what it
  // didn't hear. Each attempt therefore throws a new bag and gives the banner five seconds before
  // trying again.
  await expect(async () => {
    throwPacket(vemo, { roomId, sender: sender.uid, amount: 5000, count: 10 });
    await expect(banner).toBeVisible({ timeout: 5000 });
  }).toPass();
  await banner.click();
  await page.getByRole('dialog', { name: 'Lucky bag' }).getByRole('button', { name: 'Open' }).click();
  await expect(page.getByText('You got')).toBeVisible();
  expect(balanceOf(vemo, guest.uid)).toBeGreaterThan(0n);
});
