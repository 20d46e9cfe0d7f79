import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { sessionScope } from '#core/session';
import { areOffersOff, type HowOften, isDue } from '#core/store/howOften';
import { isNewUser } from '#features/account';
import { refreshCoinsQuietly } from '#features/wallet/balances';
import { ClockIn, type RewardInfo } from '#proto/clock_in/clock_in_pb';
import { showInTurn } from '#ui/overlay';

export interface CheckIn {
  readonly isDone: boolean;
  /** So many days of the row are done. */
  readonly counter: number;
  readonly rewards: readonly RewardInfo[];
  /** When the next reward waits, by the clock of this device; 0 while one does. */
  readonly opensAt: number;
}

/** How it stands with today's reward, as last heard */
export const checkIn = signal<CheckIn | undefined>(undefined);

export async function loadCheckIn(): Promise<CheckIn> {
  const session = sessionScope();
  const [{ hasClockIn }, { counter, rewardList }, { nowTime, nextOpenTime }] = await Promise.all([
    unaryCall(ClockIn.method.checkClockIn, {}, { silent: true }),
    unaryCall(ClockIn.method.getUserClockInList, { isNew: isNewUser.peek() }, { silent: true }),
    unaryCall(ClockIn.method.amethystBoxInfo, {}, { silent: true }),
  ]);
  const opensAt = nextOpenTime ? Date.now() + Number(nextOpenTime - nowTime) * 1000 : 0;
  const loaded = { isDone: hasClockIn, counter, rewards: rewardList, opensAt };
  if (!session.ended) {
    if (!checkIn.peek()) session.own(() => (checkIn.value = undefined));
    checkIn.value = loaded;
  }
  return loaded;
}

/** Takes today's reward. */
export async function claimCheckIn(): Promise<RewardInfo | undefined> {
  try {
    return (await unaryCall(ClockIn.method.clockIn, { isNew: isNewUser.peek() }, { once: true })).reward;
  } finally {
    // Also without an answer: it may have been taken all the same, or on another device.
    refreshCoinsQuietly();
    void loadCheckIn().catch(() => {});
  }
}

const onceADay: HowOften = { key: 'check_in_offered', nights: 1 };

/** Offers today's reward when the person is at home. */
export async function offerCheckIn(isHome: () => boolean): Promise<void> {
  if (areOffersOff() || !isDue(onceADay)) return;
  const { isDone, rewards } = await loadCheckIn();
  if (isDone || !rewards.length) return;
  const open = async () => (await import('./openCheckIn')).openCheckIn();
  await showInTurn(open, { ...onceADay, when: () => isHome() && !checkIn.peek()?.isDone });
}
