import { expect, type Page, test } from './vemo';

const room = (page: Page, name: string) => page.getByRole('button', { name });
const section = (page: Page, name: string) => page.getByRole('tab', { name });

test('one tap leads into a room, and back to the same place in the list', async ({ page, vemo }) => {
  await vemo.signUp(page, { name: 'Ana' });
  const far = room(page, 'Open mic');
  await expect(async () => {
    await page.mouse.wheel(0, 1500);
    await expect(far).toBeInViewport({ timeout: 200 });
  }).toPass();
  const before = await far.boundingBox();
  await far.click();
  await expect(page.getByText('Room ID')).toBeVisible();
  await page.goBack();
  await expect(far).toBeInViewport();
  expect(await far.boundingBox()).toEqual(before);

  await page.getByRole('button', { name: 'Back to top' }).or(page.getByRole('button', { name: 'Refresh room' })).click();
  await section(page, 'My Room').click();
  await expect(room(page, 'Open mic')).toBeVisible();
});

test('a room opened in one browser is found in another', async ({ page, browser, vemo }) => {
  await vemo.signUp(page, { name: 'Ana' });
  await page.getByRole('button', { name: 'Create Room' }).click();
  await page.getByLabel('Room Name').first().fill('Ana’s kitchen');
  await page.getByRole('button', { name: 'Karaoke' }).click();
  await page.getByRole('button', { name: 'Start' }).click();
  await expect(page.getByText('Ana’s kitchen')).toBeVisible();

  const other = await browser.newPage();
  await vemo.signUp(other, { name: 'Ben' });
  await other.getByRole('button', { name: 'Karaoke', exact: true }).click();
  await room(other, 'Ana’s kitchen').click();
  await expect(other.getByText('Room ID')).toBeVisible();
  await other.close();
});

test('a match leads into a room that fits', async ({ page, vemo }) => {
  await vemo.signUp(page, { name: 'Ana' });
  await page.getByRole('region', { name: 'Quick match' }).getByRole('button', { name: 'Make friends' }).click();
  await expect(page.getByText('Matching rooms based on your information')).toBeVisible();
  await expect(page.getByText('Room ID')).toBeVisible();
});

test('the rooms of the last visit are there before the service has answered', async ({ page, context, vemo }) => {
  await vemo.signUp(page, { name: 'Ana' });
  const first = room(page, 'Karaoke galau');
  await expect(first).toBeVisible();
  await context.setOffline(true);
  await page.reload();
  await expect(first).toBeVisible();
  await context.setOffline(false);
});
