/*
 * Checks single throws of the race, with the die given by hand, and where the turn goes when
 * somebody leaves.
 */
import { expect, test } from 'vitest';
import { GOAL, isWon, type Race, walk, without } from './race';

const race = (places: number[], turn = 0): Race => ({ racers: places.map((place, index) => ({ uid: `${index}`, place })), turn, die: 0 });
const places = ({ racers }: Race) => racers.map(({ place }) => place);

test.each([
  ['walks on, and the next one throws', [0, 3], 2, [2, 3], 1],
  ['sends back whom they land on', [1, 3], 2, [3, 0], 1],
  ['throws again after a six', [0, 3], 6, [6, 3], 0],
  ['stops at the goal', [22, 3], 5, [GOAL, 3], 1],
])('a racer %s', (_, before, die, after, turn) => {
  const next = walk(race(before), die);
  // 22 + 5 is cut to 24, and only that row may count as won.
  expect([places(next), next.turn, isWon(next)]).toEqual([after, turn, after.includes(GOAL)]);
});

test('the turn stays with its racer when another leaves, and goes on when that racer leaves', () => {
  expect(without(race([1, 2, 3], 2), (uid) => uid === '0')).toMatchObject({ turn: 1 });
  // Two stay before place 2, and 2 % 2 brings the turn round to 0.
  expect(without(race([1, 2, 3], 2), (uid) => uid === '2')).toMatchObject({ turn: 0 });
});
