/*
 * Moves a faked clock from 23:59 to midnight to check that seen banners count as unseen on the
 * next day, and that marking one leaves the other alone.
 */
import { expect, test, vi } from 'vitest';
import { isUnseen, markSeen } from './homeBanners';

test('a banner is seen once a day, each for itself', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 20, 23, 59) });
  const [one, other] = [{ bannerId: 1n }, { bannerId: 2n }];
  markSeen(one);
  expect([one, other].map(isUnseen)).toEqual([false, true]);
  markSeen(other);
  expect([one, other].map(isUnseen)).toEqual([false, false]);
  vi.setSystemTime(new Date(2026, 4, 21, 0, 0));
  expect([one, other].map(isUnseen)).toEqual([true, true]);
});
