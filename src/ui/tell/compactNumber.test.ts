/*
 * Tables of inputs and expected texts pin down how each formatter rounds or cuts at the borders
 * between its units.
 */
import { expect, test } from 'vitest';
import { formatCharm, formatCompactNumber, formatFeedCount, formatPkPoints } from './compactNumber';

// The border to M lies at 999,950, where one decimal would round up to 1000K.
test.each([
  [0, '0'],
  [-7, '0'],
  [999, '999'],
  [1000, '1K'],
  [1049, '1K'],
  [1500n, '1.5K'],
  [999_949, '999.9K'],
  [999_960, '1M'],
  [12_345_678, '12.3M'],
  [2_000_000_000, '2G'],
  [1_000_000_000_000n, '1T'],
])('%s is written %s', (value, text) => expect(formatCompactNumber(value)).toBe(text));

test.each([
  [0, ''],
  [999, '999'],
  [1000, '1.0k'],
  [1999, '1.9k'],
  [2_500_000, '2.5m'],
])('%s likes are written "%s"', (value, text) => expect(formatFeedCount(value)).toBe(text));

// 12,345 is cut to 12.34k but rounded to 12.35k in a list.
test.each([
  [999, '999', '999'],
  [9999, '9999', '10.00k'],
  [10_000, '10.0k', '10.00k'],
  [12_345, '12.34k', '12.35k'],
  [999_999, '999.99k', '1000.00k'],
  [2_500_000, '2.5m', '2.50M'],
])('%s points are written %s, and %s in a list', (value, short, listed) => {
  expect(formatCharm(value)).toBe(short);
  expect(formatPkPoints(value)).toBe(listed);
});
