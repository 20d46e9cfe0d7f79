/*
 * Checks on one selection, step after step, that a sixth id is refused and that "lane_unlimited"
 * and single ids replace each other.
 */
import { expect, test } from 'vitest';
import { createSelection } from './selection';

test('five things can be chosen, or the one that stands for all', () => {
  const { chosen, toggle } = createSelection(['a', 'b', 'c', 'd', 'e']);
  expect([toggle('f'), chosen.value.length]).toEqual([false, 5]);
  toggle('lane_unlimited');
  expect(chosen.value).toEqual(['lane_unlimited']);
  toggle('a');
  expect(chosen.value).toEqual(['a']);
});
