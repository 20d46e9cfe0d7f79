/*
 * Delivers a push message to the app's service worker after the page has been left, and reads the
 * notices that the worker then shows. Chromium's developer tools stand in for the push service:
 * they tell the registration's id, which the delivery needs. At last the address that the notice
 * carries is opened.
 */
import { expect, test } from './vemo';

// Service workers are blocked in the configuration, and without one nobody would receive the push.
test.use({ permissions: ['notifications'], serviceWorkers: 'allow' });

test('who has closed the app reads what was written to them, and its link leads there', async ({ page, context, vemo }) => {
  await vemo.signUp(page, { nickname: 'Ana' });
  const ben = vemo.newPerson({ nickname: 'Ben' });
  // The worker may have started before this line, in which case its event would not come again.
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'));
  await page.evaluate(() => navigator.serviceWorker.ready.then(() => undefined));

  const devTools = await context.newCDPSession(page);
  // Listens before `ServiceWorker.enable` is sent, or the first report could be missed.
  const registration = new Promise<string>((found) => {
    devTools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      if (registrations[0]) found(registrations[0].registrationId);
    });
  });
  await devTools.send('ServiceWorker.enable');
  const registrationId = await registration;
  // Whoever looks at the app needs no notice of the device.
  await page.goto('about:blank');
  const session = `${ben.uid}_1`;
  const news = { title: 'Ben', body: 'Are you there?', tag: session, data: `chat?session=${session}` };
  const shown = () =>
    worker.evaluate(async () => {
      const { registration } = globalThis as unknown as { registration: ServiceWorkerRegistration };
      return (await registration.getNotifications()).map(({ title, body }) => ({ title, body }));
    });
  // The browser takes a moment until it counts the page as left. The same news replaces itself.
  await expect(async () => {
    await devTools.send('ServiceWorker.deliverPushMessage', { origin: vemo.address, registrationId, data: JSON.stringify(news) });
    await expect.poll(shown, { timeout: 3000 }).toEqual([{ title: 'Ben', body: 'Are you there?' }]);
  }).toPass();

  await page.goto(`/#/${news.data}`);
  await expect(page.getByRole('heading', { name: 'Ben' })).toBeVisible();
});
