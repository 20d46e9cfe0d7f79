/*
 * Checks how many widths fit into a number of lines, with and without a closing mark that takes up
 * room only when something is left out.
 */
import { expect, test } from 'vitest';
import { countFitting } from './countFitting';

/**
 * Two need 40 + 4 + 40 = 84 of 100; a third would need 128.
 */
const five = [40, 40, 40, 40, 40];
test.each([
  ['one line', five, { width: 100, gap: 4, lines: 1 }, 2],
  ['two lines', five, { width: 100, gap: 4, lines: 2 }, 4],
  ['as many lines as they need', five, { width: 100, gap: 4, lines: 3 }, 5],
  ['a mark, which takes the last place', five, { width: 100, gap: 4, lines: 2, mark: 32 }, 3],
  ['a mark that nobody needs', five, { width: 100, gap: 4, lines: 3, mark: 32 }, 5],
  ['a mark beside the last that fits', [40, 10, 40, 40], { width: 100, gap: 4, lines: 1, mark: 32 }, 2],
  ['one that is wider than the line', [200, 40], { width: 100, gap: 4, lines: 1 }, 1],
  ['nothing', [], { width: 100, gap: 4, lines: 1 }, 0],
])('%s', (_what, widths, room, count) => {
  expect(countFitting(widths, room)).toBe(count);
});
