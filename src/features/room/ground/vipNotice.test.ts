/*
 * Hands `takeVipNotice` its own times, so a week passes without waiting.
 */
import { expect, test } from 'vitest';
import { vipState } from '#features/people/vip';
import { takeVipNotice } from './vipNotice';

test('rooms tell about VIP once a day, for a week', () => {
  const start = new Date(2026, 4, 1, 12).getTime();
  const on = (day: number) => takeVipNotice(start + day * 86_400_000);
  expect(on(0)).toBe(false);
  vipState.value = { ...vipState.peek(), enabled: true };
  // Day 7 is 604800 seconds after day 0, no longer below the limit.
  expect([0, 0, 1, 6, 7].map(on)).toEqual([true, false, true, true, false]);
});
