import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedInterval, setScopedTimeout } from '#core/scope';
import { track } from '#core/tracking/track';
import {
  FirstBetStateUpdatePushSchema,
  GoldenBeanApi,
  type ReportOnlineBeanTickResp,
  type SignInAutoPopupInfo,
  TierRewardStatus,
} from '#proto/kesto/activity/golden_bean_pb';

type Standing = Pick<ReportOnlineBeanTickResp, 'tiers' | 'firstBet' | 'unclaimedRewardAmount' | 'tierProgressReward' | 'tierProgressSec'>;

export const isLocked = ({ status }: Standing['tiers'][number]) => status === TierRewardStatus.TIER_REWARD_STATUS_LOCKED;
const isClaimed = ({ status }: Standing['tiers'][number]) => status === TierRewardStatus.TIER_REWARD_STATUS_CLAIMED;

/** What there is to do for beans: stay, play for the first time, or come back tomorrow. */
export function stageOf({ tiers, firstBet }: Standing): 'stay' | 'bet' | 'done' {
  if (firstBet && !firstBet.eligible && !tiers.some(isLocked)) return 'bet';
  return tiers.length && tiers.every(isClaimed) && firstBet?.claimed ? 'done' : 'stay';
}

/** How long the first round takes, so that it ends with a whole step: the rest of one that was begun, else a whole one. */
export function firstRound({ tiers, tierProgressSec }: Standing, interval: number): number {
  const needed = Number(tiers.find(isLocked)?.requiredIncrementSeconds ?? 0n);
  return Math.max(needed - Number(tierProgressSec), 0) % interval || interval;
}

/** Counts the time that the person spends in a room with the app before them; the service turns it into golden beans. */
export function createBeans(channelId: bigint, scope: Scope, isLooking = () => document.visibilityState === 'visible') {
  const standing = signal<Standing | undefined>(undefined);
  const link = signal('');
  /** A day's first beans, to be taken on their page */
  const daily = signal<SignInAutoPopupInfo | undefined>(undefined);
  const elapsed = signal(0);
  /** So many rounds have brought beans */
  const earned = signal(0);
  let interval = 60;
  let round = 60;
  let isReporting = false;
  let forgetMidnight: (() => void) | undefined;

  const failed = (what: string) => (error: unknown) => logWarn('user_bean', `${what} error: `, error);

  async function load() {
    if (elapsed.peek()) await report(); // the answer begins a new round
    const widget = await unaryCall(GoldenBeanApi.method.getOnlineGoldenBeanWidget, { channelId }, { silent: true });
    interval = Math.max(widget.tickIntervalSeconds, 1);
    round = firstRound(widget, interval);
    elapsed.value = 0;
    link.value = widget.earnH5Url;
    daily.value = widget.signInAutoPopup?.rewardAmount ? widget.signInAutoPopup : undefined;
    standing.value = widget.featureVisible ? widget : undefined;
    if (widget.featureVisible) track('show_gold_bean_widget');
    const untilReset = Number(widget.nextDailyResetUnix - widget.serverTimeUnix);
    forgetMidnight?.();
    forgetMidnight = untilReset ? setScopedTimeout(scope, () => void refresh(), Math.max(untilReset, 1) * 1000) : undefined;
  }

  const refresh = () => load().catch(failed('load widget info'));

  async function report() {
    isReporting = true;
    const staySec = elapsed.peek();
    try {
      standing.value = await unaryCall(GoldenBeanApi.method.reportOnlineBeanTick, { channelId, staySec }, { silent: true });
      earned.value += 1;
    } catch (error) {
      failed('report tick')(error);
    }
    [elapsed.value, round, isReporting] = [0, interval, false];
  }

  // Time with the app in the background doesn't count.
  function tick() {
    if (isReporting || !isLooking() || !standing.peek()?.tiers.some(isLocked)) return;
    elapsed.value += 1;
    if (elapsed.peek() >= round) void report();
  }
  setScopedInterval(scope, tick, 1000);
  subscribePush(
    FirstBetStateUpdatePushSchema,
    ({ resp }) => {
      if (resp?.firstBet && standing.peek()) standing.value = resp;
    },
    scope,
  );
  void refresh();

  return {
    standing,
    link,
    daily,
    earned,
    /** How much of the present minute is over, from 0 to 1 */
    part: computed(() => Math.min((interval - round + elapsed.value) / interval, 1)),
    refresh,
  };
}

export type Beans = ReturnType<typeof createBeans>;
