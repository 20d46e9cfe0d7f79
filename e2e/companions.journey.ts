/*
 * Follows one order from payment to review, with the customer and the companion each on a page of
 * their own. The server makes Ben a companion and fills Ana's purse, and the rest goes through the
 * pages. The steps depend on each other: Ben can complete what he accepted, and Ana confirms what
 * he completed.
 */
import { hire } from '#server/companions/testing';
import { moveCoins } from '#server/wallet/wallet';
import { expect, test } from './vemo';

test('a customer orders and pays, the companion accepts and plays, both see it end', async ({ page, browser, vemo }) => {
  test.slow(); // two apps at once
  const other = await browser.newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben the jungler' });
  // Ben must be for hire before Ana's page opens on his skill.
  hire(vemo, ben.uid);

  const skill = `/#/ladderPlayers/skillDetail?uid=${ben.uid}&collectionId=mobile_legends`;
  const ana = await vemo.signUp(page, { nickname: 'Ana', open: skill });
  await page.bringToFront(); // a page in the back is drawn late on a busy machine
  // The coins are given after the sign-up, which yields the uid they go to.
  moveCoins(vemo, { requestId: `pocket ${ana.uid}`, to: ana.uid, amount: 500, reason: 'top up' });
  await page.getByRole('button', { name: 'Order', exact: true }).click();
  await page.getByRole('button', { name: 'Quantity: 2' }).click();
  await expect(page.getByText('Balance: 500')).toBeVisible();
  await page.getByRole('button', { name: 'Pay' }).click();
  await expect(page.getByText(/left to accept, please wait/)).toBeVisible();

  await other.bringToFront();
  // Ben's page was not sent anywhere, so the new order has to announce itself where he is.
  await other.getByRole('dialog', { name: 'You have a new order' }).getByRole('button', { name: 'Accept' }).click();
  await other.getByRole('button', { name: 'Complete', exact: true }).first().click();
  await expect(other.getByText("Waiting for the customer's confirmation").first()).toBeVisible();

  await page.bringToFront();
  await page.getByRole('button', { name: 'Order completed' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Confirm' }).click();
  // `all()` below doesn't wait; without this it could find no stars yet, and the loop would
  // silently rate nothing.
  await page.getByRole('button', { name: '5 / 5' }).first().waitFor();
  for (const stars of await page.getByRole('button', { name: '5 / 5' }).all()) await stars.click();
  await page.getByRole('button', { name: 'Confirm', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Once more' })).toBeVisible();
  // Ben's page wasn't reloaded, so Ana's confirmation has to clear the notice there by itself.
  await expect(other.getByText("Waiting for the customer's confirmation").first()).toBeHidden();
});
