import { expect, test } from '@playwright/test';
import { signUp } from './people';

test('whoever has signed in is at home at the next start', async ({ page }) => {
  await signUp(page);
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('button', { name: 'Discover' })).toBeVisible();
});
