/*
 * Checks the percentage on both sides of equal strength, and that the lower limit itself gives
 * nothing.
 */
import { expect, test } from 'vitest';
import { comboOf } from './combos';

test.each([
  [2000, 2000, 100],
  [1700, 2000, 85],
  [2200, 2000, 89],
  [1600, 2000, undefined],
  [0, 0, undefined], // nobody's strength is known
])('%i beside %i fit by %s percent', (theirs, mine, percent) => {
  expect(comboOf(theirs, mine)).toBe(percent);
});
