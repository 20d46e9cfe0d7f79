/*
 * Checks when a newcomer's remaining seconds count as run out: at zero, above the full duration,
 * or once enough time has passed.
 */
import { expect, test } from 'vitest';
import { isNewUserExpired } from './newcomers';

test.each([
  ['nothing left', 0, 50, true],
  ['more than there is', 700, 50, true],
  ['time left', 100, 50, false],
  ['time that has run out since', 100, 150, true],
])('somebody with %s', (_, expiredAfter, secondsAgo, expected) => {
  expect(isNewUserExpired({ expiredAfter, newUserDuration: 600, fetchedAt: 0 }, secondsAgo * 1000)).toBe(expected);
});
