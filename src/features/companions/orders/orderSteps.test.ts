import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { hire } from '#server/companions/testing';
import { signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService } from '#testing';
import { orderOf, refreshOrder } from './order';
import { accept } from './orderSteps';

const service = await connectToService();

test('a companion who accepts an order that was just taken back sees that it was', async () => {
  const ben = signedInPerson(service, { nickname: 'Ben' });
  hire(service, ben.uid);
  const ana = signedInPerson(service, { nickname: 'Ana' }, { orders: Order });
  moveCoins(service, { requestId: 'ana', to: ana.uid, amount: 60, reason: 'test' });
  const request = { companionUid: ben.uid, skillId: `${ben.uid}_mobile_legends`, times: 1, totalPrice: 60 };
  const { orderId } = (await ana.orders.create(request)).gameAccompanyOrderInfo!.order!;
  await ana.orders.pay({ orderId, price: 60 });

  startSession(ben.uid, ben.token);
  const order = await refreshOrder(orderId);
  await ana.orders.cancel({ orderId });
  expect(await accept(order)).toBe(false);
  expect(orderOf(orderId).peek()?.orderState).toBe(OrderState.INVALID_CANCELLED);
});
