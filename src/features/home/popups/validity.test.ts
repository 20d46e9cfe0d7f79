/*
 * Checks that a duration is cut down to whole hours or days and never rounded up.
 */
import { expect, test } from 'vitest';
import { rewardValidityText } from './validity';

const HOUR = 3_600_000;

test.each([
  [0.5 * HOUR, '0H'],
  [24 * HOUR - 60_000, '23H'],
  [24 * HOUR, '1D'],
  [47 * HOUR, '1D'],
  [72 * HOUR, '3D'],
])('%i ms are %s', (duration, text) => {
  expect(rewardValidityText(BigInt(duration))).toBe(text);
});
