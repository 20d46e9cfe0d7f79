/*
 * Tests the web pages over HTTP against a running service, as one signed-in person. The tests
 * share that service and its database, so coins moved in one remain for the next.
 */
import { expect, test } from 'vitest';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';

const service = await useService();
const { uid, token } = signedInPerson(service);
const ask = async (name: string, asked: object) => {
  const headers = { Authorization: `Bearer ${token}` };
  const response = await fetch(`${service.address}/omcCommonality/api/${name}`, { method: 'POST', headers, body: JSON.stringify(asked) });
  return { status: response.status, answer: await response.json() };
};

// Two requests at once and a third afterwards carry the same id. All must succeed, yet 100 coins
// become 90; paid each time, they would be 70.
test('what a page buys is paid once, however often it asks', async () => {
  moveCoins(service, { requestId: 'pocket', to: uid, amount: 100, reason: 'test' });
  const buy = () => ask('exchange', { amount: 10, requestId: 'one tap' });
  expect(new Set((await Promise.all([buy(), buy()])).concat(await buy()).map(({ status }) => status))).toEqual(new Set([200]));
  expect(balanceOf(service, uid)).toBe(90n);
});

test('a question that no page would ask breaks nothing', async () => {
  // Turning this object into text throws, since its toString is no function.
  const odd = { toString: 1 };
  // The other languages are names that plain objects inherit, and the long id exceeds what is
  // kept. English texts must come back.
  for (const asked of [
    { language: odd, requestId: odd },
    { language: 'constructor' },
    { language: '__proto__', requestId: 'x'.repeat(9000) },
  ])
    expect(await ask('tasks', asked)).toMatchObject({ status: 200, answer: { texts: { Take: 'Take' } } });
});

test('a page comes with all that it needs, and nothing beside the pages can be read', async () => {
  const fetchPage = (path: string) => fetch(`${service.address}/omcCommonality/${path}`).then((response) => response.text());
  const page = await fetchPage('wallet/?fullScreen=0');
  expect(page).not.toMatch(/<link|<script src|@import/);
  expect(page).toMatch(/url\(\/omcCommonality\/poppins\/files\/.*woff2\)/);
  expect(page.indexOf('id="products"')).toBeLessThan(page.indexOf('vemo-bridge'));
  expect(page.indexOf('vemo-bridge')).toBeLessThan(page.indexOf('walletUpdate'));
  // The slash is encoded so that fetch doesn't resolve the dots before sending.
  expect(await fetchPage('..%2fpages.ts')).toBe('');
});
