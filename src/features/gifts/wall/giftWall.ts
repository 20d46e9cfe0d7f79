/*
 * Holds the gifts that one person has been given, with their total and their order, as the service
 * last answered. Both the first load and a change of order go through load, which replaces items,
 * total and order together once an answer is there. Until then the former values stay.
 */
import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { GiftWallViewType, type WallItem } from '#proto/gift/rankings_pb';

/** The kinds of gifts that somebody has been given. */
export function createGiftWall(uid: bigint) {
  const state = signal<'loading' | 'ready' | 'failed'>('loading');
  const failure = signal<unknown>(undefined);
  const items = signal<readonly WallItem[]>([]);
  const total = signal(0);
  /** As the service has sorted them, which may be another order than asked for. */
  const order = signal(GiftWallViewType.VIEW_TYPE_NONE);

  // Without a wish for an order, VIEW_TYPE_NONE is sent and the answer's viewType says which one
  // was used.
  async function load({ limit = 0, by = GiftWallViewType.VIEW_TYPE_NONE } = {}): Promise<void> {
    try {
      const answer = await unaryCall(GiftSrv.method.getGiftWall, { targetUid: uid, viewType: by, limit });
      items.value = answer.itemList;
      total.value = answer.total;
      order.value = answer.viewType;
      state.value = 'ready';
    } catch (error) {
      failure.value = error;
      // A wall that is already shown stays on show when a later load fails, for example while
      // sorting.
      if (state.peek() === 'loading') state.value = 'failed';
      // The caller decides what to do with the error: the page drops it, the sort button shows it.
      throw error;
    }
  }

  return {
    state,
    failure,
    items,
    total,
    order,
    load,
    // SORT_BY_TIME asks for SORT_BY_PRICE; any other order, also VIEW_TYPE_NONE before the first
    // answer, asks for SORT_BY_TIME.
    toggleOrder: () =>
      load({ by: order.peek() === GiftWallViewType.SORT_BY_TIME ? GiftWallViewType.SORT_BY_PRICE : GiftWallViewType.SORT_BY_TIME }),
  };
}

export type GiftWall = ReturnType<typeof createGiftWall>;
