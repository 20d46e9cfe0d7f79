/*
 * Checks how the chat's lines move, frame by frame, from those shown to those wanted.
 */
import { expect, test } from 'vitest';
import { nextLines } from './flow';

const lines = (...keys: number[]) => keys.map((key) => ({ key, content: { case: 'system' as const, value: `${key}` } }));
const keysOf = (shown: ReturnType<typeof nextLines>) => shown.map(({ key }) => key);

// Columns are shown, wanted and next. In the burst, 6, 7 and 8 are new but only 6 and 7 may come;
// 1 to 7 are then cut to the last six, as many as are wanted.
test.each([
  ['a burst comes two by two', [1, 2, 3, 4, 5], [3, 4, 5, 6, 7, 8], [2, 3, 4, 5, 6, 7]],
  ['what was never seen is passed over', [1, 2, 3, 4], [21, 22, 23, 24], [3, 4, 21, 22]],
  ['a single line comes at once', [1, 2, 3], [2, 3, 4], [2, 3, 4]],
  ['the first lines come together', [], [1, 2, 3, 4], [1, 2, 3, 4]],
  ['earlier lines come at once, above the others', [9], [1, 2, 3, 4, 9], [1, 2, 3, 4, 9]],
  ['a closed chat is empty at once', [1, 2, 3, 4], [5], [5]],
])('%s', (_, shown, wanted, next) => {
  expect(keysOf(nextLines(lines(...shown), lines(...wanted)))).toEqual(next);
});

test('it ends with all that is wanted', () => {
  const wanted = lines(11, 12, 13, 14, 15);
  let shown: ReturnType<typeof nextLines> = lines(1, 2, 3, 4, 5);
  for (let frame = 0; frame < 3; frame++) shown = nextLines(shown, wanted);
  // The third frame has only 15 left to add, so the wanted array itself is returned, hence toBe.
  expect(shown).toBe(wanted);
});
