/*
 * Checks that an application ends by the service's clock. That clock stands five minutes behind
 * the phone's, so by the phone's time alone the entry would have expired on arrival.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setServerTime } from '#core/serverClock';
import { createTestGround } from '../../testing';
import { createWaitList } from './waitList';

const service = (ms: number) => new Date(ms).toUTCString();
beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  // Sets the offset back to none, so it does not leak into later tests.
  setServerTime(service(Date.now()), Date.now());
  vi.useRealTimers();
});

test('who asks for a seat waits as long as the service says, whatever the clock of this phone', () => {
  const { ground, tell } = createTestGround();
  const there = Date.now() - 300_000;
  setServerTime(service(there), Date.now());
  const { all } = createWaitList(ground);
  tell({ case: 'channelWaitMic', value: { change: { case: 'join', value: { uid: 7n, expireAt: BigInt(there + 60_000) } } } });
  // The entry has 60 seconds: it is there after 50 and gone after 70. The margins absorb the
  // milliseconds that `toUTCString` drops.
  vi.advanceTimersByTime(50_000);
  expect(all.value).toHaveLength(1);
  vi.advanceTimersByTime(20_000);
  expect(all.value).toEqual([]);
});
