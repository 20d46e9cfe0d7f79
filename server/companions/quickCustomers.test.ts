/*
 * Follows a world customer's quick order from being put up to the companion order that comes of
 * it, once through an offer and once through a seat in the customer's room. The tests share one
 * service and its database, so they don't clear earlier orders but move the clock on, by one hour
 * and then by two, past both the matching time and the pause between customers.
 */
import { expect, test, vi } from 'vitest';
import { FlashOrderService } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import type { Random } from '#server/base/random';
import { enterRoom } from '#server/room/presence';
import { roomOf } from '#server/room/rooms';
import { takeSeat } from '#server/room/seats';
import { signedInPerson, useService } from '#server/testing';
import { chooseCompanions, lookForCompanions } from './quickCustomers';
import { offer, openQuickOrders } from './quickOrders';
import { hire } from './testing';

const service = await useService({ world: 'still' });
/**
 * chance is the one draw that lookForCompanions makes, so isHost decides whether it first looks
 * for a host in their own room.
 */
const randomWith = (isHost: boolean): Random => ({ next: () => 0, below: () => 0, pick: (list) => list[0]!, chance: () => isHost });

test.each([false, true])('people of the world look for companions, and order from who answers; from their room: %s', async (isHost) => {
  const later = { ...service, now: () => Date.now() + (isHost ? 3_600_000 : 0) };
  const { uid, orders } = signedInPerson(service, {}, { orders: FlashOrderService });
  hire(service, uid);
  vi.spyOn(later, 'connected').mockReturnValue([uid]);
  lookForCompanions(later, randomWith(isHost));
  lookForCompanions(later, randomWith(isHost)); // one at a time
  const gameType = isHost ? 20 : 1;
  const { orders: open } = await orders.getMatchingFlashOrder({ gameType });
  expect(open).toHaveLength(1);
  const { orderId, creatorChannelId } = open[0]!.order!;
  if (isHost) {
    enterRoom(later, roomOf(service, creatorChannelId), uid);
    takeSeat(later, creatorChannelId, uid);
  } else await orders.offerOrder({ orderId });
  // Ten seconds on, the offer or the seat is older than the six seconds that candidateFor waits.
  chooseCompanions({ ...later, now: () => later.now() + 10_000 });
  expect(service.database.get('SELECT state FROM companion_order WHERE companion_uid = ?', [uid])).toEqual({
    state: BigInt(OrderState.NEED_PAY),
  });
});

test('who asks for much more than others gets no customers of the world', async () => {
  const later = { ...service, now: () => Date.now() + 2 * 3_600_000 };
  const [cheap, dear] = [signedInPerson(service), signedInPerson(service)];
  hire(service, cheap.uid);
  hire(service, dear.uid, 'mobile_legends', 500);
  const orders = () => openQuickOrders(later).length;
  vi.spyOn(later, 'connected').mockReturnValue([dear.uid]);
  lookForCompanions(later, randomWith(false));
  expect(orders()).toBe(0);
  vi.spyOn(later, 'connected').mockReturnValue([cheap.uid]);
  lookForCompanions(later, randomWith(false));
  // Offers directly, without the checks of the route, so that an answer is there and the order
  // stays open because chooseCompanions passes over this companion.
  offer(later, openQuickOrders(later)[0]!, dear.uid);
  chooseCompanions({ ...later, now: () => later.now() + 10_000 });
  expect(orders()).toBe(1);
});
