/*
 * Drives the tap guard and the once-at-a-time wrapper on a fake clock that stands still until a
 * test advances it, so limits can be met to the millisecond. Actions hand out their own resolve or
 * reject, which lets a test decide when a call ends.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTapGuard, onceAtATime } from './press';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a throttled action runs again only when more than a second has passed', () => {
  const guard = createTapGuard({ throttle: true });
  const action = vi.fn();
  guard.run(action);
  // The guard still refuses at exactly 1000 ms and accepts at 1001. The refused tap doesn't
  // restart the second.
  vi.advanceTimersByTime(1000);
  guard.run(action);
  expect(action).toHaveBeenCalledTimes(1);
  vi.advanceTimersByTime(1);
  guard.run(action);
  expect(action).toHaveBeenCalledTimes(2);
});

test('taps are ignored while the action runs, for five seconds at most', async () => {
  const guard = createTapGuard();
  const endings: (() => void)[] = [];
  const action = vi.fn(() => new Promise<void>((resolve) => endings.push(resolve)));
  guard.run(action);
  guard.run(action);
  await vi.advanceTimersByTimeAsync(4999);
  guard.run(action);
  expect(action).toHaveBeenCalledTimes(1);

  await vi.advanceTimersByTimeAsync(1);
  guard.run(action);
  expect(action).toHaveBeenCalledTimes(2);
  // The first call answers late; the second still runs.
  endings[0]?.();
  // Lets the first run's cleanup happen. It finds the second promise in its place and leaves it
  // there, so the guard stays busy.
  await vi.advanceTimersByTimeAsync(0);
  expect(guard.busy.value).toBe(true);
});

test('a tap made while the action ran is ignored also when a busy device hears of it afterwards', async () => {
  const guard = createTapGuard();
  const action = vi.fn(async () => {});
  const tappedAt = performance.now();
  vi.advanceTimersByTime(300);
  await guard.run(action, tappedAt);
  // The action ended at 300 ms on this clock; a tap stamped 150 lies before that and is dropped,
  // however late it is reported.
  await guard.run(action, tappedAt + 150);
  expect(action).toHaveBeenCalledTimes(1);
  await guard.run(action);
  expect(action).toHaveBeenCalledTimes(2);
});

test('a failed action reaches the caller and frees the guard', async () => {
  const guard = createTapGuard();
  await expect(guard.run(() => Promise.reject(new Error('no network')))).rejects.toThrow('no network');
  expect(guard.busy.value).toBe(false);
});

test('what must not happen twice begins anew only when the first is done, or has failed', async () => {
  const endings: (() => void)[] = [];
  const action = vi.fn(() => new Promise<void>((_, reject) => endings.push(() => reject(new Error('lost')))));
  const send = onceAtATime(action);
  const first = send();
  await vi.advanceTimersByTimeAsync(60_000);
  // Even after a minute the second caller gets the very same promise, and no new call starts.
  expect([send(), action.mock.calls.length]).toEqual([first, 1]);
  endings[0]!();
  await expect(first).rejects.toThrow('lost');
  send().catch(() => {});
  expect(action).toHaveBeenCalledTimes(2);
});
