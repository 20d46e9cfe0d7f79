/*
 * Fixes how two formatters shorten counts; the first takes bigints too and writes negatives as 0.
 */
import { expect, test } from 'vitest';
import { formatCompactNumber, formatFeedCount } from './compactNumber';

test.each([
  [0, '0'],
  [-7, '0'],
  [999, '999'],
  [1000, '1K'],
  [1049, '1K'],
  [1500n, '1.5K'],
  [999_999, '1000K'],
  [12_345_678, '12.3M'],
  [2_000_000_000, '2G'],
  [1_000_000_000_000n, '1T'],
])('%s is written %s', (value, text) => expect(formatCompactNumber(value)).toBe(text));

// Digits are cut, not rounded: 1999 gives 1.9k. Zero gives no text.
test.each([
  [0, ''],
  [999, '999'],
  [1000, '1.0k'],
  [1999, '1.9k'],
  [2_500_000, '2.5m'],
])('%s likes are written "%s"', (value, text) => expect(formatFeedCount(value)).toBe(text));
