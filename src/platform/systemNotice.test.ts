/*
 * Runs the service worker's script outside a browser, against a fake `self` that records what the
 * script shows and opens. `startWorker` gathers the listeners that the script registers, and each
 * test sets them off through `happens`.
 */
import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import worker from '../../public/sw.js?raw';

type Listener = (event: object) => void;

/** The service worker of a browser with these tabs */
function startWorker(tabs: readonly string[]) {
  const listeners: Record<string, Listener> = {};
  const showNotification = vi.fn();
  const openWindow = vi.fn();
  const self = {
    addEventListener: (name: string, listen: Listener) => (listeners[name] = listen),
    clients: { matchAll: async () => tabs.map((visibilityState) => ({ visibilityState })), openWindow },
    registration: { showNotification },
  };
  runInNewContext(worker, { self });
  // The promise's own resolve serves as `waitUntil`, so `happens` settles with whatever promise
  // the worker passes to it. A listener that never calls `waitUntil` would leave the test waiting
  // until it times out.
  const happens = (name: string, event: object) => new Promise((waitUntil) => listeners[name]!({ ...event, waitUntil }));
  return { happens, showNotification, openWindow };
}

// One visible tab is enough to keep the device quiet. Two hidden ones still get a single notice,
// not one each.
test.each([
  [['hidden', 'hidden'], 1],
  [['hidden', 'visible'], 0],
])('with the tabs %j the device tells %i times', async (tabs, times) => {
  const { happens, showNotification } = startWorker(tabs);
  await happens('message', { data: { notice: { title: 'Ben' } } });
  expect(showNotification).toHaveBeenCalledTimes(times);
});

test('what the service sends while the app is closed is shown, and a tap opens its page', async () => {
  const { happens, showNotification, openWindow } = startWorker([]);
  await happens('push', { data: { json: () => ({ title: 'Ben', body: 'Hello', data: 'chat?session=7_1' }) } });
  expect(showNotification).toHaveBeenCalledWith('Ben', { body: 'Hello', data: 'chat?session=7_1' });
  await happens('notificationclick', { notification: { data: 'chat?session=7_1', close: () => {} } });
  expect(openWindow).toHaveBeenCalledWith('/#/chat?session=7_1');
});
