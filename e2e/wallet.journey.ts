/*
 * Buys and changes coins in the wallet, which is a page in an iframe: its buttons are found
 * through `frameLocator`, while the app's own dialogs lie on `page`. The second test lets answers
 * get lost on their way and compares the service's balance with what the wallet shows.
 */
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { expect, test } from './vemo';

test('coins are bought for the first time in the wallet, a web page inside the app, and are there at once', async ({ page, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana' });
  await page.getByRole('button', { name: 'Me', exact: true }).click();
  await page.getByRole('button', { name: 'Wallet' }).click();
  const wallet = page.frameLocator('iframe');
  await wallet.getByRole('button', { name: /^800/ }).click();
  await expect(page.getByRole('dialog')).toContainText('nothing is charged');
  await page.getByRole('dialog').getByRole('button', { name: 'Recharge' }).click();
  await expect(wallet.getByText('+800')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('button', { name: 'Wallet' })).toContainText('800');

  await page.getByRole('button', { name: 'Earn golden beans' }).click();
  await expect(page.frameLocator('iframe[src*=beans]').getByRole('heading', { name: 'Gifts for beans' })).toBeVisible();
});

test('coins are changed once, also on a page that was open for long, and when the answers get lost', async ({ page, vemo }) => {
  const { uid } = await vemo.signUp(page, { nickname: 'Ana' });
  moveCoins(vemo, { requestId: `pocket ${uid}`, to: uid, amount: 500, reason: 'top up' });
  await page.getByRole('button', { name: 'Me', exact: true }).click();
  await page.getByRole('button', { name: 'Wallet' }).click();
  const wallet = page.frameLocator('iframe');
  let asked = 0;
  // Of the POST requests, the first gets a 401 without reaching the service. The second and third
  // are carried out there, but their answers are dropped. From the fourth on, everything passes.
  await page.route('**/api/exchange', async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    asked += 1;
    // Without this header, a page of another origin couldn't read the 401 and would see only a
    // failed request.
    if (asked === 1) return route.fulfill({ status: 401, json: {}, headers: { 'Access-Control-Allow-Origin': '*' } });
    if (asked > 3) return route.continue();
    await route.fetch();
    return route.abort();
  });
  const change = async () => {
    await wallet.locator('#exchanges button').first().click();
    await wallet.getByRole('button', { name: 'Confirm' }).click();
  };
  const before = Number(balanceOf(vemo, uid));
  await change();
  await expect(wallet.getByRole('alert')).toContainText('Network error');
  const after = Number(balanceOf(vemo, uid));
  // The page reports an error, yet the coins are already gone: the service did the exchange, and
  // only its answer was lost.
  expect(after).toBeLessThan(before);
  await change();
  await expect(wallet.locator('#coins')).toHaveText(String(after));
  // The second attempt must end at the same balance. A lower one would mean that the same exchange
  // was paid twice.
  expect(Number(balanceOf(vemo, uid))).toBe(after);
});
