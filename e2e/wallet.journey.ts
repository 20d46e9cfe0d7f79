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
});
