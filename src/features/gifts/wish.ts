import type { GiftItem, GiftTab } from './shop';

interface Wish {
  giftId: bigint;
  tabId: bigint;
  kind: string;
}

export const idOf = (value: unknown): bigint => (/^\d+$/.test(`${value ?? ''}`) ? BigInt(`${value}`) : 0n);

/** The gift that a link wants to be chosen: {"id": "12", "tabId": "1"}, or {"type": "Lucky"} for the first one of a kind. */
export function wishOf(present: string): Wish | undefined {
  if (!present.startsWith('{')) return undefined;
  try {
    const { id, tabId, type } = JSON.parse(present) as Record<string, unknown>;
    return { giftId: idOf(id), tabId: idOf(tabId), kind: `${type ?? ''}` };
  } catch {
    return undefined;
  }
}

export function findWish({ giftId, tabId, kind }: Wish, tabs: readonly GiftTab[]): (GiftItem & { tabId: bigint }) | undefined {
  const fitting = tabs.filter(({ id, name }) => (tabId ? id === tabId : !kind || name?.defaultValue === kind));
  for (const { id, items } of fitting) {
    const item = giftId ? items.find(({ gift }) => gift.giftId === giftId) : items[0];
    if (item) return { ...item, tabId: id };
  }
  return undefined;
}
