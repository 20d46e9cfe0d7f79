import { runInNewContext } from 'node:vm';
import { expect, test, vi } from 'vitest';
import worker from '../../public/sw.js?raw';

test.each([
  [['hidden', 'hidden'], 1],
  [['hidden', 'visible'], 0],
])('with the tabs %j the device tells %i times', async (tabs, times) => {
  const listeners: Record<string, (event: object) => void> = {};
  const showNotification = vi.fn();
  const self = {
    addEventListener: (name: string, listen: (event: object) => void) => (listeners[name] = listen),
    clients: { matchAll: async () => tabs.map((visibilityState) => ({ visibilityState })) },
    registration: { showNotification },
  };
  runInNewContext(worker, { self });
  await new Promise((waitUntil) => listeners.message!({ data: { notice: { title: 'Ben' } }, waitUntil }));
  expect(showNotification).toHaveBeenCalledTimes(times);
});
