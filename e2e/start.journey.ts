/*
 * Journeys about how the app starts: how much script it needs, where links and the back button
 * lead, and what happens when the network or a script fails. Several tests block or break
 * something with a route or an init script before the page opens, then lift it and expect the app
 * to recover. Where a test goes offline or claims that something was not fetched, it first waits
 * until the loading it depends on is done.
 */
import { createPerson } from '#server/account/accounts';
import { createRoom } from '#server/room/rooms';
import { measureScript } from '../bench/builtScript';
import { expect, test } from './vemo';

test.use({ serviceWorkers: 'allow' }); // the app starts without a network here

// No page is opened for this; the built script itself is measured.
test('a newcomer waits for at most 55 KB of script', () => {
  expect(measureScript().firstScreen).toBeLessThan(55);
});

test('a newcomer sees the welcome page, and the back button leads back to it', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  await page.getByRole('button', { name: 'Continue with phone' }).click();
  await expect(page).toHaveURL(/#\/login\/phone$/);
  // The reload starts the app again at the phone login, and going back must still find the welcome
  // page in the browser's history.
  await page.reload();
  await expect(page).toHaveURL(/#\/login\/phone$/);
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  await expect(page).toHaveURL(/\/$/);
});

test('a newcomer who follows a link reads what it leads to, and fetches nothing of rooms yet', async ({ page, vemo }) => {
  const ownerUid = createPerson(vemo, { nickname: 'Olga' });
  const asked: string[] = [];
  // Listening starts before the first address, so the page's earliest requests are recorded too.
  page.on('request', (request) => asked.push(new URL(request.url()).pathname));
  await page.goto(`/s/room/${createRoom(vemo, { ownerUid, name: 'Tea and rain', tabId: 101 })}`);
  await expect(page.getByText('Sign in to see')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Tea and rain' })).toBeVisible();
  // Proving that nothing was asked for makes sense only once loading is over. The start page's
  // arrival in the cache is the sign for that.
  await expect.poll(() => page.evaluate(async () => Boolean(await caches.match('/')))).toBe(true); // all else has come
  // The pattern wants a hyphen after the word. It would catch '/assets/room-1a.js', but not the
  // link itself, '/s/room/7'.
  expect(asked.filter((path) => /\/(room|conversation)-/.test(path))).toEqual([]);
});

test('the app starts without a network once it has been open', async ({ page, context }) => {
  await page.goto('/');
  const keptFiles = () => page.evaluate(async () => (await (await caches.open('vemo')).keys()).map(({ url }) => url));
  // Both the page and a stylesheet must be in the cache before the network goes, or the reload
  // below would have nothing to start from.
  await expect.poll(keptFiles).toEqual(expect.arrayContaining([page.url(), expect.stringMatching(/\.css$/)]));
  await context.setOffline(true);
  await expect(page.getByText('No connection')).toBeVisible(); // after a reload, this browser believes itself online again
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
  await context.setOffline(false);
  await expect(page.getByText('No connection')).toBeHidden();
});

test('a start that fails says so and offers another try', async ({ page }) => {
  await page.route(/\/assets\/index-.*\.js/, (route) => route.abort());
  await page.goto('/');
  await expect(page.getByText('Vemo could not start')).toBeVisible();
  // With the route gone, the script can load, so the button's new try has to succeed.
  await page.unroute(/\/assets\/index-.*\.js/);
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
});

test('a script of somebody else that fails does not keep the app from starting', async ({ page }) => {
  await page.addInitScript(() =>
    addEventListener('DOMContentLoaded', () => {
      throw new Error('an extension failed');
    }),
  );
  // The waiting begins before the page opens, because the error comes while it loads. Awaiting it
  // afterwards makes sure that the foreign script really failed; without that, the heading would
  // prove nothing.
  const failed = page.waitForEvent('pageerror');
  await page.goto('/');
  await failed;
  await expect(page.getByRole('heading', { name: 'Vemo' })).toBeVisible();
});

test('a button whose code did not come says why, and works with the next tap', async ({ page, context, vemo }) => {
  const { uid } = await vemo.signUp(page);
  await page.goto(`/#/channel_live?channel_id=${createRoom(vemo, { ownerUid: uid, name: 'Tunnel', tabId: 101 })}`);
  const more = page.getByRole('button', { name: 'More', exact: true });
  await expect(more).toBeVisible();
  // Ana on her seat shows that the room has loaded. Going offline earlier would disturb the room
  // itself and not just the code behind the button.
  await expect(page.locator('[data-seat="1"]')).toContainText('Ana');

  await context.setOffline(true);
  await more.click();
  await expect(page.getByText('Network error')).toBeVisible();
  await context.setOffline(false);

  // A newer version has come meanwhile, and the service has forgotten this one's files.
  const isOld = /\/assets\/FunctionSheet/;
  // This differs from being offline: the service answers, but no longer has the file. The app
  // should then speak of an update and not of the network.
  await page.route(isOld, (route) => route.fulfill({ status: 404 }));
  const news = page.getByRole('dialog', { name: 'Vemo has been updated' });
  // The second round shows that a cancelled notice comes again with the next tap, and that the
  // button isn't left dead.
  for (const _ of ['told', 'told again']) {
    await more.click();
    await expect(news).toBeVisible();
    await news.getByRole('button', { name: 'Cancel' }).click();
    await expect(news).toBeHidden();
  }
  await page.unroute(isOld);
  // The page hasn't been reloaded since the failures, so the same button has to fetch its code
  // anew and open the sheet.
  await more.click();
  await expect(page.getByRole('dialog')).toContainText('Music');
});
