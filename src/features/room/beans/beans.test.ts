/*
 * Checks the two pure calculations behind the bean counter, the length of the first round and the
 * stage that a person has reached, on made-up standings with one tier of 300 seconds.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { ReportOnlineBeanTickRespSchema, TierRewardStatus as Status } from '#proto/kesto/activity/golden_bean_pb';
import { firstRound, stageOf } from './beans';

const standing = (status: Status, progress = 0, firstBet = { eligible: false, claimed: false }) =>
  create(ReportOnlineBeanTickRespSchema, {
    tiers: [{ requiredIncrementSeconds: 300n, status }],
    tierProgressSec: BigInt(progress),
    firstBet,
  });

// What is missing is cut to its part of a minute: after 250 seconds 50 are missing, so 50. After
// 240 it is 60 % 60 = 0, which falls back to the whole 60.
test.each([
  [250, 50],
  [240, 60],
  [0, 60],
  [299, 1],
])('after %i of 300 seconds, the first round takes %i', (progress, seconds) => {
  expect(firstRound(standing(Status.TIER_REWARD_STATUS_LOCKED, progress), 60)).toBe(seconds);
});

test('after the time in rooms comes the first game, and then tomorrow', () => {
  expect(stageOf(standing(Status.TIER_REWARD_STATUS_LOCKED))).toBe('stay');
  expect(stageOf(standing(Status.TIER_REWARD_STATUS_CLAIMED))).toBe('bet');
  // A bet that is eligible but not yet claimed keeps the stage at 'stay', though every tier is
  // claimed.
  expect(stageOf(standing(Status.TIER_REWARD_STATUS_CLAIMED, 0, { eligible: true, claimed: false }))).toBe('stay');
  expect(stageOf(standing(Status.TIER_REWARD_STATUS_CLAIMED, 0, { eligible: true, claimed: true }))).toBe('done');
});
