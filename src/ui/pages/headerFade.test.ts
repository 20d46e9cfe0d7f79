/*
 * Checks nextFade with a start and a distance of 56: scrolled to 86, about 0.54 is too near 0.5 to
 * count.
 */
import { expect, test } from 'vitest';
import { nextFade } from './headerFade';

test.each([
  ['not yet over the edge', 0, 56, 0],
  ['half way', 0, 84, 0.5],
  ['a step too small to see', 0.5, 86, 0.5],
  ['far below', 0.98, 200, 1],
  ['back above the top', 0.02, 0, 0],
])('a header %s', (_, before, scrolled, after) => expect(nextFade(before, scrolled, 56, 56)).toBe(after));
