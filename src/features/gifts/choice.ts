import { computed, signal } from '@preact/signals';
import { GiftPayType } from '#proto/gift/enums_pb';
import type { Gift } from '#proto/gift/gift_pb';
import { BACKPACK } from './shop';

/** What the person has chosen to give, and how many to each. It is there again when the panel opens anew. */
export function createChoice(beforeChange: () => void) {
  const tabId = signal<bigint | undefined>(undefined);
  const gift = signal<Gift | undefined>(undefined);
  const counts = signal<readonly number[]>([]);
  const count = signal(1);
  /** How many people are chosen in the open panel */
  const receivers = signal(0);

  return {
    tabId,
    gift,
    receivers,
    /** How much giving this would put into a treasure box: its price in coins, also of what a backpack holds. */
    worth: computed(() => (gift.value?.payType === GiftPayType.COIN ? gift.value.price * count.value * receivers.value : 0)),
    /** The counts to choose from. */
    counts,
    count,
    isOwned: computed(() => tabId.value === BACKPACK),

    /** `most` is how many the person has. */
    select(next: Gift, tab: bigint, most = Number.POSITIVE_INFINITY): void {
      const now = gift.peek();
      if (now?.giftId === next.giftId && now.version === next.version && tabId.peek() === tab) return;
      beforeChange();
      tabId.value = tab;
      gift.value = next;
      counts.value = next.multiPreset.map((preset) => preset.count).filter((preset) => preset < most);
      count.value = counts.peek()[0] ?? 1;
    },
    setCount(next: number): void {
      if (next === count.peek()) return;
      beforeChange();
      count.value = next;
    },
    clear(): void {
      beforeChange();
      gift.value = undefined;
      counts.value = [];
      count.value = 1;
    },
  };
}

export type Choice = ReturnType<typeof createChoice>;
