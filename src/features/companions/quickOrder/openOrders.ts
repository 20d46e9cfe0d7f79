import { logError } from '#core/log';
import type { OpenPage } from '#core/pages';
import { subscribePush } from '#core/push';
import { ServiceError, unaryCall } from '#core/rpc';
import { setScopedInterval } from '#core/scope';
import { isForeground } from '#platform/foreground';
import {
  FlashOrderGameType,
  FlashOrderOfferStatus,
  FlashOrderService,
  type GetFlashOrderRespOrder,
} from '#proto/gameaccompany/flashorder/flashorder_pb';
import { AccompanyAuditStatusPushSchema } from '#proto/gameaccompany/order_pb';
import { createPagedList } from '#ui/lists/pagedList';

export type OpenOrder = GetFlashOrderRespOrder;

export const isHostOrder = ({ order }: OpenOrder): boolean =>
  order?.gameType === FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB_ORDER_CHANNEL;

/** Whether a companion can still take an order, has done so, or comes too late. */
export function offerState({ offerStatus }: OpenOrder): 'available' | 'ordered' | 'expire' {
  if (offerStatus === FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_PENDING) return 'available';
  return offerStatus === FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_SUCCESS ? 'ordered' : 'expire';
}

/** Quick orders are for one game, and this companion is hired for others. */
export const isOfOtherGame = (error: unknown): error is ServiceError => error instanceof ServiceError && error.reason === 'SKILL_MISSING';

/** Customers are told that somebody answers within half a minute. */
const LOOK_MS = 3000;

/** What customers wish for now, for companions who are free: it is looked at as long as the person sees it. */
export function createOpenOrders(gameType: FlashOrderGameType, { scope, isOnTop }: OpenPage) {
  const load = async () => ({
    items: (await unaryCall(FlashOrderService.method.getMatchingFlashOrder, { gameType }, { silent: true })).orders,
  });
  const list = createPagedList<OpenOrder>({ keyOf: ({ order }) => order!.orderId, load });
  async function look() {
    if (!isForeground.peek() || !isOnTop.peek() || list.state.peek() !== 'ready') return;
    const before = list.items.peek();
    const { items } = await load().catch(() => ({ items: before }));
    if (list.items.peek() === before) list.items.value = items; // else an order was taken meanwhile
  }
  setScopedInterval(scope, () => void look(), LOOK_MS);
  subscribePush(AccompanyAuditStatusPushSchema, list.refresh, scope); // who is hired for the game of quick orders sees them
  const change = (orderId: string, next: (order: OpenOrder) => OpenOrder) => {
    list.items.value = list.items.peek().map((item) => (item.order?.orderId === orderId ? next(item) : item));
  };

  /** Offers to play. The customer then chooses among all who have offered. */
  async function take(orderId: string): Promise<void> {
    try {
      const { order } = await unaryCall(FlashOrderService.method.offerOrder, { orderId });
      if (order) change(orderId, () => order);
    } catch (error) {
      logError('quick_order', 'offerOrderError:', error);
      change(orderId, (order) => ({ ...order, offerStatus: FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_EXPIRED }));
      throw error;
    }
  }

  return { list, take };
}
