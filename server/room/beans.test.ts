/*
 * Follows one person's beans from time in a room to a gift bought with them, and a newcomer's
 * single present. Time is simulated by calling the service through copies with a fixed clock,
 * while all copies write to the same database. The steps of the first test build on each other, so
 * their order and the seconds they use matter.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { GoldenBeanApi, TierRewardStatus } from '#proto/kesto/activity/golden_bean_pb';
import { openSession } from '#server/account/sessions';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { spendBeans, takeBeans } from '#server/web/beansPage';
import { beanRewardsOf, tellFirstBet } from './beans';

const service = await useService({ world: 'still' });
/**
 * The middle of the current UTC day, so that the minutes played below can't run into the next day
 * and reset the count.
 */
const noon = (Math.floor(Date.now() / 86_400_000) + 0.5) * 86_400_000;

test('time in rooms brings beans step by step, as fast as the clock goes, and gifts are bought with them', async () => {
  const { uid, room } = signedInPerson(service, {}, { room: Channel });
  const { id: channelId } = service.database.get<{ id: bigint }>("SELECT id FROM room WHERE password = '' LIMIT 1")!;
  await room.quickJoinChannel({ channelId });
  // Opens a new session at the simulated time and returns calls that see that time as now.
  function after(seconds: number) {
    const then = { ...service, now: () => noon + seconds * 1000 };
    return callAs(then, GoldenBeanApi, openSession(then, uid, 'test').accessToken);
  }
  // This first call has to come before the ticks: it only sets the moment from which time is
  // counted.
  const { tickIntervalSeconds, tiers } = await after(0).getOnlineGoldenBeanWidget({ channelId });
  expect([tickIntervalSeconds, tiers[0]!.status]).toEqual([60, TierRewardStatus.TIER_REWARD_STATUS_LOCKED]);
  // The app claims 60 seconds but only 30 have passed, so 30 count. That is a tenth of the first
  // step's 300, hence 50 of its 500 beans.
  expect(await after(30).reportOnlineBeanTick({ channelId, staySec: 60 })).toMatchObject({
    accumulatedRoomSeconds: 30n,
    tierProgressReward: 50n,
  });
  // Five ticks, each 60 seconds after the last, bring the total from 30 to 330.
  for (let seconds = 90; seconds <= 330; seconds += 60) await after(seconds).reportOnlineBeanTick({ channelId, staySec: 60 });
  const then = { ...service, now: () => noon + 330_000 };
  // A second report at the same moment adds nothing. 330 seconds complete the first step, while
  // the second needs 900 in all.
  expect(await after(330).reportOnlineBeanTick({ channelId, staySec: 60 })).toMatchObject({
    unclaimedRewardAmount: 500n,
    tiers: [{ status: TierRewardStatus.TIER_REWARD_STATUS_CLAIMABLE }, { status: TierRewardStatus.TIER_REWARD_STATUS_LOCKED }, {}, {}],
    firstBet: { eligible: false },
  });

  // Ready are the daily 300 and the first step's 500, which makes 800.
  for (const { id } of beanRewardsOf(then, uid).filter(({ isReady }) => isReady)) takeBeans(then, uid, { id });
  expect(balanceOf(service, uid, 'bean')).toBe(800n);
  expect(() => spendBeans(service, uid, { id: 1, requestId: 'a' })).toThrow('golden beans');
  moveCoins(service, { requestId: 'played', to: uid, amount: 10, reason: 'test' });
  // Paying with this reason is what counts as a first bet.
  moveCoins(service, { requestId: 'wheel', from: uid, amount: 10, reason: 'lucky wheel' });
  tellFirstBet(service, uid);
  takeBeans(then, uid, { id: `beans ${uid} first bet` });
  spendBeans(service, uid, { id: 1, requestId: 'b' });
  // 800 and the first bet's 3000 make 3800, and the gift takes 1000 of them.
  expect(balanceOf(service, uid, 'bean')).toBe(2800n);
  expect(service.database.get('SELECT item, amount FROM backpack WHERE uid = ?', [uid])).toEqual({ item: 'gift 1', amount: 1n });
});

test('newcomers get beans once', async () => {
  const { uid, token } = signedInPerson(service);
  const calls = callAs(service, GoldenBeanApi, token);
  expect((await calls.claimNewUserGoldenBeanReward({})).rewardAmount).toBe(balanceOf(service, uid, 'bean'));
  expect(await calls.claimNewUserGoldenBeanReward({})).toMatchObject({ isFinish: true, rewardAmount: 0n });
});
