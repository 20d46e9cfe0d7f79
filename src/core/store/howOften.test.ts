/*
 * Asks `takeTurn` at eight growing moments and keeps those at which it agreed, so each row shows
 * one rule as a list of times. Every yes is stored and shapes the later answers, which is why the
 * moments must stay in order.
 */
import { expect, test } from 'vitest';
import { type HowOften, isDue, takeTurn } from './howOften';
import { preferenceStore } from './settings';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
/**
 * Half an hour before midnight: `HOUR` later is already the next day, `10 * MINUTE` is not.
 */
const evening = new Date(2026, 4, 20, 23, 30).getTime();

// With `dayKey` the 24 hours run from the first showing, so 24 h is free again; without it they
// run from the second at 10 min, so only 25 h is.
test.each<[string, Omit<HowOften, 'key'>, number[]]>([
  ['within the hour', { every: HOUR }, [0, HOUR + 1, 2 * HOUR + 2, 20 * HOUR, 24 * HOUR]],
  ['twice on one day', { nights: 1 }, [0, HOUR, 25 * HOUR]],
  ['on the next day', { nights: 2 }, [0, 25 * HOUR]],
  ['more than twice a day, from the first', { perDay: 2, dayKey: 'day' }, [0, 10 * MINUTE, 24 * HOUR, 25 * HOUR]],
  ['more than twice in a row', { perDay: 2 }, [0, 10 * MINUTE, 25 * HOUR]],
  ['more than three times', { inAll: 3 }, [0, 10 * MINUTE, HOUR]],
])('nothing comes %s', (name, rule, expected) => {
  const howOften = { ...rule, key: name, dayKey: rule.dayKey && `${name}_day` };
  const asked = [0, 10 * MINUTE, HOUR, HOUR + 1, 2 * HOUR + 2, 20 * HOUR, 24 * HOUR, 25 * HOUR];
  expect(asked.filter((after) => takeTurn(howOften, evening + after))).toEqual(expected);
});

test.each([
  ['seconds', 1000],
  ['milliseconds', 1],
  ['microseconds', 1 / 1000],
])('what a device has kept in %s keeps counting', (unit, length) => {
  const rule: HowOften = { key: unit, every: HOUR, inAll: 2, countKey: `${unit}_times`, ofDevice: true };
  preferenceStore.set(unit, Math.floor(evening / length));
  preferenceStore.set(`${unit}_times`, 1);
  expect([isDue(rule, evening + HOUR - 1000), isDue(rule, evening + HOUR + 1000)]).toEqual([false, true]);
  takeTurn(rule, evening + 2 * HOUR);
  expect(isDue(rule, evening + 9 * HOUR)).toBe(false);
});
