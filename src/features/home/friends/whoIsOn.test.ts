import { expect, test } from 'vitest';
import { type Attention, stripOf } from './whoIsOn';

const some = (kind: Attention['kind'], count: number) =>
  Array.from({ length: count }, (_, id) => ({ kind, id: BigInt(id + 1) }) as Attention);

test.each([
  [2, 15, 3, { room: 2, friend: 9 }],
  [0, 30, 3, { friend: 11 }],
  [12, 2, 9, { room: 2, friend: 2, followed: 3 }],
  [0, 0, 0, {}],
])('of %i rooms, %i friends and %i others home shows the best', (rooms, friends, followed, shown) => {
  const strip = stripOf(some('room', rooms), some('friend', friends), some('followed', followed));
  const counts: Record<string, number> = {};
  for (const { kind } of strip) counts[kind] = (counts[kind] ?? 0) + 1;
  expect(counts).toEqual(shown);
});
