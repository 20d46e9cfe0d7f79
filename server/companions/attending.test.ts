/*
 * Follows paid orders between players and the world's people from ordering to the last coin. The
 * clock is faked: wait() moves it and then runs the recurring duties by hand, so between two waits
 * only what a test calls itself happens. newCustomer() supplies a player who hires; the last test
 * turns the roles round and lets the player be hired. All tests share one service and database, so
 * each signs in somebody new.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { createRandom } from '#server/base/random';
import { answerLetters } from '#server/chat/life';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { isInRoom } from '#server/room/rights';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { beCustomers, orderFromPlayers } from './customers';
import { answerOrders } from './life';
import { hire } from './testing';
import { noteMeetings } from './together';

// Only Date is replaced. Real timers keep running, so the awaited calls to the service still
// finish.
vi.useFakeTimers({ toFake: ['Date'] });
afterAll(() => vi.useRealTimers());
const service = await useService({ world: 'still' });
const MINUTE = 60_000;

/** Lets time go by, and the world's people do what is due. */
function wait(minutes: number) {
  // The clock jumps in one step and the duties run once, after it. What needs two rounds, such as
  // accepting and then giving up, needs two waits.
  vi.setSystemTime(Date.now() + minutes * MINUTE);
  for (const duty of [noteMeetings, answerOrders, noteMeetings, beCustomers]) duty(service);
}

/** Somebody with a room and 500 coins, and whom of the world they can hire */
function newCustomer() {
  const me = signedInPerson(service, { language: 'en' }, { orders: Order, chat: Messenger });
  moveCoins(service, { requestId: `pocket ${me.uid}`, to: me.uid, amount: 500, reason: 'top up' });
  const roomId = createRoom(service, { ownerUid: me.uid, name: 'Mine', tabId: 301 });
  // One companion has to serve both tests, so they offer room_games and mobile_legends alike.
  // Whoever has a paid order or a room of their own is left out, since needAble may refuse for
  // them as busy.
  const companion = service.database.get<{ uid: bigint }>(
    `SELECT uid FROM companion_skill JOIN world_person USING (uid) WHERE collection = 'room_games'
       AND uid IN (SELECT uid FROM companion_skill WHERE collection = 'mobile_legends')
       AND uid NOT IN (SELECT companion_uid FROM companion_order WHERE state = ${OrderState.TRANSACTION}) AND uid NOT IN (SELECT owner_uid FROM room)`,
  )!.uid;
  // Goes the whole way of a purchase and pays exactly the price that was quoted. A refusal on the
  // way rejects the promise before any coins are taken.
  async function order(collection = 'room_games') {
    const skillId = `${companion}_${collection}`;
    const { discountedTotalPrice: totalPrice } = await me.orders.getPrice({ skillId, times: 1 });
    const { gameAccompanyOrderInfo } = await me.orders.create({ companionUid: companion, times: 1, skillId, totalPrice });
    const { orderId } = gameAccompanyOrderInfo!.order!;
    await me.orders.pay({ orderId, price: totalPrice });
    return orderId;
  }
  const stateOf = async (orderId: string) => (await me.orders.getInfo({ orderId })).gameAccompanyOrderInfo!.order!.orderState;
  return { ...me, roomId, companion, order, stateOf };
}

test('who is hired comes into the customer’s room, stays for the time that was paid, and goes', async () => {
  const { uid, roomId, companion, chat, order, stateOf } = newCustomer();
  const orderId = await order();
  wait(0.2);
  const read = async () =>
    (await chat.sync({})).syncMessages.flatMap(({ message }) => (message?.sender?.id === companion ? message.payload!.content.case : []));
  const before = await read();
  // The customer has paid but is in no room, so callCustomer goes ahead into theirs and sends an
  // invitation.
  expect(before).toContain('channelShareMessage');
  const payload = { content: { case: 'textMessage', value: { content: 'I paid for you, where do we meet?' } } } as const;
  await chat.sendMessage({ receiver: { id: companion, type: PeerType.USER }, clientMessageId: 1n, payload });
  for (let beat = 0; beat < 3; beat++) answerLetters(service, createRandom(1)); // the order itself is a message, too
  expect((await read()).slice(before.length)).toEqual(['textMessage', 'channelShareMessage']); // is called again
  enterRoom(service, roomOf(service, roomId), uid);
  wait(0.2);
  expect(isInRoom(service, companion, roomId)).toBe(true);
  expect(service.database.get('SELECT 1 FROM seat WHERE uid = ?', [companion])).toBeDefined();
  wait(20);
  leaveRoom(service, uid); // a pause doesn't count
  // Five minutes away stay below the 15 of WAIT_MS, so the companion doesn't give the customer up.
  wait(5);
  enterRoom(service, roomOf(service, roomId), uid);
  wait(1);
  expect(await stateOf(orderId)).toBe(OrderState.TRANSACTION);
  // About 21 of the 30 paid minutes were spent together until now. These 11 make about 32, so
  // serveCustomer ends the visit, leaves the room and asks for the confirmation.
  wait(11);
  expect(await stateOf(orderId)).toBe(OrderState.NEED_CONFIRM);
  expect(isInRoom(service, companion, roomId)).toBe(false);
});

test('whoever of the world can’t do what is ordered says so before anybody pays, and nobody pays for waiting', async () => {
  const { uid, order, stateOf } = newCustomer();
  await expect(order('mobile_legends')).rejects.toThrow('can’t play this game from here');
  expect(balanceOf(service, uid)).toBe(500n);
  const orderId = await order();
  wait(1);
  // The first wait gets the order accepted, which starts the waiting time. After 16 more minutes
  // without a meeting WAIT_MS is over and nothing was spent, so the order closes as
  // FINISHED_TIMEOUT.
  wait(16);
  expect(await stateOf(orderId)).toBe(OrderState.FINISHED_TIMEOUT);
  expect(balanceOf(service, uid)).toBe(500n);
});

test.each([false, true])('customers of the world pay who has done something for them: %s', async (isThere) => {
  const me = signedInPerson(service, {}, { orders: Order });
  hire(service, me.uid, 'chat');
  // orderFromPlayers looks only among connected people, so the companion has to appear as one.
  vi.spyOn(service, 'connected').mockReturnValue([me.uid]);
  orderFromPlayers(service, createRandom(1));
  wait(1);
  const { orderId } = (await me.orders.getInfoList({ isCompanion: true })).gameAccompanyOrderInfoList[0]!.order!;
  await me.orders.accept({ orderId });
  // With a room to go to, meetCompanion brings the customer in at the next wait. Without one they
  // never meet.
  if (isThere) enterRoom(service, roomOf(service, createRoom(service, { ownerUid: me.uid, name: 'Come in', tabId: 101 })), me.uid);
  wait(1);
  wait(9);
  await me.orders.confirm({ orderId });
  // A minute is enough for either temper: a content customer finishes after 8 seconds, a
  // disappointed one asks for a refund after 12.
  wait(1);
  if (!isThere) await me.orders.cancel({ orderId }); // refuses to give the coins back
  expect(balanceOf(service, me.uid, 'blueDiamond') > 0n).toBe(isThere);
});
