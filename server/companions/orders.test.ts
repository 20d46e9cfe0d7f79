/*
 * Drives companion orders through the same calls that a customer and a companion make, and checks
 * the state of the order and the coins on both sides after the steps that matter. Most tests begin
 * with meet(), which makes two new people and returns calls bound to their tokens. They share one
 * service and one database, so what keeps them apart is the new people, not an empty table. Time
 * is moved by handing endLateOrders or answerOrders a copy of the service with another now(), or
 * by writing a moment into the order's row.
 */
import { fromBinary } from '@bufbuild/protobuf';
import { expect, test, vi } from 'vitest';
import { Auth } from '#proto/auth/auth_pb';
import { Gender } from '#proto/core/enums_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import { EvaluationType } from '#proto/gameaccompany/enums_pb';
import {
  FlashOrderGameType,
  FlashOrderMatchStatus,
  FlashOrderOfferStatus,
  FlashOrderSelectorGender,
  FlashOrderService,
} from '#proto/gameaccompany/flashorder/flashorder_pb';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { PayloadSchema } from '#proto/messenger/message_pb';
import { InAppNotificationSchema } from '#proto/offline_push/offline_push_pb';
import { startService } from '#server/start';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { answerOrders } from './life';
import { endLateOrders } from './orders';
import { hire, rate } from './testing';

const service = await useService();

/**
 * The customer starts with 200 coins and the companion with no blue diamonds; the sums expected in
 * the tests rest on that. A skill made by hire() costs 60 a game until the companion changes it.
 */
async function meet() {
  const [customer, companion] = [signedInPerson(service), signedInPerson(service, { nickname: 'Ben' })];
  moveCoins(service, { requestId: `pocket ${customer.uid}`, to: customer.uid, amount: 200, reason: 'top up' });
  hire(service, companion.uid);
  const { skillIntroduction } = await callAs(service, GameAccompany, customer.token).getSkillIntroduction({ uid: companion.uid });
  const skillId = skillIntroduction[0]!.skillId;
  const [buys, serves] = [callAs(service, Order, customer.token), callAs(service, Order, companion.token)];
  // The order is placed but not paid. Two games cost 120, which leaves 80 of the 200 coins once it
  // is paid; the total has to be sent along.
  const place = async (times = 2) => {
    const answer = await buys.create({ companionUid: companion.uid, times, skillId, totalPrice: 60 * times });
    return answer.gameAccompanyOrderInfo!.order!.orderId;
  };
  const stateOf = async (orderId: string) => (await buys.getInfo({ orderId })).gameAccompanyOrderInfo!.order!.orderState;
  // Two currencies in a fixed order: what the customer has in coins, then what the companion has
  // earned in blue diamonds. Both are bigint, hence the n in the expected values.
  const purses = () => [balanceOf(service, customer.uid), balanceOf(service, companion.uid, 'blueDiamond')];
  return { customer, companion, skillId, buys, serves, place, stateOf, purses };
}

test('an order is paid once, served, confirmed and reviewed', async () => {
  const { companion, buys, serves, place, stateOf, purses } = await meet();
  const orderId = await place();
  // Nobody can accept before the order is paid: it still waits in NEED_PAY.
  await expect(serves.accept({ orderId })).rejects.toThrow('changed');
  await expect(buys.pay({ orderId, price: 1 })).rejects.toThrow('price');
  // Both calls have to succeed, or Promise.all would reject, yet the coins may move once: 200 -
  // 120 = 80. In step() the UPDATE asks for the state that was read before, so a second payment
  // finds no row to move.
  await Promise.all([buys.pay({ orderId, price: 120 }), buys.pay({ orderId, price: 120 })]);
  expect(purses()).toEqual([80n, 0n]);
  await expect(buys.accept({ orderId })).rejects.toThrow('Only the companion');

  await serves.accept({ orderId });
  await expect(buys.cancel({ orderId })).rejects.toThrow('changed');
  // The same call means something else for each side: from the companion it leads to NEED_CONFIRM
  // and pays nothing yet, from the customer it ends the order and pays the income.
  await serves.confirm({ orderId });
  expect(await stateOf(orderId)).toBe(OrderState.NEED_CONFIRM);
  await buys.confirm({ orderId });
  await expect(buys.confirm({ orderId })).rejects.toThrow('changed');
  // The companion gets 80 percent of the total, 120 * 80 / 100 = 96, and the refused second
  // confirmation adds nothing.
  expect(purses()).toEqual([80n, 96n]);

  await buys.evaluate({ orderId, scoreSkill: 10, scoreAttitude: 9, evaluation: 'Won it all' });
  await expect(buys.evaluate({ orderId, scoreSkill: 2, scoreAttitude: 2 })).rejects.toThrow('review');
  const { couponList } = await buys.getUserAccompanyCoupon({});
  // The list may hold other coupons too, so this looks for one that fits instead of comparing the
  // whole list.
  expect(couponList.map(({ config, grantOrderId }) => [config!.percent, grantOrderId])).toContainEqual([90, orderId]); // for good words
  const { items } = await buys.getItsAccompanyOrderEvaluate({ companionUid: companion.uid });
  expect(items).toMatchObject([{ evaluation: 'Won it all', nickname: 'Ana' }]);
  const received = await serves.getInfoList({ isCompanion: true });
  expect(received).toMatchObject({ receivedBlueDiamond: 96n, notArrivedBlueDiamond: 0n, loadMore: '' });
});

test('who says nothing for a week has no say any more, and changes no score', async () => {
  const { companion, buys, place } = await meet();
  const orderId = await place();
  await buys.pay({ orderId, price: 120 });
  // The row is written directly because the calls of the shared service run on its own clock. This
  // goes round step(), so no income is paid here and the purses are not worth checking. The end
  // lies exactly 7 * 24 hours back, which already counts as too late.
  service.database.run('UPDATE companion_order SET state = ?, ended_at = ? WHERE id = ?', [
    OrderState.FINISHED_BY_COMPANION,
    service.now() - 7 * 24 * 3_600_000,
    BigInt(orderId),
  ]);
  await expect(buys.evaluate({ orderId, scoreSkill: 2, scoreAttitude: 2 })).rejects.toThrow('review');
  const { gameAccompanyOrderInfo } = await buys.getInfo({ orderId });
  // The system has closed the review in the customer's place. Its score stays 0, and the order is
  // missing from the companion's reviews, so silence can't pull an average down.
  expect(gameAccompanyOrderInfo!.order).toMatchObject({ evaluationType: EvaluationType.EVALUATION_TYPE_SYSTEM, scoreSkill: 0 });
  expect((await buys.getItsAccompanyOrderEvaluate({ companionUid: companion.uid })).totalCount).toBe(0);
});

test('the two read in their conversation what becomes of an order', async () => {
  const { customer, companion, buys, serves, place } = await meet();
  const orderId = await place();
  await buys.pay({ orderId, price: 120 });
  await serves.accept({ orderId });
  await buys.confirm({ orderId });
  // Takes what the customer sent and what they received. The customer is new, so the conversation
  // holds nothing but this order, and the ids give the order in which it was written.
  const messages = service.database.all<{ sender: bigint; payload: Uint8Array }>(
    'SELECT sender, payload FROM message WHERE ?1 IN (sender, receiver) ORDER BY id',
    [customer.uid],
  );
  // Placing the order leaves the first message, with status 0 because nothing has become of it
  // yet. Paying adds none, since step() skips the chat for NEED_ACCEPT. The sender is whoever did
  // the step: sidesOf() names the companion for TRANSACTION and the customer for FINISHED_BY_USER.
  expect(
    messages.map(({ sender, payload }) => {
      const { content } = fromBinary(PayloadSchema, payload);
      // A message of another kind becomes false here, so it would make the comparison fail instead
      // of being passed over.
      return [sender, content.case === 'accompanyOrderSystemMessage' && content.value.accompanyOrderStatus];
    }),
  ).toEqual([
    [customer.uid, 0],
    [companion.uid, OrderState.TRANSACTION],
    [customer.uid, OrderState.FINISHED_BY_USER],
  ]);
});

test('what is refused, taken back or forgotten is paid back', async () => {
  const { buys, serves, place, stateOf, purses } = await meet();
  const ends = [
    { end: (orderId: string) => serves.cancel({ orderId }), state: OrderState.INVALID_REFUSED },
    { end: (orderId: string) => buys.cancel({ orderId }), state: OrderState.INVALID_CANCELLED },
    {
      // One minute more than ACCEPT_MS. The copy differs only in its clock and works on the same
      // database, so orders that other tests left waiting can end here as well.
      end: () => endLateOrders({ ...service, now: () => Date.now() + 16 * 60_000 }),
      state: OrderState.INVALID_TIMEOUT,
    },
  ];
  // The same customer goes through all three rounds, so a round that kept any coins would show at
  // once in the purse and in the rounds after it.
  for (const { end, state } of ends) {
    const orderId = await place();
    await buys.pay({ orderId, price: 120 });
    await end(orderId);
    expect(await stateOf(orderId)).toBe(state);
    expect(purses()).toEqual([200n, 0n]);
  }
  // Four games cost 240, more than the 200 coins. Placing such an order is allowed; the purse is
  // looked at when it is paid.
  await expect(buys.pay({ orderId: await place(4), price: 240 })).rejects.toThrow('enough');
});

test('a block ends an order that nobody has begun to play, and who is paid can’t take the coins along', async () => {
  // Once the order is accepted, the side that blocks decides. A companion who blocks gives the 120
  // coins back, but a customer who does so stays bound: the order remains in TRANSACTION and the
  // purse at 80. Otherwise the customer could have the game and keep the price.
  for (const [blocker, accepted, state, coins] of [
    ['customer', false, OrderState.INVALID_CANCELLED, 200n],
    ['companion', false, OrderState.INVALID_REFUSED, 200n],
    ['companion', true, OrderState.INVALID_REFUSED, 200n],
    ['customer', true, OrderState.TRANSACTION, 80n],
  ] as const) {
    const sides = await meet();
    const orderId = await sides.place();
    await sides.buys.pay({ orderId, price: 120 });
    if (accepted) await sides.serves.accept({ orderId });
    const other = sides[blocker === 'customer' ? 'companion' : 'customer'];
    await callAs(service, Friendship, sides[blocker].token).block({ uid: other.uid });
    if (!accepted) await expect(sides.serves.accept({ orderId })).rejects.toThrow('changed');
    // The second argument of expect names the row of the table, as a failure in a loop wouldn't
    // tell which one it was.
    expect([await sides.stateOf(orderId), sides.purses()[0]], `${blocker}, ${accepted}`).toEqual([state, coins]);
    // The block also stops new orders, in whichever direction it goes. The customer reads a
    // different reason depending on who blocked.
    await expect(sides.place()).rejects.toThrow(blocker === 'customer' ? 'have blocked' : 'take your orders');
  }
});

test('a coupon makes one game cheaper, once, and comes back with an order that was not played', async () => {
  const { companion, skillId, buys, place, purses } = await meet();
  const coupons = async () => {
    const answer = await buys.batchGetAccompanyCoupon({ companionUidList: [companion.uid], collectionId: 'mobile_legends' });
    return answer.userCouponList[0]!.couponList;
  };
  const [half, fifth] = await coupons();
  const couponId = String(half!.couponId);
  // The percent is what remains to be paid, not what is taken off: 50 leaves half the price, 80
  // leaves four fifths.
  expect([half!.config!.percent, fifth!.config!.percent]).toEqual([50, 80]);
  // The coupon covers one game of the three: 30 + 60 + 60 = 150 instead of 180.
  expect(await buys.getPrice({ skillId, times: 3, couponId })).toMatchObject({ discountedTotalPrice: 150, newCustomerPrice: true });
  const order = { companionUid: companion.uid, skillId, times: 1, totalPrice: 30, couponId };
  await buys.create(order);
  const other = signedInPerson(service).uid;
  hire(service, other);
  // The unpaid order with the first companion holds the coupon at this moment. replaceUnpaid()
  // looks only at orders between the same two, so an order with somebody else doesn't free it.
  await expect(buys.create({ ...order, companionUid: other, skillId: `${other}_mobile_legends` })).rejects.toThrow('coupon');
  // Whoever hasn't seen that the order was placed orders it again, at the same price.
  const { gameAccompanyOrderInfo } = await buys.create(order);
  // The id has to come from this second answer, since the first order has been replaced and can't
  // be paid any more.
  const { orderId } = gameAccompanyOrderInfo!.order!;
  await buys.pay({ orderId, price: 30 });
  expect(purses()).toEqual([170n, 0n]);
  expect(await coupons()).toHaveLength(1);
  // Cancelling a paid order undoes both halves in one transaction: close() gives the 30 coins
  // back, and step() frees the coupon because the order ended without being played.
  await buys.cancel({ orderId });
  expect(await coupons()).toHaveLength(2);
  expect(purses()).toEqual([200n, 0n]);
  // Having coupons forces nobody to use them: without a couponId the full 60 is the right total.
  await expect(place(1)).resolves.toBeTruthy();
});

test('a companion changes what a skill costs and promises', async () => {
  const { companion, skillId, buys, stateOf } = await meet();
  const skills = callAs(service, GameAccompany, companion.token);
  const collectionId = 'mobile_legends';
  const beforeGold = await skills.getCompanionSkill({ collectionId });
  expect(beforeGold.tags?.sections.find(({ id }) => id === 'price')?.tagsSelectorInput?.tags.map(({ id }) => id)).toEqual(['60']);
  rate(service, companion.uid, 300);
  const { tags } = await skills.getCompanionSkill({ collectionId });
  // Selects one tag and clears the others of its section, as a selector would. It changes tags in
  // place, and save() sends that same object whole, so earlier choices go along with later ones.
  const choose = (section: string, id: string) => {
    for (const tag of tags!.sections.find((one) => one.id === section)!.tagsSelectorInput!.tags) tag.selected = tag.id === id;
  };
  const save = () => skills.updateSkill({ update: { case: 'updateTagCollection', value: { tags: tags! } } });
  choose('price', '90');
  choose('buy_n', '3');
  choose('win', 'rank_epic');
  tags!.sections.find(({ id }) => id === 'introduction')!.textInput!.value = ' I carry you ';
  await save();
  const detail = await callAs(service, GameAccompany, signedInPerson(service).token).getSkillDetailInfo({
    uid: companion.uid,
    collectionId,
  });
  expect(detail.skillDetail).toMatchObject({
    introduction: { text: 'I carry you' },
    currentSkillIntroduction: { orderConfig: { openBuyN: true, buyN: 3, openWinWin: true, tagId: 'rank_epic' } },
  });
  const { gameAccompanyOrderInfo } = await buys.create({ companionUid: companion.uid, skillId, times: 3, totalPrice: 270 });
  // Three games are paid at the new price, 3 * 90 = 270, and the fourth comes free through buy_n.
  expect(gameAccompanyOrderInfo!.order!.times).toBe(4);

  // Every save sends all sections, so a refused value has to be replaced before the next one is
  // tried; otherwise save() would fail for the earlier reason.
  tags!.sections.find(({ id }) => id === 'voice')!.audioSelectorInput!.url = '/files/audio/../../service.db';
  await expect(save()).rejects.toThrow('did not arrive');
  tags!.sections.find(({ id }) => id === 'voice')!.audioSelectorInput!.url = '';
  choose('price', '1');
  await expect(save()).rejects.toThrow('choose a price');
  // One point below the 300 that allowed other prices above. The options in tags were read at 300,
  // so the price is checked against the rating at the time of saving, not against what the form
  // once offered.
  rate(service, companion.uid, 299);
  choose('price', '120');
  await expect(save()).rejects.toThrow('from gold on');

  // What nobody has begun to play ends with the skill.
  const orderId = gameAccompanyOrderInfo!.order!.orderId;
  // The order was never paid, so close() ends it without moving coins.
  await skills.deleteSkill({ collectionId });
  expect(await stateOf(orderId)).toBe(OrderState.INVALID_COMPANION);
  await expect(buys.getPrice({ skillId, times: 1 })).rejects.toThrow('not offered');
});

test('nobody reads the orders of others', async () => {
  const { place } = await meet();
  const orderId = await place();
  // A stranger gets the same answer as for an order that doesn't exist, because orderOf() asks for
  // the id and the asker in one query. Even its existence stays hidden.
  await expect(callAs(service, Order, signedInPerson(service).token).getInfo({ orderId })).rejects.toThrow('no such order');
});

test('a quick order is offered to companions, who offer themselves back', async () => {
  const { customer, companion, skillId, buys } = await meet();
  const [wants, offers] = [callAs(service, FlashOrderService, customer.token), callAs(service, FlashOrderService, companion.token)];
  const { order } = await wants.createFlashOrder({
    gameType: FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB,
    gender: { gender: FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL, genderName: { value: 'Frauen' } },
    remark: ' calm please ',
  });
  const { orderId } = order!.order!;
  await expect(wants.offerOrder({ orderId })).rejects.toThrow('Only game companions');
  const { orders } = await offers.getMatchingFlashOrder({});
  // Each reads it in their own language.
  expect(orders).toMatchObject([
    {
      remark: 'calm please',
      gender: { genderName: { value: 'Women' } },
      offerStatus: FlashOrderOfferStatus.FLASH_ORDER_OFFER_STATUS_PENDING,
    },
  ]);
  // No client is connected in this test, so the service is made to believe that one is. The spy on
  // pushToUser still calls the real method and only records.
  vi.spyOn(service, 'isConnected').mockReturnValue(true);
  const push = vi.spyOn(service, 'pushToUser');
  await offers.offerOrder({ orderId });
  await offers.offerOrder({ orderId }); // a second tap
  // An array in toMatchObject has to match in length too, so a notification for the second tap
  // would fail here.
  expect(push.mock.calls.filter(([uid]) => uid === customer.uid)).toMatchObject([
    [customer.uid, InAppNotificationSchema, { uid: companion.uid, actionUrl: 'ombrel://flashOrderMatch' }],
  ]);
  // The service is shared with the tests that follow, which would otherwise find everybody
  // connected.
  vi.restoreAllMocks();
  const { matchingFlashOrder } = await wants.getFlashOrderMatch({ orderId });
  expect(matchingFlashOrder!.companions).toMatchObject([{ uid: companion.uid }]);

  await buys.create({ companionUid: companion.uid, times: 1, skillId, totalPrice: 60, flashorderId: orderId });
  const after = await wants.getFlashOrderMatch({ orderId });
  expect(after.matchingFlashOrder!.order!.status).toBe(FlashOrderMatchStatus.FLASH_ORDER_MATCH_STATUS_MATCHED);
  await expect(offers.offerOrder({ orderId })).rejects.toThrow('not open');
});

test('the companions of the world offer themselves for what they can play, and accept', async () => {
  // This test needs companions who act by themselves, so it starts a service of its own and has to
  // close it at the end.
  const world = await startService({ world: 'still' });
  const { uid, token } = signedInPerson(world);
  moveCoins(world, { requestId: 'pocket', to: uid, amount: 1000, reason: 'top up' });
  const [buys, wants] = [callAs(world, Order, token), callAs(world, FlashOrderService, token)];
  // Counted from the present moment, not from the last call: three times later(10) are three
  // rounds at about ten seconds ahead, not thirty.
  const later = (seconds: number) => answerOrders({ ...world, now: () => Date.now() + seconds * 1000 });
  const { order: wish } = await wants.createFlashOrder({
    gameType: FlashOrderGameType.FLASH_ORDER_GAME_TYPE_MLBB,
    gender: { gender: FlashOrderSelectorGender.FLASH_ORDER_SELECTOR_GENDER_GIRL },
  });
  // One companion offers themselves in a round, so three rounds have to bring exactly three, all
  // of the gender that was asked for.
  for (let offers = 0; offers < 3; offers++) later(10);
  const { companions } = (await wants.getFlashOrderMatch({ orderId: wish!.order!.orderId })).matchingFlashOrder!;
  expect(companions.map(({ userInfo }) => userInfo?.gender)).toEqual(Array(3).fill(Gender.FEMALE));
  const [companion] = companions;
  const skillId = `${companion!.uid}_${companion!.accompany!.collectionId}`;
  expect(companion!.accompany!.intro!.input).toBe('Ludo and drawing');
  // These companions have prices that the test doesn't know, so it asks for the total before it
  // places the order.
  const { discountedTotalPrice: totalPrice } = await buys.getPrice({ skillId, times: 1 });
  const { gameAccompanyOrderInfo } = await buys.create({ companionUid: companion!.uid, times: 1, skillId, totalPrice });
  const { orderId } = gameAccompanyOrderInfo!.order!;
  await buys.pay({ orderId, price: totalPrice });
  later(10);
  expect((await buys.getInfo({ orderId })).gameAccompanyOrderInfo!.order!.orderState).toBe(OrderState.TRANSACTION);
  await world.close();
});

test('however an order ends, it shows in both purses and in the companion’s record', async () => {
  // Used with 25 hours, one more than the day that an accepted order may wait to be played and a
  // played one to be confirmed.
  const later = (hours: number) => endLateOrders({ ...service, now: () => Date.now() + hours * 3_600_000 });
  const paid = [80n, 96n];
  const back = [200n, 0n];
  // The last way has purses of its own: the account takes the remaining 80 coins with it, but the
  // companion is paid, since forgetPerson() counts an accepted order as played when the customer
  // goes. Every way starts from an accepted order of 120.
  const ways: readonly [string, (order: { orderId: string }, sides: Awaited<ReturnType<typeof meet>>) => unknown, bigint[]][] = [
    ['the customer says that it is over', (order, { buys }) => buys.confirm(order), paid],
    [
      'the companion says so, and the customer agrees',
      (order, { buys, serves }) => serves.confirm(order).then(() => buys.confirm(order)),
      paid,
    ],
    ['the companion says so, and the customer says nothing', (order, { serves }) => serves.confirm(order).then(() => later(25)), paid],
    ['the companion never plays', () => later(25), back],
    ['the companion deletes their account', (_, { companion }) => callAs(service, Auth, companion.token).cancelAccount({}), back],
    ['the customer deletes theirs', (_, { customer }) => callAs(service, Auth, customer.token).cancelAccount({}), [0n, 96n]],
  ];
  for (const [way, end, purses] of ways) {
    const sides = await meet();
    const orderId = await sides.place();
    await sides.buys.pay({ orderId, price: 120 });
    await sides.serves.accept({ orderId });
    await end({ orderId }, sides);
    expect(sides.purses(), way).toEqual(purses);

    // Played and reviewed are two questions. A customer who deleted their account leaves a played
    // order but can't review it, so the review hangs on purses === paid, which compares the array
    // itself and not its numbers.
    const isPlayed = purses[1] === 96n;
    const review = sides.buys.evaluate({ orderId, scoreSkill: 10, scoreAttitude: 10 });
    if (purses === paid) await review;
    else await expect(review, way).rejects.toThrow();
    // Somebody new asks, because the token of either side may belong to a deleted account by now.
    const { skillIntroduction } = await callAs(service, GameAccompany, signedInPerson(service).token).getSkillIntroduction({
      uid: sides.companion.uid,
    });
    // Missing when the companion deleted their account, as their skills went with it; the counts
    // then fall back to 0.
    const record = skillIntroduction[0];
    expect([record?.orderDescription?.completeOrder ?? 0, record?.scoreDetail?.evaluationCount ?? 0], way).toEqual([
      isPlayed ? 1 : 0,
      purses === paid ? 1 : 0,
    ]);
  }
});

test('an order of the last hour of a month is in that month, also when the clocks change on its last day', async () => {
  const { serves, place } = await meet();
  const orderId = await place();
  // Each range names the first and the last day by their midnight, in seconds, and the last day
  // belongs to it whole. In Berlin 31 October 2027 lasts 25 hours, which is why its two ends have
  // different offsets.
  const months = [
    ['2027-10-01T00:00+02:00', '2027-10-31T00:00+02:00'],
    ['2027-11-01T00:00+01:00', '2027-11-30T00:00+01:00'],
  ].map((days) => days.map((day) => BigInt(Date.parse(day) / 1000)));
  const monthsWith = async (moment: string) => {
    // created_at is kept in milliseconds, unlike the seconds of the range. One order is moved from
    // moment to moment instead of placing several.
    service.database.run('UPDATE companion_order SET created_at = ? WHERE id = ?', [Date.parse(moment), BigInt(orderId)]);
    const lists = months.map(([fromTimestamp, toTimestamp]) =>
      serves.getInfoList({ isCompanion: true, timeZone: 'Europe/Berlin', fromTimestamp, toTimestamp }),
    );
    return (await Promise.all(lists)).map((list) => list.gameAccompanyOrderInfoList.length);
  };
  // 23:30 is 24.5 hours after the midnight that began this day. An end reckoned as midnight plus
  // 24 hours would lose the order from both months.
  expect(await monthsWith('2027-10-31T23:30+01:00')).toEqual([1, 0]);
  expect(await monthsWith('2027-11-01T00:30+01:00')).toEqual([0, 1]);
});

test('quick orders are for who plays that game, and nobody floods companions with them', async () => {
  const { customer } = await meet();
  const other = signedInPerson(service, {}, { offers: FlashOrderService });
  hire(service, other.uid, 'free_fire');
  const wants = callAs(service, FlashOrderService, customer.token);
  const { order } = await wants.createFlashOrder({});
  await expect(other.offers.getMatchingFlashOrder({})).rejects.toThrow('Add this service');
  await expect(other.offers.offerOrder({ orderId: order!.order!.orderId })).rejects.toThrow('Add this service');
  // Sent at once, so the limit has to hold for calls that overlap as well. One refusal among the
  // twelve is enough; the exact limit isn't fixed here.
  await expect(Promise.all(Array.from({ length: 12 }, () => wants.createFlashOrder({})))).rejects.toThrow();
});
