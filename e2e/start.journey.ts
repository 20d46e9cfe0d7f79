import { measureScript } from '../bench/builtScript';
import { expect, test } from './vemo';

test.use({ serviceWorkers: 'allow' }); // the app starts without a network here

test('a newcomer waits for at most 55 KB of script', () => {
  expect(measureScript().firstScreen).toBeLessThan(55);
});

test('a newcomer sees the welcome page, and the back button leads back to it', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  await page.getByRole('button', { name: 'Continue with phone' }).click();
  await expect(page).toHaveURL(/#\/login\/phone$/);
  await page.reload();
  await expect(page).toHaveURL(/#\/login\/phone$/);
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  await expect(page).toHaveURL(/\/$/);
});

test('the app starts without a network once it has been open', async ({ page, context }) => {
  await page.goto('/');
  const keptFiles = () => page.evaluate(async () => (await (await caches.open('vemo')).keys()).map(({ url }) => url));
  await expect.poll(keptFiles).toEqual(expect.arrayContaining([page.url(), expect.stringMatching(/\.css$/)]));
  await context.setOffline(true);
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  await expect(page.getByText('No connection')).toBeVisible();
  await context.setOffline(false);
  await expect(page.getByText('No connection')).toBeHidden();
});

test('a start that fails says so and offers another try', async ({ page }) => {
  await page.route(/\/assets\/index-.*\.js/, (route) => route.abort());
  await page.goto('/');
  await expect(page.getByText('Vemo could not start')).toBeVisible();
  await page.unroute(/\/assets\/index-.*\.js/);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
});
