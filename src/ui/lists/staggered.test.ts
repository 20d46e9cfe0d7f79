/*
 * Checks which column each item goes to, and how the bands of a longer list join.
 */
import { expect, test } from 'vitest';
import { staggered } from './staggered';

const itemsOf = (heights: number[]) => staggered(heights, (height) => height).map(({ columns }) => columns.map(({ items }) => items));

test('each stands where a column ends higher, the first where both do', () => {
  // After 1 on the left, the right column reaches only 0.53 and then 0.86 with its gaps, still
  // less than 1.03, so it takes the rest.
  expect(itemsOf([1, 0.5, 0.3, 0.4])).toEqual([[[1], [0.5, 0.3, 0.4]]]);
  expect(itemsOf([1, 1, 2])).toEqual([[[1, 2], [1]]]);
});

test('the next band goes on where each column has ended, and more change nothing above', () => {
  const heights = [3, 1, 1, 1, 1, 1, 1, 1];
  const [first, second] = staggered([...heights, 1, 1], (height) => height);
  expect(first).toEqual(staggered(heights, (height) => height)[0]);
  // 3 + 1 + 1 beside five times 1: the left one has two gaps less.
  expect(first!.columns.map(({ items }) => items.length)).toEqual([3, 5]);
  // Measured from the deeper right column: equal heights, but 5 - 3 = 2 gaps on the left.
  expect(second!.columns.map(({ lift }) => lift)).toEqual([
    { height: 0, count: 2 },
    { height: 0, count: 0 },
  ]);
});
