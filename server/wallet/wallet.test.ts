/*
 * Tests the wallet against a running service: movements of coins, gifts, exchanges, offers, the
 * bill and rewards. Most tests set a balance up with `moveCoins`, act through the API or the
 * functions behind the web pages, and then compare balances or rows.
 */
import { expect, test } from 'vitest';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { LimitedTopUp } from '#proto/limitedtopup/limitedtopup_pb';
import { Pay, PopUpTopUpDashboardSchema } from '#proto/pay/pay_pb';
import { createPost } from '#server/posts/posts';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { callAs, signedInPerson, useService } from '#server/testing';
import { takeReward, waitingRewards } from '#server/web/tasksPage';
import { describeWallet, exchangeCoins, spendIncome } from '#server/web/walletPage';
import { balanceOf, moveCoins } from './wallet';

/**
 * All tests share this service and its database. Each makes its own people, and ids given straight
 * to `moveCoins` must not repeat between tests, as a second use is refused.
 */
const service = await useService();

test('coins move once for each request, and never below zero', () => {
  const [ana, ben] = [signedInPerson(service).uid, signedInPerson(service).uid];
  moveCoins(service, { requestId: 'top up', to: ana, amount: 100, reason: 'top up' });
  const pay = (requestId: string, amount: number) => moveCoins(service, { requestId, from: ana, to: ben, amount, reason: 'test' });
  pay('a', 60);
  // Only 40 coins are left here, fewer than the 60 asked for, yet the complaint is about the
  // repeat: that is looked at before the balance.
  expect(() => pay('a', 60)).toThrow('paid already');
  // One more than the 40 that are left, to test the very edge.
  expect(() => pay('b', 41)).toThrow('enough');
  expect(() => pay('c', -5)).toThrow();
  // The three refusals have changed nothing: 100 − 60 = 40.
  expect([balanceOf(service, ana), balanceOf(service, ben)]).toEqual([40n, 60n]);
  pay('b', 40); // a refused request may come again when there are coins
  expect(balanceOf(service, ana)).toBe(0n);
});

test('a gift costs its price for each receiver, and opens the top-up page when coins are short', async () => {
  const giver = signedInPerson(service);
  const receivers = [signedInPerson(service).uid, signedInPerson(service).uid];
  const channelId = createRoom(service, { ownerUid: giver.uid, name: 'Gifts', tabId: 101 });
  enterRoom(service, roomOf(service, channelId), giver.uid);
  moveCoins(service, { requestId: 'pocket', to: giver.uid, amount: 100, reason: 'top up' });
  const give = (amount: number) => callAs(service, GiftSrv, giver.token).givingGiftV2({ receivers, giftId: 2n, amount, channelId });

  // Three gifts at 5 coins for each of two receivers cost 30, which leaves 70 of the 100.
  await give(3);
  // `coinFen` counts hundredths of a coin, so 70 coins are 7000.
  expect((await callAs(service, Pay, giver.token).getCurrency({})).coinFen).toBe(7000n);
  // There is a row for each receiver, with the price of all three gifts to that one: 15. The query
  // has no filter, so no earlier test in this file may give gifts.
  expect(service.database.all('SELECT receiver, price FROM gift_record')).toEqual(receivers.map((receiver) => ({ receiver, price: 15n })));

  // Eight for each of two would cost 80, and 70 are left. One receiver's 40 could be paid, but it
  // is all or nothing: the two rows from before remain the only ones.
  const refused = await give(8).catch((error) => error);
  expect(refused.findDetails(ErrorInfoSchema)[0].reason).toBe('BALANCE_NOT_ENOUGH');
  // This detail of the error is what opens the top-up page.
  expect(refused.findDetails(PopUpTopUpDashboardSchema)).toHaveLength(1);
  expect(service.database.all('SELECT id FROM gift_record')).toHaveLength(2);
});

test('what companions earn can be spent', () => {
  const { uid } = signedInPerson(service);
  moveCoins(service, { requestId: 'earned', to: uid, amount: 96, currency: 'blueDiamond', reason: 'income' });
  spendIncome(service, uid, { requestId: 'a' });
  // Another request id, so it isn't refused as a repeat; with no income left it passes without an
  // error and moves nothing.
  spendIncome(service, uid, { requestId: 'b' }); // there is nothing left
  expect([balanceOf(service, uid), balanceOf(service, uid, 'blueDiamond')]).toEqual([96n, 0n]);
});

test('coins become crystals once for each request, and never more than there are', () => {
  const { uid } = signedInPerson(service);
  moveCoins(service, { requestId: 'to exchange', to: uid, amount: 60, reason: 'top up' });
  const exchange = (amount: number, requestId: string) => exchangeCoins(service, uid, { amount, requestId });
  exchange(50, 'a');
  // As with payments, the repeat is noticed before the shortage: only 10 coins are left by now.
  expect(() => exchange(50, 'a')).toThrow('paid already');
  // A negative amount doesn't throw, but it must not turn crystals back into coins either; the
  // balances at the end show that.
  exchange(-10, 'b');
  expect(() => exchange(50, 'c')).toThrow('enough');
  expect([balanceOf(service, uid), balanceOf(service, uid, 'amethyst')]).toEqual([10n, 50n]);
});

test('the wallet keeps the promise of more coins with the first purchase, and makes it once', async () => {
  const { uid, offers } = signedInPerson(service, {}, { offers: LimitedTopUp });
  // Asks anew each time, because the numbers depend on the purchases so far.
  const coins = () => describeWallet(service, uid, { language: 'en' }).products.map((product) => product.coins);
  expect(coins()).toEqual([150, 800, 1700, 4800, 8100, 16_500]);
  // The id has to start with `order `, since that is how purchases are counted. The coins are
  // moved directly, without the shop.
  moveCoins(service, { requestId: 'order 1', to: uid, amount: 150, reason: 'bought first_small' });
  // Today the second one brings a hundred on top, if it isn't small.
  expect(coins()).toEqual([100, 620, 1150, 3300, 5500, 11_100]);
  // Though too small for the bonus itself, this purchase ends it, as the count goes from 1 to 2.
  moveCoins(service, { requestId: 'order 2', to: uid, amount: 100, reason: 'bought coins_100' });
  expect(coins()).toEqual([100, 520, 1050, 3200, 5400, 11_000]);
  // Who is about to hire somebody is offered it again, but not each time.
  for (const large of [620, 520]) {
    // The first round makes an offer at 2 purchases, so 520 shows as 620. The purchase below ends
    // it, and in the second round the last offer is less than 14 days old, so 520 stays 520.
    await offers.tryCreatePackageForGameAccompanyOrder({});
    expect(coins()[1]).toBe(large);
    moveCoins(service, { requestId: `order ${large}`, to: uid, amount: 100, reason: 'bought coins_100' });
  }
});

test('the bill tells where each coin went, as far back as one asks', () => {
  const { uid } = signedInPerson(service);
  // The amount is part of the request id, so that the loop below can spend on the same gift many
  // times.
  const spend = (reason: string, amount = 1) => moveCoins(service, { requestId: `${uid} ${reason} ${amount}`, from: uid, amount, reason });
  moveCoins(service, { requestId: `pocket ${uid}`, to: uid, amount: 5000, reason: 'bought coins_5400' });
  spend('gift 1');
  spend('premium 20000', 999);
  moveCoins(service, { requestId: `bag ${uid}`, to: uid, amount: 206, reason: 'lucky bag returned' });
  const bill = (payments?: number) => describeWallet(service, uid, { language: 'en', payments });
  // The payments can fall in the same millisecond, so their order isn't relied on. `sort` compares
  // them as text, which puts −1 before −999.
  expect(
    bill()
      .payments.map(({ amount, what, subject }) => [amount, what, subject])
      .sort(),
  ).toEqual([
    [-1, 'Gift', 'Rose'],
    [-999, 'Aristocracy', 'Ruby'],
    [206, 'Refunded', 'Lucky bag'],
    [5000, 'Recharge', ''],
  ]);
  // Amounts 2 to 23 make 22 more payments, 26 with the four above.
  for (let amount = 2; amount < 24; amount++) spend('gift 1', amount);
  // Without a number the bill stops at 20 and says that there are more.
  expect([bill().payments.length, bill().hasMorePayments]).toEqual([20, true]);
  expect([bill(60).payments.length, bill(60).hasMorePayments]).toEqual([26, false]);
});

test('a task brings its coins once a day, when it is done', () => {
  const { uid } = signedInPerson(service);
  const take = () => takeReward(service, uid, { id: 'post' });
  // `take` is passed on uncalled, so that `expect` can catch what it throws.
  expect(take).toThrow('done yet');
  createPost(service, { uid, content: 'Good morning' });
  // The reward is waiting as soon as the post exists; no coins move until it is taken.
  expect(waitingRewards(service, uid)).toBe(1);
  take();
  expect(take).toThrow('paid already');
  expect([balanceOf(service, uid), waitingRewards(service, uid)]).toEqual([10n, 0]);
});

test('who plays in teams is paid in crystals', () => {
  const { uid } = signedInPerson(service);
  for (const name of ['One', 'Two']) {
    // Checked before each room is entered: with none and with one the reward isn't due yet, only
    // after the second.
    expect(waitingRewards(service, uid, 'team')).toBe(0);
    enterRoom(service, roomOf(service, createRoom(service, { ownerUid: signedInPerson(service).uid, name, tabId: 201 })), uid);
  }
  // The second count, over all tasks, shows that entering the rooms has completed nothing else.
  expect([waitingRewards(service, uid, 'team'), waitingRewards(service, uid)]).toEqual([1, 1]);
  takeReward(service, uid, { id: 'team' });
  // This task pays 3 crystals and leaves the coins at zero.
  expect([balanceOf(service, uid), balanceOf(service, uid, 'amethyst')]).toEqual([0n, 3n]);
});
