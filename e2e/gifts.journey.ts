/*
 * Follows one gift through three browsers: the host who gets it, the giver, and a third person who
 * watches and has no coins. The room and the giver's 500 coins are set up on the service, the rest
 * happens in the pages. What the pages show is then compared with the balances in the wallet,
 * first for the gift that works and then for the one that can't be paid.
 */
import { createRoom } from '#server/room/rooms';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { expect as expectSoon, type Page, test } from './vemo';

/** Three browsers at once need their time. */
const expect = expectSoon.configure({ timeout: 30_000 });

const openPanel = (page: Page) => page.getByRole('button', { name: 'Gift', exact: true }).click();
/** Once the panel names the price of what it has chosen; tapped twice, as people do. */
const send = (page: Page) => page.getByRole('button', { name: /^Send\s*\d/ }).dblclick();

test('a gift is seen by two others and costs its price; without coins nothing is given', async ({ page, browser, vemo }) => {
  test.slow();
  const host = await vemo.signUp(page, { nickname: 'Olga' });
  const roomId = createRoom(vemo, { ownerUid: host.uid, name: 'Birthday', tabId: 101 });
  // Switched on before anybody opens the room, as the host's charm is checked further down.
  vemo.database.run('UPDATE room SET counts_charm = 1 WHERE id = ?', [roomId]);
  const open = `/#/channel_live?channel_id=${roomId}`;
  await page.goto(open);
  // The host has to sit before the others come, since the gift is meant for somebody on a seat.
  await expect(page.locator('[data-seat="1"]')).toContainText('Olga');
  const [giverPage, poorPage] = [await browser.newPage(), await browser.newPage()];
  const poor = await vemo.signUp(poorPage, { nickname: 'Pia', open });
  const giver = await vemo.signUp(giverPage, { nickname: 'Gil', open });
  moveCoins(vemo, { requestId: 'pocket money', to: giver.uid, amount: 500, reason: 'top up' });
  await expect(giverPage.locator('[data-seat="1"]')).toContainText('Olga');

  await openPanel(giverPage);
  await giverPage.getByRole('button', { name: /Birthday cake/ }).click();
  await expect(giverPage.locator('output')).toHaveText('500');
  await send(giverPage);
  // Name and verb are elements of their own, and their texts are joined without a blank.
  for (const watcher of [page, poorPage]) await expect(watcher.getByRole('log')).toContainText('Gilsent');
  await page.getByRole('button', { name: 'Charm: 19' }).click(); // a point for ten coins
  await expect(page.getByRole('dialog', { name: 'Charm from' }).getByRole('listitem')).toContainText('Gil19');
  // 500 less 199 is 301, although Send was tapped twice; a second gift would have left 102. The
  // host earns charm, not coins: 199 make 19 points, rounded down.
  expect([balanceOf(vemo, giver.uid), balanceOf(vemo, host.uid)]).toEqual([301n, 0n]);
  await openPanel(giverPage);
  await expect(giverPage.locator('output')).toHaveText('301');

  await openPanel(poorPage);
  await send(poorPage);
  // Instead of a gift, the page offers coins to buy.
  await expect(poorPage.getByRole('dialog').frameLocator('iframe').getByRole('button', { name: 'US$0.99' })).toBeVisible();
  expect(balanceOf(vemo, poor.uid)).toBe(0n);
});
