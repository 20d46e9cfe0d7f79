import { expect, test } from './vemo';

test('whoever has signed in is at home at the next start', async ({ page, vemo }) => {
  await vemo.signUp(page);
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
});
