import { untracked } from '@preact/signals';
import { logWarn } from '#core/log';
import { isPushConnected, subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, watch } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { myUserInfo } from '#features/account';
import { isReading, userPeer } from '#features/chat';
import { IdentityTagType } from '#proto/core/user_pb';
import { Order, OrderState, OrderStatusEventSchema } from '#proto/gameaccompany/order_pb';
import { showInTurn } from '#ui/overlay';
import { seenOrders, showNewOrders } from './NewOrders';
import { keepOrder, orderOf, refreshOrder } from './order';

/** Tells a companion of each new order, wherever they are in the app, and of those that came while they were away. */
export function announceNewOrders(scope: Scope): void {
  subscribePush(
    OrderStatusEventSchema,
    ({ orderId, state }) => {
      if (state === OrderState.NEED_ACCEPT) announce(orderId).catch((error) => logWarn('order', 'a new order is not announced', error));
    },
    scope,
  );
  watch(scope, () => {
    const isCompanion = myUserInfo.value?.identityTags.some(({ type }) => type === IdentityTagType.GAME_PROS);
    if (!isPushConnected.value || !currentUserId.value) return;
    untracked(() => {
      for (const look of [rememberUnpaid, ...(isCompanion ? [announceWaiting] : [])])
        void look().catch((error) => logWarn('order', 'what waits is not known', error));
    });
  });
}

/** Home reminds of them. */
async function rememberUnpaid(): Promise<void> {
  const request = { orderStateList: [OrderState.NEED_PAY] };
  const { gameAccompanyOrderInfoList } = await unaryCall(Order.method.getInfoList, request, { silent: true });
  gameAccompanyOrderInfoList.forEach(keepOrder);
}

async function announceWaiting(): Promise<void> {
  const { gameAccompanyOrderInfoList } = await unaryCall(Order.method.getInfoListByCompanion, {}, { silent: true });
  await Promise.all(gameAccompanyOrderInfoList.map(({ order }) => announce(order!.orderId)));
}

const announced = new Set<string>();

async function announce(orderId: string): Promise<void> {
  const { companionUid } = await refreshOrder(orderId);
  if (companionUid !== currentUserId.peek() || announced.has(orderId)) return;
  announced.add(orderId);
  sessionScope().own(() => {
    announced.delete(orderId);
    seenOrders.delete(orderId);
  });
  const order = orderOf(orderId);
  // In the conversation with the customer it stands above all messages; who looks at one order sees the others beside it.
  const isWaiting = () =>
    order.peek()?.orderState === OrderState.NEED_ACCEPT && !isReading(userPeer(order.peek()!.uid)) && !seenOrders.has(orderId);
  // Kept in step until its turn comes: the customer may take it back.
  const leave = order.subscribe(() => {});
  await showInTurn(showNewOrders, { kind: 'request', when: isWaiting }).finally(leave);
}
