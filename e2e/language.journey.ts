/*
 * Follows a choice of language through the app: Arabic must turn the page from right to left,
 * outlast a reload, and label the way to signing out as well. The buttons after the change are
 * found by their Arabic names, so a text left in English stops the test.
 */
import { expect, test } from './vemo';

test('somebody turns the app to Arabic, finds it so at the next start, and signs out', async ({ page, vemo }) => {
  await vemo.signUp(page);
  await page.getByRole('button', { name: 'Me', exact: true }).click();
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Language' }).click();
  await page.getByRole('radio', { name: 'العربية' }).click();

  await expect(page.getByRole('heading', { name: 'اللغة' })).toBeVisible();
  await expect(page.locator('html')).toHaveAttribute('dir', 'rtl');
  await page.reload();
  await expect(page.getByRole('heading', { name: 'اللغة' })).toBeVisible();

  await page.goBack();
  await page.getByRole('button', { name: 'تسجيل الخروج' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'تأكيد' }).click();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  // Reloading once more shows that the signing out was kept, and that the welcome page wasn't just
  // what happened to be on the screen.
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
});
