/*
 * Keeps the points collected for the chosen lucky mystery gift and whether they are to be
 * exchanged. Choosing such a gift loads its points; an exchange is on only while that kind of gift
 * is chosen, the person wants it and the points suffice.
 */
import { computed, signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { type Gift, GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { showRequestError } from '#ui/overlay';
import type { Choice } from './choice';

/** The points that some gifts bring to who gives them: enough of them make a great gift. */
export function createLuckyPoints(choice: Choice, scope: Scope) {
  const collected = signal<{ point: number; sum: number } | undefined>(undefined);
  const isComplete = computed(() => {
    const { point, sum } = collected.value ?? { point: 0, sum: 0 };
    // A sum of 0 never counts as complete, or 0 of 0 points would allow an exchange.
    return sum > 0 && point >= sum;
  });
  const wantsExchange = signal(false);
  const isExchanging = computed(
    () => choice.gift.value?.giftType === GiftType.GIFT_TYPE_LUCKY_MYSTERY && wantsExchange.value && isComplete.value,
  );

  async function load({ giftId, luckyPointSum: sum }: Gift): Promise<void> {
    try {
      const { point } = await unaryCall(GiftSrv.method.getLuckyMysteryPoint, { giftId }, { signal: scope.signal });
      collected.value = { point: Number(point), sum };
      // The wish may be older than the points: when loading completes them, the exchange starts
      // here and not in toggleExchange, so the count has to drop to 1 here too.
      if (isExchanging.peek()) choice.setCount(1);
    } catch (error) {
      collected.value = undefined;
      if (!scope.ended) showRequestError(error);
    }
  }
  watch(scope, () => {
    const gift = choice.gift.value;
    if (gift?.giftType === GiftType.GIFT_TYPE_LUCKY_MYSTERY) void load(gift);
  });

  return {
    collected,
    isComplete,
    isExchanging,
    load,
    /** The points are given for one gift at a time. */
    toggleExchange(): void {
      wantsExchange.value = !wantsExchange.peek();
      if (isExchanging.peek()) choice.setCount(1);
    },
  };
}

export type LuckyPoints = ReturnType<typeof createLuckyPoints>;
