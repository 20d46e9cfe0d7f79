import { expect, test } from 'vitest';
import { ludo, type Race, walk } from './ludo';

const GOAL = 24;
const race = (places: number[], turn = 0): Race => ({
  goal: GOAL,
  racers: places.map((place, index) => ({ uid: `${index}`, place })),
  turn,
  die: 0,
  until: 0,
});
const places = ({ racers }: Race) => racers.map(({ place }) => place);

test.each([
  ['walks on, and the next one throws', [0, 3], 2, [2, 3], 1],
  ['sends back whom they land on', [1, 3], 2, [3, 0], 1],
  ['throws again after a six', [0, 3], 6, [6, 3], 0],
  ['stops at the goal', [22, 3], 5, [GOAL, 3], 1],
])('a racer %s', (_, before, die, after, turn) => {
  const next = walk(race(before), die, 0);
  expect([places(next), next.turn, ludo.ranking(next) !== undefined]).toEqual([after, turn, after.includes(GOAL)]);
});

test('the turn stays with its racer when another leaves, and goes on when that racer leaves', () => {
  expect(ludo.without(race([1, 2, 3], 2), (uid) => uid === '0', 0)).toMatchObject({ turn: 1 });
  expect(ludo.without(race([1, 2, 3], 2), (uid) => uid === '2', 0)).toMatchObject({ turn: 0 });
});
