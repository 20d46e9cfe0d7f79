/*
 * Tests the daily rewards across made-up days, and the box that follows the same calendar. Both
 * tests use one service but a person each, so their rows don't mix.
 */
import { expect, test } from 'vitest';
import { ClockIn, RewardType } from '#proto/clock_in/clock_in_pb';
import { openSession } from '#server/account/sessions';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';

const service = await useService({ world: 'none' });
const DAY_MS = 86_400_000;

test('each day in a row brings its own reward, once, and who misses a day begins anew', async () => {
  const { uid } = signedInPerson(service);
  // The middle of today's UTC day, so that shifting by whole days stays far from midnight.
  const noon = (Math.floor(Date.now() / DAY_MS) + 0.5) * DAY_MS;
  // Only the clock differs in this copy; the database is shared. Each call opens its session by
  // the shifted clock.
  function onDay(day: number) {
    const then = { ...service, now: () => noon + day * DAY_MS };
    return callAs(then, ClockIn, openSession(then, uid, 'test').accessToken);
  }
  const standing = async (day: number) => {
    const [{ hasClockIn }, { counter }] = await Promise.all([onDay(day).checkClockIn({}), onDay(day).getUserClockInList({})]);
    return [hasClockIn, counter];
  };
  const { rewardList } = await onDay(0).getUserClockInList({});
  expect(rewardList).toHaveLength(7);
  for (const day of [0, 1, 2]) {
    expect(await standing(day)).toEqual([false, day]);
    expect((await onDay(day).clockIn({})).reward).toEqual(rewardList[day]);
    expect(await standing(day)).toEqual([true, day + 1]);
  }
  await expect(onDay(2).clockIn({})).rejects.toThrow('already');
  // Day 0 brought 5 coins and day 2 brought 10; the refused second try added nothing. Day 1
  // brought the two gifts below.
  expect(balanceOf(service, uid)).toBe(15n);
  expect(service.database.get('SELECT amount FROM backpack WHERE uid = ?', [uid])).toEqual({ amount: 2n });

  // Day 3 was missed, so the row that ended on day 2 no longer counts.
  expect(await standing(4)).toEqual([false, 0]);
  for (let day = 4; day < 11; day++) await onDay(day).clockIn({});
  // Days 4 to 10 are seven in a row: the counter shows 7 while the last is today's, and 0 the next
  // day, when the first reward comes round again.
  expect(await standing(10)).toEqual([true, 7]);
  expect(await standing(11)).toEqual([false, 0]);
  expect((await onDay(11).clockIn({})).reward?.items[0]?.rewardType).toBe(RewardType.COIN);
});

test('the box opens again at midnight', async () => {
  const { token } = signedInPerson(service);
  const calls = callAs(service, ClockIn, token);
  expect((await calls.amethystBoxInfo({})).nextOpenTime).toBe(0n);
  await calls.clockIn({});
  const { nowTime, nextOpenTime } = await calls.amethystBoxInfo({});
  expect(Number(nextOpenTime - nowTime)).toBeLessThanOrEqual(86_400);
  expect(nextOpenTime % 86_400n).toBe(0n);
});
