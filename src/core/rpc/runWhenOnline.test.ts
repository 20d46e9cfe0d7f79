/*
 * Checks how requests wait for the network, by switching the shared `isOnline` signal by hand:
 * they keep their order, retry after a loss, and are refused when replaced or when their scope
 * ends.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { isOnline } from '#platform/connection/network';
import { runWhenOnline } from './runWhenOnline';

afterEach(() => {
  isOnline.value = true;
});

test('requests wait for the network and then run in their order', async () => {
  const scope = createScope('page');
  const order: string[] = [];
  // `push` returns the new length, so the results 1 and 2 also prove the order.
  const request = (name: string) => async () => order.push(name);
  isOnline.value = false;
  const all = [runWhenOnline(request('a'), scope), runWhenOnline(request('b'), scope)];
  expect(order).toEqual([]);
  isOnline.value = true;
  expect(await Promise.all(all)).toEqual([1, 2]);
  expect(order).toEqual(['a', 'b']);
});

test('a failure counts when the network is there, and is repaired when it was lost meanwhile', async () => {
  const scope = createScope('page');
  await expect(runWhenOnline(() => Promise.reject(new Error('refused')), scope)).rejects.toThrow('refused');

  const action = vi.fn(async () => {
    if (action.mock.calls.length > 1) return 'here';
    isOnline.value = false;
    throw new Error('lost');
  });
  const result = runWhenOnline(action, scope);
  // Lets the rejection reach the catch block while the network is still gone. Were it switched on
  // in the same turn, the error would count as a real failure and be thrown.
  await Promise.resolve();
  isOnline.value = true;
  expect(await result).toBe('here');
});

test('a newer request with the same key replaces the older one, and none outlives its page', async () => {
  const scope = createScope('page');
  isOnline.value = false;
  const older = runWhenOnline(async () => 'older', scope, 'list');
  const newer = runWhenOnline(async () => 'newer', scope, 'list');
  // Code 1 is `StatusCode.cancelled`, for a replaced request as well as for a closed page.
  await expect(older).rejects.toMatchObject({ code: 1 });
  scope.end();
  await expect(newer).rejects.toMatchObject({ code: 1 });
});
