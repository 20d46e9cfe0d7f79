/*
 * Checks that today and yesterday go by the calendar, and that older visits are grouped under 2, 3
 * or 7 days.
 */
import { beforeAll, expect, test } from 'vitest';
import { setLanguage } from '#l10n';
import { recentVisitLabel } from './visits';

beforeAll(() => setLanguage('en'));

const now = new Date(2026, 4, 20, 9, 0).getTime();
/**
 * Gives seconds, as `recentVisitLabel` expects for a visit, while `now` is in milliseconds.
 */
const at = (day: number, hour: number, minute = 0) => BigInt(new Date(2026, 4, day, hour, minute).getTime() / 1000);

test.each([
  { visit: at(20, 0, 5), label: 'Today' },
  { visit: at(19, 0, 5), label: 'Yesterday' },
  { visit: at(18, 23), label: '2 days ago' },
  { visit: at(15, 8), label: '3 days ago' },
  { visit: at(10, 8), label: '7 days ago' },
])('a visit is remembered as "$label"', ({ visit, label }) => {
  expect(recentVisitLabel(visit, now)).toBe(label);
});
