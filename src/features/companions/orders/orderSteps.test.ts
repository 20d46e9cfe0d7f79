/*
 * Checks the companion's side of an order against a test service. Each test starts from an order
 * that Ana has paid and Ben has yet to accept. The app's own functions act as Ben, whose session
 * is started, while Ana's calls go to the service directly, so the app learns of them only by a
 * refresh or a push.
 */
import { expect, test } from 'vitest';
import { keepPersonalPush } from '#core/push/pushStream';
import { appScope, startSession } from '#core/session';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { hire } from '#server/companions/testing';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService, until } from '#testing';
import { canReview, orderOf, refreshOrder } from './order';
import { createOrderList } from './orderList';
import { accept } from './orderSteps';

const service = await connectToService();

/** Ben is signed in here, and Ana has paid him for a game. */
async function orderFromBen() {
  const ben = signedInPerson(service, { nickname: 'Ben' });
  hire(service, ben.uid);
  const ana = signedInPerson(service, { nickname: 'Ana' }, { orders: Order });
  moveCoins(service, { requestId: `${ana.uid}`, to: ana.uid, amount: 60, reason: 'test' });
  const request = { companionUid: ben.uid, skillId: `${ben.uid}_mobile_legends`, times: 1, totalPrice: 60 };
  const { orderId } = (await ana.orders.create(request)).gameAccompanyOrderInfo!.order!;
  await ana.orders.pay({ orderId, price: 60 });
  startSession(ben.uid, ben.token);
  return { ana, orderId };
}

test('a companion who accepts an order that was just taken back sees that it was', async () => {
  const { ana, orderId } = await orderFromBen();
  // Read before Ana cancels, so accept is given an order that still looks open. Nothing refreshes
  // it afterwards in the test itself: the cancelled state below must come from accept.
  const order = await refreshOrder(orderId);
  await ana.orders.cancel({ orderId });
  expect(await accept(order)).toBe(false);
  expect(orderOf(orderId).peek()?.orderState).toBe(OrderState.INVALID_CANCELLED);
});

test('what a companion has earned is counted as soon as the customer says that the game is over', async () => {
  const { ana, orderId } = await orderFromBen();
  // The sums follow Ana's confirmation only through a push, so the stream has to be kept open.
  keepPersonalPush(appScope);
  const { list, income } = createOrderList(true, appScope);
  await accept(await refreshOrder(orderId));
  await list.restart();
  // Of the 60 coins paid, 48 are expected for Ben; the confirmation moves the same 48 to received.
  expect(income.value).toMatchObject({ received: 0n, expected: 48n });
  await ana.orders.confirm({ orderId });
  await until(() => expect(income.value).toMatchObject({ received: 48n, expected: 0n }));
});

test('for a week after its end an order can be commented on', async () => {
  const { ana, orderId } = await orderFromBen();
  await accept(await refreshOrder(orderId));
  await ana.orders.confirm({ orderId });
  const order = await refreshOrder(orderId);
  expect(canReview(order)).toBe(true);
  // Moves the confirmation back by 604800 seconds in a copy. Exactly one week already counts as
  // over, so this holds even if no time has passed since the confirmation.
  expect(canReview({ ...order, userConfirmAt: order.userConfirmAt - 7n * 86_400n })).toBe(false);
});
