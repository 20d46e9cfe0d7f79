/*
 * Checks the offered half hours, the choice nearest to a wish and the names of days, with fixed
 * local dates in place of the present.
 */
import { beforeAll, expect, test } from 'vitest';
import { setLanguage } from '#l10n';
import { bookingTimes, clockTime, closestTime, dayName } from './times';

// The names are compared as English text.
beforeAll(() => setLanguage('en'));

// At 18:45 the next half hour is number 38 of the day, 19:00, which leaves 48 - 38 = 10. From
// 19:00 on today is dropped, so two days remain and the list starts at midnight.
test.each([
  ['in the evening', new Date(2026, 0, 30, 18, 45), 3, '19:00', 10],
  ['too late for today', new Date(2026, 0, 30, 19, 5), 2, '00:00', 48],
])('half hours are offered from now on: %s', (_, now, count, first, many) => {
  const days = bookingTimes(now);
  expect(days).toHaveLength(count);
  expect(clockTime(days[0]!.times[0]!)).toBe(first);
  expect(days[0]!.times).toHaveLength(many);
  expect(clockTime(days.at(-1)!.times.at(-1)!)).toBe('23:30');
});

test('the time that lies close to the wished one is chosen', () => {
  const now = new Date(2026, 0, 30, 18, 45);
  expect(clockTime(closestTime(bookingTimes(now), new Date(2026, 0, 30, 20, 10)))).toBe('20:00');
  // This wish lies beyond the three days, so the first time is returned.
  expect(clockTime(closestTime(bookingTimes(now), new Date(2026, 1, 5, 20, 10)))).toBe('19:00');
});

test('days have names, also over the end of a month', () => {
  const now = new Date(2026, 0, 31, 12);
  // January 34 rolls over to February 3.
  expect([0, 1, 2, 3].map((days) => dayName(new Date(2026, 0, 31 + days), now))).toEqual([
    'Today',
    'Tomorrow',
    'The day after tomorrow',
    '2 - 3',
  ]);
});
