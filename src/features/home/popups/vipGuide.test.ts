/*
 * Checks that the VIP banner comes back only after more than a week, and no more once it was seen
 * four times.
 */
import { expect, test, vi } from 'vitest';
import { isDue } from '#core/store/howOften';
import { preferenceStore } from '#core/store/settings';
import { howOften } from './vipGuide';

const WEEK_MS = 604_800_000;

test.each([
  ['never', 0, 0, true],
  ['exactly a week ago', WEEK_MS, 1, false],
  ['longer ago', WEEK_MS + 1, 3, true],
  ['often enough', WEEK_MS * 9, 4, false],
])('VIP is proposed to who has seen it %s', (_, ago, times, expected) => {
  vi.useFakeTimers({ toFake: ['Date'], now: 1_800_000_000_000 });
  // `0 && …` stays 0, so the first row stores 0 as the time.
  preferenceStore.set('show_home_banner_popup_today', ago && Date.now() - ago);
  preferenceStore.set('show_home_banner_popup_showed_time', times);
  expect(isDue(howOften)).toBe(expected);
  vi.useRealTimers();
});
