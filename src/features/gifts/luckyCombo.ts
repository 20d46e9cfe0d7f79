import { computed, signal } from '@preact/signals';
import { logInfo } from '#core/log';
import { countLoad, noteGiftSent } from '#core/roomLoad';
import { type Scope, setScopedInterval } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { track } from '#core/tracking/track';
import type { ComboEffectTier, Gift } from '#proto/gift/gift_pb';
import type { GivingBackCoinsMysteryGiftV2Resp } from '#proto/gift/mystery_gifts_pb';
import type { GiftSendStatus } from './failures';

const TICK_MS = 100;
const HIGHEST_LEVEL = 6;

/** What is given again with each tap. */
export interface LuckyWish {
  gift: Gift;
  amount: number;
  receivers: readonly bigint[];
  comboId: string;
}
export type SendLucky = (wish: LuckyWish) => Promise<{ status: GiftSendStatus; answer?: GivingBackCoinsMysteryGiftV2Resp }>;

/** The level that so many gifts in a row reach: that of the last tier passed, or the present one before the first. */
export function matchLevel(tiers: readonly ComboEffectTier[], total: number, present: number): number {
  const passed = tiers
    .filter(({ tierLevel, requiredSendCount }) => tierLevel >= 1 && requiredSendCount <= total)
    .sort((one, other) => one.requiredSendCount - other.requiredSendCount);
  return Math.min(Math.max(passed.at(-1)?.tierLevel ?? present, 1), HIGHEST_LEVEL);
}

/** The same lucky gift again and again, as long as the service leaves the window open. */
export function createLuckyCombo(channelId: bigint, scope: Scope, send: SendLucky) {
  const running = signal<{ wish: LuckyWish; total: number; level: number; endsAt: number } | undefined>(undefined);
  const now = signal(Date.now());
  const remainingMs = computed(() => Math.max(0, (running.value?.endsAt ?? 0) - now.value));
  let stopTicking = () => {};
  let isSending = false;
  /** A tap made before this moment has waited behind a sending. */
  let dropUntil = 0;

  function end(): void {
    stopTicking();
    const combo = running.peek();
    if (!combo) return;
    logInfo('gifts', `luckyCombo reset comboId=${combo.wish.comboId} total=${combo.total} remainMs=${remainingMs.peek()}`);
    running.value = undefined;
    track('end_lucky_gift_combo', { room_id: Number(channelId), amount: combo.total, item_id: Number(combo.wish.gift.giftId) });
  }

  /** Counts what the service has taken, and waits for more. */
  function goOn(wish: LuckyWish, { comboId, comboCount, comboExpireAt, gift }: GivingBackCoinsMysteryGiftV2Resp): void {
    const endsAt = onThisClock(Number(comboExpireAt));
    if (endsAt <= Date.now()) return;
    if (running.peek()?.wish.comboId !== wish.comboId) end(); // this one is a row of its own
    const earlier = running.peek();
    const total = (earlier?.total ?? 0) + comboCount;
    const tiers = wish.gift.comboEffectTiers.length ? wish.gift.comboEffectTiers : (gift?.comboEffectTiers ?? []);
    now.value = Date.now();
    running.value = { wish: { ...wish, comboId }, total, level: matchLevel(tiers, total, earlier?.level ?? 1), endsAt };
    const remainMs = remainingMs.peek();
    logInfo(
      'gifts',
      `luckyCombo update giftId=${wish.gift.giftId} comboId=${comboId} total=${total} remainMs=${remainMs} incoming=${comboCount}`,
    );
    stopTicking();
    stopTicking = setScopedInterval(
      scope,
      () => {
        now.value = Date.now();
        if (!remainingMs.peek()) end();
      },
      TICK_MS,
    );
  }

  async function give(wish: LuckyWish): Promise<GiftSendStatus> {
    const begin = performance.now();
    isSending = true;
    try {
      const { status, answer } = await send(wish);
      noteGiftSent(performance.now() - begin, status === 'success' ? 'sent' : status === 'network_error' ? 'lost' : 'refused');
      if (answer && !scope.ended) goOn(wish, answer);
      return status;
    } finally {
      isSending = false;
      dropUntil = performance.now();
    }
  }

  return {
    running,
    remainingMs,
    give,
    end,
    /** One more of the same. `at` is the time stamp of the tap. */
    async tap(at: number): Promise<void> {
      const wish = running.peek()?.wish;
      if (isSending) return countLoad('comboDropInflight');
      if (at <= dropUntil) return countLoad('comboDropQueued');
      if (wish) await give(wish);
    },
  };
}

export type LuckyCombo = ReturnType<typeof createLuckyCombo>;
