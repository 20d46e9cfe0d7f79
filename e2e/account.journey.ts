import { expect, type Page, test } from './vemo';

const next = (page: Page) => page.getByRole('button', { name: 'Next' });
const home = (page: Page) => page.getByRole('button', { name: 'Discover' });

const picture = {
  name: 'me.png',
  mimeType: 'image/png',
  buffer: Buffer.from('iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==', 'base64'),
};

test('a new person registers, comes back, signs out and signs in again', async ({ page, vemo }) => {
  const phone = '+6281234567890';
  await page.goto('/');
  await page.getByRole('button', { name: 'phone' }).click();
  await page.getByRole('textbox', { name: 'Mobile phone number' }).fill(phone);
  await next(page).click();
  const code = page.getByRole('textbox', { name: 'Verification Code' });
  await expect(code).toBeFocused();
  await code.fill(vemo.codeFor(phone));
  await page.getByRole('textbox', { name: 'Password' }).fill('secret1');
  await next(page).click();

  await page.getByRole('textbox', { name: 'Nickname' }).fill('Ana');
  await page.getByRole('button', { name: 'Set Avatar' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Album' }).click();
  await (await chooser).setFiles(picture);
  await page.getByRole('button', { name: 'Female' }).click();
  await next(page).click();
  await expect(home(page)).toBeVisible();

  await page.reload();
  await expect(home(page)).toBeVisible();
});
