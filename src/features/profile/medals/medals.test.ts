/*
 * Checks the medal helpers at their edges: where the unit of the time left changes, which level a
 * kind opens at, and how missing levels are filled in.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { expect, test, vi } from 'vitest';
import { AchievementMedalTypeItemSchema, GetUserMedalsV2RespSchema, UserAchievementMedalInfoSchema } from '#proto/profile/medals_pb';
import { currentLevel, kindOf, timeLeft } from './medals';

test('the time left is told in its largest unit', () => {
  // The clock takes milliseconds, so now is 1_000_000 in seconds, the base that left adds to.
  vi.useFakeTimers({ now: 1_000_000_000 });
  const left = (seconds: number) => Object.values(timeLeft({ end: BigInt(1_000_000 + seconds) })).join(' ');
  // With 59 seconds left the result is 'min 0' and not expired, since minutes are rounded down.
  expect([0, 59, 3599, 3600, 86_399, 86_400].map(left)).toEqual(['expired 0', 'min 0', 'min 59', 'hour 1', 'hour 23', 'day 1']);
  vi.useRealTimers();
});

/**
 * A getTime of 0n makes a level that is not yet obtained.
 */
const medal = (levelId: number, getTime = 0n): MessageInitShape<typeof UserAchievementMedalInfoSchema> => ({
  medalConfig: { type: 2, levelId },
  value: 50n,
  getTime,
});

test('a kind opens at the last level obtained, but not for the first one alone', () => {
  const kind = (...times: bigint[]) => create(AchievementMedalTypeItemSchema, { list: times.map((time, index) => medal(index + 1, time)) });
  // One obtained level still gives 0; with two, the last of them is at index 1.
  expect([kind(0n, 0n), kind(1n, 0n), kind(1n, 2n, 0n)].map(currentLevel)).toEqual([0, 0, 1]);
});

test('a tapped medal is shown among all levels of its kind, or alone when they are not known', () => {
  const tapped = create(UserAchievementMedalInfoSchema, medal(1, 9n));
  const configs = [1, 2].map((levelId) => ({ type: 2, levelId }));
  const answer = create(GetUserMedalsV2RespSchema, {
    list: [{ achievementMedalInfo: tapped }],
    achievementMedalAllConfig: { 2: { list: configs } },
  });
  // Level 2 is not in the person's list, so it is created with no getTime and takes over the 50n
  // of the tapped medal.
  expect(kindOf(tapped, answer).list.map(({ getTime, value }) => [getTime, value])).toEqual([
    [9n, 50n],
    [0n, 50n],
  ]);
  expect(kindOf(tapped, create(GetUserMedalsV2RespSchema)).list).toEqual([tapped]);
});
