/*
 * Works out which golden beans somebody has earned and reports this to the app. Ticks from the app
 * pass through count, which adds time to the person's row for the day; beanRewardsOf turns that
 * time and the payments into rewards, and standingOf shapes them for the app. Whether a reward is
 * taken isn't stored here: a payment whose request id is the reward's id is the record of it.
 * Except for the newcomers' present, this code only shows what is ready and pays nothing out.
 */
import { DAY_MS } from '#core/clock';
import { FirstBetStateUpdatePushSchema, GoldenBeanApi, SignInAutoPopupKind, TierRewardStatus } from '#proto/kesto/activity/golden_bean_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { isNew } from '#server/profile/people';
import { hasMoved, moveCoins } from '#server/wallet/wallet';
import { webLink } from '#server/web/webLink';
import { needPresence } from './rights';

const { SIGN_IN_AUTO_POPUP_KIND_SEVEN_DAY: SEVEN_DAY, SIGN_IN_AUTO_POPUP_KIND_NORMAL: NORMAL } = SignInAutoPopupKind;

/** The time in rooms that each step of a day takes, and what it brings. */
const steps = [
  { minutes: 5, beans: 500 },
  { minutes: 10, beans: 1000 },
  { minutes: 15, beans: 1500 },
  { minutes: 30, beans: 3000 },
] as const;
const FIRST_BET = 3000;
const NEWCOMER = 2000;
const DAILY = 300;
/** The app reports so often. */
const TICK_S = 60;
const CHAT_ROOMS = 101;

/**
 * Days are counted from the epoch, so they turn at midnight UTC.
 */
const dayOf = ({ now }: Service): number => Math.floor(now() / DAY_MS);
/**
 * A row left from an earlier day doesn't match and counts as 0, so nothing has to reset the time
 * at midnight.
 */
const secondsToday = (service: Service, uid: bigint): number =>
  Number(
    service.database.get<{ seconds: bigint }>('SELECT seconds FROM bean_time WHERE uid = ? AND day = ?', [uid, dayOf(service)])?.seconds ??
      0,
  );
const hasBet = ({ database }: Service, uid: bigint): boolean =>
  database.get("SELECT 1 FROM payment WHERE from_uid = ? AND reason = 'lucky wheel'", [uid]) !== undefined;

/** Something that brings beans: what it is called in the payments, and whether it can be taken now. */
export interface BeanReward {
  /**
   * Doubles as the request id of the payment. If its form changes, rewards already taken look
   * untaken and can be taken again.
   */
  readonly id: string;
  readonly beans: number;
  /**
   * False once the reward is taken, so it can be summed or offered without looking at isTaken.
   */
  readonly isReady: boolean;
  readonly isTaken: boolean;
  /**
   * Minutes needed since the start of the day, not those of the single step; absent for rewards
   * that don't depend on time.
   */
  readonly minutes?: number;
}

/**
 * The order is fixed: the daily reward first, then the steps, the first bet last. standingOf and
 * the widget pick them by position.
 */
export function beanRewardsOf(service: Service, uid: bigint): BeanReward[] {
  const [day, seconds] = [dayOf(service), secondsToday(service, uid)];
  const reward = (id: string, beans: number, isReady: boolean, minutes?: number): BeanReward => {
    const isTaken = hasMoved(service, id);
    return { id, beans, isReady: isReady && !isTaken, isTaken, ...(minutes && { minutes }) };
  };
  let needed = 0;
  return [
    reward(`beans ${uid} ${day} come`, DAILY, true),
    ...steps.map(({ minutes, beans }, index) => {
      // Steps add up: 5, 10, 15 and 30 minutes are reached after 5, 15, 30 and 60 minutes in all.
      needed += minutes;
      return reward(`beans ${uid} ${day} ${index}`, beans, seconds >= needed * 60, needed);
    }),
    reward(`beans ${uid} first bet`, FIRST_BET, hasBet(service, uid)),
  ];
}

/**
 * Pass the reward's own id as requestId, or hasMoved won't find the payment and the reward stays
 * open.
 */
export const giveBeans = (service: Service, uid: bigint, requestId: string, amount: number): void =>
  moveCoins(service, { requestId, to: uid, amount, currency: 'bean', reason: 'beans' });

/** How far somebody has come today. */
function standingOf(service: Service, uid: bigint) {
  const seconds = secondsToday(service, uid);
  // The daily reward is left out here and the first bet taken off the end, so that what remains
  // lines up with steps by index.
  const [, ...rewards] = beanRewardsOf(service, uid);
  const firstBet = rewards.pop()!;
  const tiers = rewards.map(({ beans, isReady, isTaken }, index) => ({
    tierId: BigInt(index + 1),
    tierIndex: index,
    requiredIncrementSeconds: BigInt(steps[index]!.minutes * 60),
    rewardAmount: BigInt(beans),
    status: isTaken
      ? TierRewardStatus.TIER_REWARD_STATUS_CLAIMED
      : isReady
        ? TierRewardStatus.TIER_REWARD_STATUS_CLAIMABLE
        : TierRewardStatus.TIER_REWARD_STATUS_LOCKED,
  }));
  // Needed time rises from step to step, so the first locked tier is the one in progress; -1 means
  // that all are reached.
  const next = tiers.findIndex(({ status }) => status === TierRewardStatus.TIER_REWARD_STATUS_LOCKED);
  // Seconds used up by the finished steps. Without the max, a next of -1 would make slice drop
  // just the last step instead of giving none.
  const before = steps.slice(0, Math.max(next, 0)).reduce((sum, { minutes }) => sum + minutes * 60, 0);
  const progress = next < 0 ? 0 : seconds - before;
  // After 450 seconds the second step is in progress: 300 are used up, 150 of its 600 are done,
  // and so 250 of its 1000 beans show. The unclaimed amount doesn't include the daily reward.
  return {
    accumulatedRoomSeconds: BigInt(seconds),
    unclaimedRewardAmount: BigInt([...rewards, firstBet].reduce((sum, { beans, isReady }) => sum + (isReady ? beans : 0), 0)),
    tiers,
    firstBet: { eligible: firstBet.isReady || firstBet.isTaken, claimed: firstBet.isTaken, rewardAmount: BigInt(FIRST_BET) },
    tierProgressSec: BigInt(progress),
    tierProgressReward: next < 0 ? 0n : BigInt(Math.floor((steps[next]!.beans * progress) / (steps[next]!.minutes * 60))),
  };
}

/** Counts time in a room, never more than has passed since it was last counted. */
function count(service: Service, uid: bigint, stay: number): void {
  const { database, now } = service;
  // A first call only stores the moment, with 0 seconds. Later ones add the smallest of the
  // reported stay, the time since counted_at and two ticks, but never less than 0, even if the
  // clock went back. The expressions read the row as it was before the update, so a new day is
  // noticed and starts from 0. As counted_at moves each time, no stretch counts twice.
  database.run(
    `INSERT INTO bean_time (uid, day, seconds, counted_at) VALUES (?1, ?2, 0, ?3)
     ON CONFLICT DO UPDATE SET seconds = iif(day = ?2, seconds, 0) + max(min(?4, (?3 - counted_at) / 1000), 0), day = ?2, counted_at = ?3`,
    [uid, dayOf(service), now(), Math.min(stay, 2 * TICK_S)],
  );
}

/** Whoever plays for the first time sees at once that a reward waits. */
export const tellFirstBet = (service: Service, uid: bigint): void =>
  void service.pushToUser(uid, FirstBetStateUpdatePushSchema, { resp: standingOf(service, uid) });

export const forgetBeans = ({ database }: Service, uid: bigint): void => void database.run('DELETE FROM bean_time WHERE uid = ?', [uid]);

export function routes(router: Router, service: Service) {
  router.rpc(GoldenBeanApi.method.getOnlineGoldenBeanWidget, ({ channelId }, context) => {
    const uid = callerOf(context);
    if (channelId) {
      needPresence(service, channelId, uid);
      // A stay of 0 adds nothing but moves counted_at to now, so the next tick can't claim time
      // from before the widget was opened.
      count(service, uid, 0);
    }
    const earnH5Url = webLink('/omcCommonality/beans/?fullScreen=0&claim=1');
    const isDailyOpen = beanRewardsOf(service, uid)[0]!.isReady;
    return {
      ...standingOf(service, uid),
      tickIntervalSeconds: TICK_S,
      featureVisible: true,
      earnH5Url,
      signInAutoPopup: isDailyOpen
        ? { kind: isNew(service, uid) ? SEVEN_DAY : NORMAL, rewardAmount: BigInt(DAILY), url: earnH5Url }
        : undefined,
      nextDailyResetUnix: BigInt(((dayOf(service) + 1) * DAY_MS) / 1000),
      serverTimeUnix: BigInt(Math.floor(service.now() / 1000)),
    };
  });

  router.rpc(GoldenBeanApi.method.reportOnlineBeanTick, ({ channelId, staySec }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    // The app's staySec is just an upper bound; count limits it by the server's clock.
    count(service, uid, staySec);
    return standingOf(service, uid);
  });

  // A first present, which leads newcomers into a room of their own.
  router.rpc(GoldenBeanApi.method.claimNewUserGoldenBeanReward, (_request, context) => {
    const uid = callerOf(context);
    // Without a day in the id, this reward can be had once ever and not once a day.
    const requestId = `beans ${uid} newcomer`;
    if (!isNew(service, uid) || hasMoved(service, requestId)) return { isFinish: true };
    giveBeans(service, uid, requestId, NEWCOMER);
    return { rewardAmount: BigInt(NEWCOMER), tabId: CHAT_ROOMS };
  });
}
