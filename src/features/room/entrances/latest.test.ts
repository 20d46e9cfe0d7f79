/*
 * Lets twenty guests come at the same moment and follows whom createLatestGuests announces on a
 * faked clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestGround } from '../testing';
import { createLatestGuests } from './latest';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('after a rush nobody is announced who came half a minute ago', () => {
  const { ground, tell } = createTestGround();
  const { latest } = createLatestGuests(ground);
  const announced: bigint[] = [];
  latest.subscribe((guest) => void (guest && announced.push(guest.uid)));
  for (let uid = 1n; uid <= 20n; uid++) tell({ case: 'channelOnlineEvent', value: { event: { case: 'enter', value: { uid } } } });
  vi.advanceTimersByTime(120_000);
  // Guest 1 is shown at once, then the newest every 6 s: 20 at 6 s, down to 17 at 24 s. At 30 s
  // the rest are no longer under STALE_MS and are dropped together.
  expect(announced).toEqual([1n, 20n, 19n, 18n, 17n]);
});
