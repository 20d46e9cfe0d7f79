/*
 * Checks that takeOff holds back callers beyond ten and lets them go on in the order they asked.
 */
import { expect, test } from 'vitest';
import { createScope } from '#core/scope';
import { takeOff } from './flightSlots';

test('the eleventh gift waits until one has landed, and a place is given back once', async () => {
  const scope = createScope('flights');
  const landings = await Promise.all(Array.from({ length: 10 }, () => takeOff(scope)));
  const started: number[] = [];
  for (const number of [11, 12]) void takeOff(scope).then(() => started.push(number));
  const settle = () => new Promise((resolve) => setTimeout(resolve));
  await settle();
  expect(started).toEqual([]);
  landings[0]!();
  // A repeated landing must not wake gift 12 too: one place freed lets one waiter go.
  landings[0]!();
  await settle();
  expect(started).toEqual([11]);
  scope.end();
  await settle();
  expect(started).toEqual([11, 12]);
});
