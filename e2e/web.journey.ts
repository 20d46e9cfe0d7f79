/*
 * Drives web pages that the app shows in an iframe, and checks how page and app hand over to each
 * other. One journey clicks from the ranking in the frame to a profile of the app; the other walks
 * between two small pages of a local HTTP server with link, Back and Close. People and gifts are
 * put into the service directly, before the browser looks for them.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { encodeRouteParam } from '#core/pages/parameters';
import { giftOf } from '#server/gifts/giftList';
import { keepRecord } from '#server/gifts/giving';
import { expect, test } from './vemo';

test('a web page knows who looks at it, and leads to pages of the app', async ({ page, vemo }) => {
  const { uid: star } = vemo.newPerson({ nickname: 'Stella' });
  const ana = await vemo.signUp(page, { nickname: 'Ana' });
  const receivers = [{ uid: star, nickname: 'Stella', gender: 2 }];
  // Written straight into the service, so that the ranking has a gift to Stella to list.
  keepRecord(vemo, { data: giftOf(1n)!, amount: 1, price: 1, sender: ana.uid, receivers });
  await page.getByRole('button', { name: 'Ranking' }).click();
  const ranking = page.frameLocator('iframe');
  await ranking.getByRole('link', { name: 'Stella' }).click();
  await expect(page.getByText('Stella').first()).toBeVisible();
  await expect(page).toHaveURL(/myHome/);
});

test('a link within a web page is gone back on first; closed, it leaves nothing behind in the browser', async ({ page, vemo }) => {
  const outside = createServer(({ url }, response) => {
    response.setHeader('Content-Type', 'text/html');
    // Only paths that begin with /two get the second page; /one and /three alike get the first.
    response.end(url?.startsWith('/two') ? '<h1>Second</h1><a href="/three">On</a>' : '<h1>First</h1><a href="/two">On</a>');
  }).listen(0, '127.0.0.1');
  // Port 0 lets the system pick a free one, which address() can only tell once the server listens.
  await once(outside, 'listening');
  const { port } = outside.address() as AddressInfo;
  const star = vemo.newPerson({ nickname: 'Stella' });
  await vemo.signUp(page, { nickname: 'Ana', open: `/#/myHome?uid=${star.uid}` });
  await expect(page.getByRole('heading', { name: 'Stella' }).last()).toBeVisible();
  await page.goto(`/#/webview?url=${encodeRouteParam(`http://127.0.0.1:${port}/one`)}`);
  const inside = page.frameLocator('iframe');
  await inside.getByRole('link', { name: 'On' }).click();
  await expect(inside.getByRole('heading', { name: 'Second' })).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).last().click();
  await expect(inside.getByRole('heading', { name: 'First' })).toBeVisible();
  // Goes in once more, so that Close has to deal with a step made inside the frame.
  await inside.getByRole('link', { name: 'On' }).click();
  await expect(inside.getByRole('heading', { name: 'Second' })).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(page).toHaveURL(/myHome/);
  // One step back must already leave Stella's profile. An entry left over from the frame would use
  // up this step, and her heading would stay.
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Stella' })).toHaveCount(0);
  outside.close();
});
