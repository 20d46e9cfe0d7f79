import { expect, test } from './vemo';

test('a friend gets an invitation to a room, and it leads there', async ({ page, vemo, browser }) => {
  test.slow(); // two browsers, and friends are synced a few seconds after the start
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  const other = await (await browser.newContext({ baseURL: vemo.address })).newPage();
  const ben = await vemo.signUp(other, { nickname: 'Ben', open: `/#/myHome?uid=${ana.uid}` });
  await other.getByRole('button', { name: 'Follow' }).first().click();
  await page.goto(`/#/myHome?uid=${ben.uid}`);
  await page.getByRole('button', { name: 'Follow' }).first().click();
  await expect(page.getByText('Friends', { exact: true }).first()).toBeVisible();

  await page.goto('/#/main');
  await page.getByText('Karaoke galau').first().click();
  await page.getByRole('button', { name: 'Share' }).click();
  await page.getByRole('tab', { name: 'Friends' }).click();
  await page.getByRole('listitem').filter({ hasText: 'Ben' }).getByRole('button', { name: 'Send' }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Ben' }).getByRole('button')).toHaveText(/\d+s/);

  await other.goto('/#/main');
  await other.getByRole('button', { name: 'Chat' }).last().click();
  await other.getByText('Ana').filter({ visible: true }).first().click();
  await other.getByText('Karaoke galau').filter({ visible: true }).first().click();
  await expect(other.getByText('Dewi Lestari').filter({ visible: true }).first()).toBeVisible();
});
