/*
 * Runs isJustTyped over pairs of texts: one more character isn't enough, as the added "I" shows;
 * it must be the sign.
 */
import { expect, test } from 'vitest';
import { isJustTyped } from './useTypedSign';

test.each([
  ['see you ', 'see you @', true],
  ['see you', 'see@ you', true],
  ['@', '@@', true],
  ['see you @', 'Isee you @', false],
  ['see you @', 'see you ', false],
  ['', 'see you @', false],
])('from "%s" to "%s" a sign was typed: %s', (before, now, expected) => {
  expect(isJustTyped('@', before, now)).toBe(expected);
});
