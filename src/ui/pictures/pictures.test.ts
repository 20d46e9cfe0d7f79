import { expect, test } from 'vitest';
import { drawingOf } from './drawings';
import { draw } from './plugin/draw';
import { readTable } from './plugin/table';

test('every picture of the table can be drawn', () => {
  const broken = [...readTable()].flatMap(([name, words]) => {
    try {
      return draw(words).body ? [] : [name];
    } catch (error) {
      return [`${name}: ${error}`];
    }
  });
  expect(broken).toEqual([]);
});

test('a file that names pictures brings them along, also those that a template can give', () => {
  const series = (state: 'on' | 'off') => `assets/tab/hhh_ic_28_me_${state}.png`;
  expect(drawingOf('assets/common/ic_search.webp')).toBeDefined();
  expect([series('on'), series('off')].map(drawingOf)).not.toContain(undefined);
});
