/*
 * Checks that each row of the table draws to a body with content, and that names written out or
 * built by a template are registered.
 */
import { expect, test } from 'vitest';
import { hasPicture } from './drawings';
import { draw } from './plugin/draw';
import { readTable } from './plugin/table';

test('every picture of the table can be drawn', () => {
  const broken = [...readTable()].flatMap(([name, words]) => {
    // Errors are caught row by row, so one failing run lists every broken name.
    try {
      return draw(words).body ? [] : [name];
    } catch (error) {
      return [`${name}: ${error}`];
    }
  });
  expect(broken).toEqual([]);
});

test('a file that names pictures brings them along, also those that a template can give', () => {
  const tag = (key: string) => `assets/tag/${key}.webp`;
  expect(hasPicture('assets/common/ic_search.webp')).toBe(true);
  expect(['cod', 'mobile_legends_rank_75', 'chess'].map((key) => hasPicture(tag(key)))).toEqual([true, true, false]);
});
