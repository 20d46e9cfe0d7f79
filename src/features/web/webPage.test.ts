/*
 * Checks the two shapes in which a page hears an answer. A fake frame takes the port out of
 * postMessage, asks at once in both ways that a page may ask, and collects what comes back.
 */
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { until } from '#testing';
import { createChrome } from './chrome';
import { createWebPage } from './webPage';

vi.mock('./trustedPages', () => ({ isTrusted: async () => true }));

test('a game gets its answer where it asked for it, or at the one place for bare names', async () => {
  const address = 'https://games.test/wheel/';
  vi.stubGlobal('location', new URL('https://vemo.test/'));
  const scope = createScope('page');
  const actions = { getGameBaseInfo: () => '{"token":"abc"}' };
  const page = createWebPage({ address, chrome: createChrome(address), scope, close: () => {}, actions });
  // loaded() opens a line only if trust has been settled by then, so the test waits for "loading"
  // before it hands over the frame.
  await until(() => expect(page.state.value).toBe('loading'));
  const told: unknown[] = [];
  const contentWindow = {
    postMessage(_bridge: string, _origin: string, [port]: [MessagePort]) {
      port.onmessage = ({ data }) => told.push(data);
      for (const text of ['getGameBaseInfo', '{"clientFunName":"getGameBaseInfo","jsFunName":"answer1"}'])
        port.postMessage({ channel: 'Action', text });
    },
  };
  page.loaded({ contentWindow } as unknown as HTMLIFrameElement);
  await until(() => expect(told).toHaveLength(2));
  // The bare name gets parsed JSON beside its own name; the object gets the untouched text at
  // "answer1".
  expect(told).toEqual([
    { call: 'dozazozuCallback', values: ['getGameBaseInfo', { token: 'abc' }] },
    { call: 'answer1', value: '{"token":"abc"}' },
  ]);
  scope.end();
});
