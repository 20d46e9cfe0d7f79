/*
 * Runs payments from order to credited coins, with a test shop and a test service in place of the
 * real ones. Each test signs in a new person, orders a product, pays through `payments` or the
 * shop itself, and then compares the result code with the balance that the service holds. The shop
 * and the payments are shared by the tests, so a payment left open in one would make the next
 * answer with code 1.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { unaryCall } from '#core/rpc';
import { startSession } from '#core/session';
import { createTestShop } from '#platform/testShop';
import { Channel } from '#proto/channel/channel_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { Pay } from '#proto/pay/pay_pb';
import { createRoom } from '#server/room/rooms';
import { callAs, signedInPerson } from '#server/testing';
import { balanceOf } from '#server/wallet/wallet';
import { connectToService } from '#testing';
import { createPayments, type PayResult } from './payment';

const service = await connectToService();
let me: ReturnType<typeof signedInPerson>;
/**
 * Stands for the person's answer to the shop: yes, unless a test sets another for the next
 * purchase.
 */
const confirm = vi.fn(async () => true);
const shop = createTestShop({ address: () => service.address, language: () => 'en', confirm });
const payments = createPayments(shop);

beforeEach(() => {
  me = signedInPerson(service);
  startSession(me.uid, me.token);
});

const order = async (productId = 'coins_520') => (await unaryCall(Pay.method.createPayOrder, { productId })).orderInfo!.orderId;
/**
 * `startPay` gives its outcome to the listener and not as a return value, so the listener resolves
 * the promise.
 */
const pay = (orderId: string, productId = 'coins_520') =>
  new Promise<PayResult>((resolve) => void payments.startPay(productId, orderId, resolve));

test('coins are credited once for an order, also when it is paid for again', async () => {
  const orderId = await order();
  expect(await pay(orderId)).toMatchObject({ code: 0, coins: '520', amount: '4.99' });
  expect((await pay(orderId)).code).toBe(0);
  expect(balanceOf(service, me.uid)).toBe(520n);
});

test.each([
  ['the person thinks better of it', 1, () => confirm.mockResolvedValueOnce(false), 'coins_520'],
  ['the shop doesn’t know the product', -101, () => {}, 'coins_0'],
])('%s: code %i, and no coins', async (_, code, prepare, productId) => {
  const orderId = await order();
  // This comes after the order, just before paying. In the second case the order is for a real
  // product, and only the id given to the shop is unknown to it.
  prepare();
  expect((await pay(orderId, productId)).code).toBe(code);
  expect(balanceOf(service, me.uid)).toBe(0n);
});

test('two quick taps buy once', async () => {
  const orders = [await order(), await order()];
  // Both calls start before either can go on. The first marks itself as buying before it waits for
  // anything, so the second is turned away at once with 1 and its order stays unpaid.
  const results = await Promise.all(orders.map((orderId) => pay(orderId)));
  expect(results.map(({ code }) => code)).toEqual([0, 1]);
  expect(balanceOf(service, me.uid)).toBe(520n);
});

test('a purchase whose answer got lost is found at the shop', async () => {
  const orderId = await order();
  const real = globalThis.fetch;
  // The request is passed on first and fails only on the way back, so the shop has the purchase
  // while the app sees an error. `buy` then looks for the order among the unfinished purchases.
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    const answer = await real(address, init);
    if (address.endsWith('/purchases') && init) throw new TypeError('the network is gone');
    return answer;
  });
  expect((await pay(orderId)).code).toBe(0);
  vi.unstubAllGlobals();
  expect(balanceOf(service, me.uid)).toBe(520n);
});

test('a purchase that the app was closed over is credited to who ordered it, at the next sign-in of anybody', async () => {
  const [product] = await shop.products(['coins_100']);
  // Buying at the shop directly skips `startPay`, so nothing is kept on the device and the service
  // has not been told.
  await shop.buy(product!, await order('coins_100'));
  const buyer = me.uid;
  const other = signedInPerson(service);
  startSession(other.uid, other.token);
  await payments.resumePurchases();
  // `resumePurchases` does not wait for the service's confirmation, hence the polling. The coins
  // follow the order, not whoever is signed in.
  await expect.poll(() => balanceOf(service, buyer)).toBe(100n);
  expect(balanceOf(service, other.uid)).toBe(0n);
  await expect.poll(() => shop.unfinished()).toEqual([]);
});

test('of two first offers that were ordered, the second brings only what its price always does', async () => {
  // Both are ordered before either is paid for, because after the first purchase such an order is
  // refused, as the last line of the test shows.
  const orders = [await order('first_middle'), await order('first_middle')];
  expect(await pay(orders[0]!, 'first_middle')).toMatchObject({ code: 0, coins: '800' });
  const { limitedTopUp } = await unaryCall(Pay.method.getActivePackages, {});
  expect(limitedTopUp).toMatchObject({ package: { extraCoin: 100 } });
  // In a room it is told once.
  const told = vi.spyOn(service, 'pushToUser');
  const channelId = createRoom(service, { ownerUid: me.uid, name: 'Tea', tabId: 101 });
  const room = callAs(service, Channel, me.token);
  for (let visit = 0; visit < 2; visit++) await room.getChannelActivities({ channelId });
  expect(told).toHaveBeenCalledExactlyOnceWith(me.uid, ChannelNotifyMessageSchema, {
    event: expect.objectContaining({ case: 'limitedTopUpNotify' }),
  });
  // 620 is 520 and the extra 100; with the 800 from before that makes 1420.
  expect(await pay(orders[1]!, 'first_middle')).toMatchObject({ code: 0, coins: '620' });
  // The hundred on top are for a second purchase on the same day.
  expect(balanceOf(service, me.uid)).toBe(1420n);
  await expect(order('first_small')).rejects.toThrow('first purchase');
});

test('a purchase for another product than ordered brings nothing', async () => {
  // The order is for the small product and the purchase for the dear one. The service is asked
  // directly, since `report` would keep trying after a refusal instead of rejecting.
  const orderId = await order('coins_100');
  const [dear] = await shop.products(['coins_11000']);
  const { token } = await shop.buy(dear!, orderId);
  const receipt = { case: 'googlePlayBillingPurchase', value: { purchaseToken: token } } as const;
  await expect(unaryCall(Pay.method.verifyPayOrder, { receipt })).rejects.toThrow();
  expect(balanceOf(service, me.uid)).toBe(0n);
});
