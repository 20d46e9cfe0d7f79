/*
 * Plays the trade in companions from the application to the refund, through the same calls that
 * the app makes, and checks who holds which coins at the end. All tests share one service and one
 * clock, and what an earlier test has stored stays there; so each makes new people, and moves of
 * coins carry request ids of their own. The world's duties run when a test calls them, through
 * wait or directly, which lets it choose the moment at which orders are answered and refunds
 * decided.
 */
import { afterAll, expect, test, vi } from 'vitest';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { CouponStatus } from '#proto/gameaccompany/coupons_pb';
import { Order, OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { InAppNotificationSchema } from '#proto/offline_push/offline_push_pb';
import { createRandom } from '#server/base/random';
import { addPhoto } from '#server/profile/album';
import { signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { spendIncome } from '#server/web/walletPage';
import { examineApplications } from './applications';
import { beCustomers, orderFromPlayers } from './customers';
import { answerOrders } from './life';
import { decideRefunds } from './refunds';
import { hire } from './testing';

// Only Date is replaced. Real timers and promises go on working, so awaited calls still finish,
// while the time of day stands still until a test moves it.
vi.useFakeTimers({ toFake: ['Date'] });
afterAll(() => vi.useRealTimers());
const service = await useService({ world: 'still' });
const MINUTE = 60_000;
/** Lets time go by, and the world's people do what is due. */
function wait(minutes: number) {
  // Adds to the faked time, so the clock goes forward from test to test and isn't set back.
  vi.setSystemTime(Date.now() + minutes * MINUTE);
  // Each duty runs once after the whole jump, not once for each minute in it. Where something
  // needs several rounds a test has to wait several times. The order counts too: applications are
  // examined before customers look for somebody to hire.
  for (const duty of [examineApplications, beCustomers, answerOrders, decideRefunds]) duty(service);
}
const newPerson = () => signedInPerson(service, {}, { skills: GameAccompany, orders: Order, chat: Messenger });
/** A companion says something to their customer: nobody plays together without a word. */
const write = ({ chat }: ReturnType<typeof newPerson>, uid: bigint) =>
  chat.sendMessage({
    receiver: { id: uid, type: PeerType.USER },
    clientMessageId: 1n,
    payload: { content: { case: 'textMessage', value: { content: 'Ready?' } } },
  });
/**
 * What companions earn is a balance of its own, apart from the coins that balanceOf gives without
 * a currency.
 */
const diamonds = (uid: bigint) => balanceOf(service, uid, 'blueDiamond');

test('somebody alone is hired for two games, gets a customer, is paid and reviewed, and hires somebody and has the coins back', async () => {
  const me = newPerson();
  // Makes the service see this person, and nobody else, as having the app open.
  vi.spyOn(service, 'connected').mockReturnValue([me.uid]);
  await me.skills.setPersonalCenter({ timeTag: { phone: '+4915112345678' } });
  addPhoto(service, me.uid, '/picture');
  for (const game of ['free_fire', 'pubg']) {
    const tags = (await me.skills.getSkillConfig({})).tags.find(({ id }) => id === game)!;
    tags.sections.find(({ id }) => id === 'introduction')!.textInput!.value = 'Calm, and never late';
    await me.skills.createSkill({ tags });
    // Only the first game needs the application as a companion. Before the second one wait has run
    // examineApplications, and createSkill is enough.
    if (game === 'free_fire') await me.skills.applyCompanion({});
    wait(1);
  }
  expect((await me.skills.getSkillIntroduction({ uid: me.uid })).skillIntroduction).toHaveLength(2);

  // Two tries with different seeds, yet the list below holds a single order: a second customer
  // doesn't come while the first is waiting.
  orderFromPlayers(service, createRandom(1));
  orderFromPlayers(service, createRandom(2)); // one after the other
  wait(1);
  const { gameAccompanyOrderInfoList } = await me.orders.getInfoList({ isCompanion: true });
  expect(gameAccompanyOrderInfoList.map(({ order }) => order!.orderState)).toEqual([OrderState.NEED_ACCEPT]);
  const { orderId, blueDiamond, totalPrice, uid: customer } = gameAccompanyOrderInfoList[0]!.order!;
  // Four fifths of what the customer pays go to the companion: 48 of 60.
  expect(blueDiamond).toBe(totalPrice * 0.8);
  await me.orders.accept({ orderId });
  // hasAttended in together.ts looks for a message sent at or after the moment of acceptance. The
  // clock doesn't move between these lines, so it matters that equal times count.
  await write(me, customer);
  await me.orders.confirm({ orderId });
  wait(1);
  expect(diamonds(me.uid)).toBe(BigInt(blueDiamond));
  wait(1);
  // Scores are twice the stars, so 10 is the full five. The review comes in a round after the one
  // that brought the diamonds.
  expect((await me.orders.getItsAccompanyOrderEvaluate({ companionUid: me.uid })).items).toMatchObject([{ scoreAttitude: 10 }]);

  moveCoins(service, { requestId: 'pocket', to: me.uid, amount: 500, reason: 'top up' });
  // The list leaves out whoever asks, so the first cover belongs to somebody else although this
  // person offers two games by now.
  const [skill] = (await me.skills.getSkillList({})).skillCover;
  const skillId = skill!.currentSkillIntroduction!.skillId;
  // The price is asked for first and then handed back to create and pay, so the test doesn't
  // depend on which companion or coupon it meets.
  const { discountedTotalPrice: price } = await me.orders.getPrice({ skillId, times: 1 });
  const placed = await me.orders.create({ companionUid: skill!.uid, skillId, times: 1, totalPrice: price });
  const mine = { orderId: placed.gameAccompanyOrderInfo!.order!.orderId };
  await me.orders.pay({ ...mine, price });
  wait(1);
  // A second wait and not a longer first one, because the duties run once in each and the
  // companion's side gets two rounds this way.
  wait(2);
  expect(balanceOf(service, me.uid)).toBe(500n - BigInt(price));
  // This companion may have earned something before, so the test compares with this amount instead
  // of with 0.
  const before = diamonds(skill!.uid);
  // A refusal for the missing reason must leave the order as it was: the same refund with a reason
  // goes through right after it.
  await expect(me.orders.refund(mine)).rejects.toThrow('why');
  await me.orders.refund({ ...mine, reason: 'Nobody came' });
  wait(1);
  expect((await me.orders.getInfo(mine)).gameAccompanyOrderInfo!.order!.refundState).toBe(RefundState.ACCEPT);
  expect([balanceOf(service, me.uid), diamonds(skill!.uid)]).toEqual([500n, before]);
  // With the coins back, the order can't be reviewed any more.
  await expect(me.orders.evaluate({ ...mine, scoreSkill: 2, scoreAttitude: 2 })).rejects.toThrow('review');
});

test('who lets two orders run out may be asleep: the next customers come when they have said something', async () => {
  const sleeper = signedInPerson(service, {}, { orders: Order, chat: Messenger });
  hire(service, sleeper.uid);
  vi.spyOn(service, 'connected').mockReturnValue([sleeper.uid]);
  async function passOver() {
    orderFromPlayers(service, createRandom(1));
    // Two rounds of the duties, one after a minute and one after 16 more. Nobody accepts in
    // between, so the order is left to run out.
    for (const minutes of [1, 16]) wait(minutes);
    const { gameAccompanyOrderInfoList } = await sleeper.orders.getInfoList({ isCompanion: true });
    wait(6);
    return gameAccompanyOrderInfoList;
  }
  // The elements are awaited from left to right, so the three rounds follow each other and don't
  // overlap on the shared clock.
  const [first, second, third] = [await passOver(), await passOver(), await passOver()];
  // The list keeps old orders, so its length counts all customers so far. The third round adds
  // none, as two orders have run out by then.
  expect([first, second, third].map(({ length }) => length)).toEqual([1, 2, 2]);
  // The first round has exactly one order, so this is the customer who was kept waiting first.
  const receiver = { id: first[0]!.order!.uid, type: PeerType.USER };
  await sleeper.chat.sendMessage({
    receiver,
    clientMessageId: 1n,
    payload: { content: { case: 'textMessage', value: { content: 'Hi' } } },
  });
  // One message is enough for a customer to come again, and the length goes from 2 to 3.
  expect(await passOver()).toHaveLength(3);
});

test('who has accepted an order and forgets it is asked for the game, once', async () => {
  const companion = signedInPerson(service, {}, { orders: Order, chat: Messenger });
  hire(service, companion.uid);
  vi.spyOn(service, 'connected').mockReturnValue([companion.uid]);
  orderFromPlayers(service, createRandom(1));
  wait(1);
  const [{ order } = {}] = (await companion.orders.getInfoListByCompanion({})).gameAccompanyOrderInfoList;
  await companion.orders.accept({ orderId: order!.orderId });
  // The duties run 20, 35 and 75 minutes after the acceptance, so a reminder that repeated itself
  // would show up in the count below.
  for (const minutes of [20, 15, 40]) wait(minutes);
  const { syncMessages } = await companion.chat.sync({});
  expect(syncMessages.filter(({ message }) => message?.payload?.content.case === 'textMessage')).toHaveLength(1);
});

// Purses are the customer's coins and the companion's diamonds. Everybody starts with 100 coins
// and pays 48. If the refund is turned down, 52 are left, and four fifths of 48, 38.4, arrive as
// 38. The number of usable coupons tells whether the one spent came back: 2 with it, 1 without.
test.each([
  { answer: 'none', hasWritten: true, purses: [100n, 0n], coupons: 2 },
  { answer: 'cancel', hasWritten: true, purses: [52n, 38n], coupons: 1 }, // they say that they have played, and can have
  { answer: 'cancel', hasWritten: false, purses: [100n, 0n], coupons: 2 }, // they can't: the two have never met
] as const)(
  'who accepted and never says that it was done can be asked for the coins: $answer, after a word: $hasWritten',
  async (tried) => {
    const { answer, hasWritten, purses, coupons } = tried;
    const [customer, companion] = [newPerson(), newPerson()];
    hire(service, companion.uid);
    moveCoins(service, { requestId: `no show ${answer} ${hasWritten}`, to: customer.uid, amount: 100, reason: 'top up' });
    const skillId = `${companion.uid}_mobile_legends`;
    // hire asks 60 for a game unless told otherwise, so the coupon of 80 per cent makes the 48
    // that the order below has to name.
    const couponId = (await customer.orders.getUserAccompanyCoupon({})).couponList.find(({ config }) => config?.percent === 80)!.couponId;
    const wish = { companionUid: companion.uid, skillId, times: 1, totalPrice: 48, couponId: `${couponId}` };
    const order = { orderId: (await customer.orders.create(wish)).gameAccompanyOrderInfo!.order!.orderId };
    await customer.orders.pay({ ...order, price: 48 });
    await companion.orders.accept(order);
    if (hasWritten) await write(companion, customer.uid);
    // Sets the clock without wait, so that no duty runs before the companion has had the chance to
    // answer the refund.
    vi.setSystemTime(Date.now() + 20 * MINUTE);
    await customer.orders.refund({ ...order, reason: 'Nobody came' });
    if (answer === 'cancel') await companion.orders.cancel(order);
    // Runs this one duty with a clock 25 hours ahead, past the day that a companion has to answer.
    // The copy has its own now, so the clock of the other tests stays where it is.
    decideRefunds({ ...service, now: () => Date.now() + 25 * 60 * MINUTE });
    expect([balanceOf(service, customer.uid), diamonds(companion.uid)]).toEqual(purses);
    expect(
      (await customer.orders.getUserAccompanyCoupon({})).couponList.filter(({ status }) => status === CouponStatus.NORMAL),
    ).toHaveLength(coupons);
  },
);

test('a refund is decided by the companion, then by how long the games took; no coin comes from nowhere', async () => {
  const { PENDING, ACCEPT, REJECT } = RefundState;
  // Minutes is how long the games seem to have taken, and paidBefore whether the companion had the
  // diamonds already when the refund was asked for. The way doubles as request id and as the
  // message of a failing check, so each has to be different.
  const cases = [
    { way: 'the companion agrees', minutes: 30, answer: 'accept', paidBefore: false, state: ACCEPT },
    { way: 'the companion agrees, and was paid', minutes: 30, answer: 'accept', paidBefore: true, state: ACCEPT },
    { way: 'the companion refuses, after a real game', minutes: 30, answer: 'cancel', paidBefore: false, state: REJECT },
    { way: 'the companion refuses, after a minute', minutes: 1, answer: 'cancel', paidBefore: false, state: ACCEPT },
    { way: 'the companion says nothing, after a minute', minutes: 1, answer: 'none', paidBefore: true, state: ACCEPT },
    { way: 'the companion agrees, and has changed it into coins', minutes: 30, answer: 'changed', paidBefore: true, state: ACCEPT },
    { way: 'the companion says nothing, and has spent it', minutes: 1, answer: 'spent', paidBefore: true, state: PENDING },
  ] as const;
  for (const { way, minutes, answer, paidBefore, state } of cases) {
    // New people for each case, so that their balances start at 0 and the sums at the end come
    // from this case alone.
    const [customer, companion] = [newPerson(), newPerson()];
    hire(service, companion.uid);
    moveCoins(service, { requestId: way, to: customer.uid, amount: 100, reason: 'top up' });
    const skillId = `${companion.uid}_mobile_legends`;
    const { gameAccompanyOrderInfo } = await customer.orders.create({ companionUid: companion.uid, skillId, times: 1, totalPrice: 60 });
    const order = { orderId: gameAccompanyOrderInfo!.order!.orderId };
    await customer.orders.pay({ ...order, price: 60 });
    await companion.orders.accept(order);
    await write(companion, customer.uid);
    await companion.orders.confirm(order);
    // Accepting and confirming happened at the same faked moment. Moving the acceptance back gives
    // the games their length: 30 minutes or 1.
    service.database.run('UPDATE companion_order SET accepted_at = served_at - ? WHERE id = ?', [minutes * MINUTE, BigInt(order.orderId)]);
    // Both times move back by the same 25 hours, so the length of the games stays what it was.
    if (paidBefore) {
      service.database.run('UPDATE companion_order SET served_at = served_at - ?1, accepted_at = accepted_at - ?1 WHERE id = ?2', [
        25 * 60 * MINUTE,
        BigInt(order.orderId),
      ]);
      // Called for what it brings about and not for its answer: after it the companion holds the
      // diamonds, 48 for a price of 60.
      await customer.orders.getInfo(order); // a day has passed
      expect(diamonds(companion.uid), way).toBe(48n);
    }
    await customer.orders.refund({ ...order, reason: 'No' });
    // An order takes one request for a refund; the second is refused while the first is still
    // open.
    await expect(customer.orders.refund({ ...order, reason: 'No' })).rejects.toThrow('already');
    // Turns the diamonds into coins before the companion agrees, so the refund has to be taken
    // from there. The last check of the loop wants those coins gone as well.
    if (answer === 'changed') spendIncome(service, companion.uid, { requestId: way });
    if (answer === 'accept' || answer === 'changed') await companion.orders.accept(order);
    if (answer === 'cancel') await companion.orders.cancel(order);
    // Of 48 diamonds 28 are left, too few to give back what was earned, so the refund stays
    // pending.
    if (answer === 'spent')
      moveCoins(service, { requestId: `${way} spent`, from: companion.uid, amount: 20, currency: 'blueDiamond', reason: 'x' });
    const pushToUser = vi.fn();
    // Claims that everybody is connected and catches what is pushed to them, so that the notices
    // can be counted without a real connection.
    decideRefunds({ ...service, now: () => Date.now() + 25 * 60 * MINUTE, isConnected: () => true, pushToUser });
    const notices = pushToUser.mock.calls.filter(([uid, schema]) => uid === companion.uid && schema === InAppNotificationSchema);
    // Only a companion who said nothing and whose refund went through is told. With the diamonds
    // spent nothing has been decided, so there is no notice either.
    expect(notices, way).toHaveLength(answer === 'none' ? 1 : 0); // who has decided it knows
    expect((await customer.orders.getInfo(order)).gameAccompanyOrderInfo!.order!.refundState, way).toBe(state);
    // From 100 coins and a price of 60: accepted, the customer has all of it again; rejected, 40
    // are left and the companion keeps 48; pending, the customer still lacks the 60 and the
    // companion has 48 less the 20 spent.
    const purses = { [ACCEPT]: [100n, 0n], [REJECT]: [40n, 48n], [PENDING]: [40n, 28n] }[state];
    expect([balanceOf(service, customer.uid), diamonds(companion.uid)], way).toEqual(purses);
    expect(balanceOf(service, companion.uid), way).toBe(0n);
  }
});
