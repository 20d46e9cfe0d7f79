/*
 * Checks the width for four shapes; the tall one is capped at a height of 194, so 194 × 0.25 =
 * 48.5, and 48.5 / 343 gives 14.1%.
 */
import { expect, test } from 'vitest';
import { fitSingleMedia } from './mediaSize';

test.each([
  ['wide', { width: 1000, height: 500 }, '100.0%'],
  ['small and wide', { width: 60, height: 20 }, '35.0%'],
  ['tall', { width: 300, height: 1200 }, '14.1%'],
  ['of unknown size', { width: 0, height: 0 }, '96.5%'],
])('a %s picture has its own proportions', (_, size, width) => expect(fitSingleMedia(size).width).toBe(width));
