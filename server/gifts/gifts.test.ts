/*
 * Gives gifts through the service's own calls, as signed-in people would, and checks the balances,
 * records, backpacks and messages that are left afterwards. The tests share one service and its
 * database, so those that give something start with giverWith, which makes a new giver, a receiver
 * and a room of their own. Coins are put in directly with moveCoins and backpack gifts with
 * addToBackpack; what follows mostly runs through the clients that giverWith returns. Where a rule
 * is about one request coming twice, the x-request-id header sets its name.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { Backpack } from '#proto/gift/backpack_pb';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { ContributionPeriod } from '#proto/gift/rankings_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { leaveSeat, takeSeat } from '#server/room/seats';
import { callAs, signedInPerson, useService } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { addToBackpack } from './backpack';
import { DRAWS, fortunes, wins } from './chance';
import { giftBox, giftCategories, surprises } from './giftList';

const service = await useService();

/**
 * One rose costs 1 coin and one clover 10, which the balances expected below rely on.
 */
const ROSE = 1n;
const CLOVER = 41n;

/**
 * Makes a giver who stands in a room of their own. The one receiver is signed in but doesn't enter
 * that room, so a gift to them counts as one to somebody who has left.
 */
function giverWith(coins: number) {
  const { uid, token } = signedInPerson(service);
  const receivers = [signedInPerson(service).uid];
  const channelId = createRoom(service, { ownerUid: uid, name: 'Gifts', tabId: 101 });
  enterRoom(service, roomOf(service, channelId), uid);
  // With 0 coins no payment is made at all. The uid in the request's name keeps the pocket money
  // of different givers apart.
  if (coins) moveCoins(service, { requestId: `pocket ${uid}`, to: uid, amount: coins, reason: 'top up' });
  return {
    uid,
    channelId,
    receivers,
    gifts: callAs(service, GiftSrv, token),
    backpack: callAs(service, Backpack, token),
    room: callAs(service, Channel, token),
  };
}
/**
 * Takes the first gift of the type in the order of the categories; a type without any gift fails
 * here with a TypeError.
 */
const idOf = (type: GiftType) => BigInt(giftCategories.flatMap(({ gifts }) => gifts).find((gift) => gift.type === type)!.id);
/**
 * Turns a refusal into its text so that it can be matched. A call that goes through gives 'given',
 * which matches none of the expected reasons and so fails the test.
 */
const reasonOf = (call: Promise<unknown>) =>
  call.then(
    () => 'given',
    (error) => String(error.message),
  );

test.each([
  ['a lucky gift', wins],
  ['a fortune cookie', fortunes],
])('%s brings back less than it costs', (_, chances) => {
  // Chances are counted in DRAWS, so this sum divided by DRAWS is the average multiple of the
  // price that comes back. If 100 of 1000 draws brought 2 times the price, that would be 200 /
  // 1000, or 0.2; the limit is 0.8.
  const back = chances.reduce((sum, { times, chances }) => sum + times * chances, 0);
  expect(back).toBeLessThan(0.8 * DRAWS);
});

test('a thousand fortune cookies in one go have the luck of a thousand', async () => {
  const { uid, channelId, receivers, gifts } = giverWith(20_000);
  // With one receiver, 1000 cookies stay within the most draws for one request, so there is a draw
  // for each cookie. A single draw for the whole lot would often bring nothing and break the limit
  // below.
  await gifts.givingGiftV2({ receivers, giftId: idOf(GiftType.GIFT_TYPE_LUCKY), amount: 1000, channelId });
  // 14,800 on average; less than a third of that comes once in a million.
  expect(balanceOf(service, uid)).toBeGreaterThan(4000n);
});

// Both kinds of giving are tried with a repeated name: 10 roses take 1000 coins to 990 once, not
// to 980.
test('a request that comes twice gives and costs once, and wins once', async () => {
  const { uid, channelId, receivers, gifts } = giverWith(1000);
  const twice = { headers: { 'x-request-id': 'the same' } };
  await gifts.givingGiftV2({ receivers, giftId: ROSE, amount: 10, channelId }, twice);
  await gifts.givingGiftV2({ receivers, giftId: ROSE, amount: 10, channelId }, twice);
  expect(balanceOf(service, uid)).toBe(990n);

  const again = { headers: { 'x-request-id': 'lucky' } };
  const first = await gifts.givingBackCoinsMysteryGiftV2({ receivers, giftId: CLOVER, amount: 5, channelId }, again);
  const second = await gifts.givingBackCoinsMysteryGiftV2({ receivers, giftId: CLOVER, amount: 5, channelId }, again);
  // The answer holds a random comboId, as the request names none. Equal answers therefore show
  // that the first one is given again and not worked out anew.
  expect(second).toEqual(first);
  // 5 clovers cost 50, so 990 becomes 940, plus what was won. backCoins is the win per receiver,
  // which is the whole win with one receiver.
  expect(balanceOf(service, uid)).toBe(940n + first.backCoins);
  // The newest comes first, and two entries for four requests show that the repeats left no
  // record.
  expect((await gifts.getMyChannelGiftRecord({ isSender: true, channelId })).list.map(({ giftAmount }) => giftAmount)).toEqual([5, 10]);
});

test('a gift to two people is paid twice, with coins or from the backpack', async () => {
  const { uid, channelId, receivers, gifts } = giverWith(100);
  // The amount is meant for each receiver: 3 roses for two people are 6, so 100 coins become 94,
  // and 7 roses in the backpack become 1.
  const wish = { receivers: [...receivers, signedInPerson(service).uid], giftId: ROSE, amount: 3, channelId };
  await gifts.givingGiftV2(wish);
  expect(balanceOf(service, uid)).toBe(94n);
  addToBackpack(service, uid, Number(ROSE), 7);
  expect((await gifts.givingBackpackGift(wish)).giftItems).toMatchObject([{ count: 1 }]);
});

test('who has left the room finds the gift in the conversation', async () => {
  const { channelId, receivers, gifts } = giverWith(100);
  // One receiver enters the room and the other stays outside, so a single gift takes both paths.
  const [here, gone] = [receivers[0]!, signedInPerson(service, {}, { chat: Messenger })];
  enterRoom(service, roomOf(service, channelId), here);
  // The name in the message follows the receiver's language, so the rose arrives as "Rosa"
  // whatever the giver speaks.
  service.database.run("UPDATE profile SET language = 'es' WHERE uid = ?", [gone.uid]);
  await gifts.givingGiftV2({ receivers: [here, gone.uid], giftId: ROSE, amount: 3, channelId });
  const { syncMessages } = await gone.chat.sync({});
  expect(syncMessages.map(({ message }) => message!.payload!.content)).toMatchObject([
    { case: 'imGiftMessage', value: { amount: 3, giftName: { defaultValue: 'Rosa' } } },
  ]);
  expect(service.database.all('SELECT 1 FROM message WHERE receiver = ?', [here])).toEqual([]);
});

test('nothing is free because its request is named like another one', async () => {
  const { uid, channelId, receivers, gifts, room } = giverWith(1_000_000);
  const wish = { receivers, channelId, amount: 1 };
  // Seven ways to spend coins. Each takes the request's headers, so that any two of them can be
  // sent under the same name.
  const paid: ((options: { headers: Record<string, string> }) => Promise<unknown>)[] = [
    (named) => gifts.givingGiftV2({ ...wish, giftId: ROSE }, named),
    (named) => gifts.givingBackCoinsMysteryGift({ ...wish, giftId: CLOVER }, named),
    (named) => gifts.givingBackCoinsMysteryGiftV2({ ...wish, giftId: CLOVER }, named),
    (named) => gifts.givingMysteryGift({ ...wish, giftId: idOf(GiftType.GIFT_TYPE_MYSTERY) }, named),
    (named) => gifts.givingLuckyMysteryGift({ ...wish, giftId: idOf(GiftType.GIFT_TYPE_LUCKY_MYSTERY) }, named),
    (named) => gifts.givingImGift({ receiver: receivers[0]!, giftId: BigInt(surprises[0]!.id), amount: 1 }, named),
    (named) => room.sendImMessage({ channelId, message: { content: { case: 'flyText', value: { message: 'Hi' } } } }, named),
  ];
  // Counts payments from the giver, so winnings, which go to them, don't disturb the count.
  const payments = () => service.database.all('SELECT 1 FROM payment WHERE from_uid = ?', [uid]).length;
  for (const first of paid) {
    for (const second of paid) {
      // The name is new for each of the 49 ordered pairs but shared within a pair. The same call
      // twice is a repeat and pays once; two different calls must pay twice although their names
      // are equal.
      const named = { headers: { 'x-request-id': `${paid.indexOf(first)} and ${paid.indexOf(second)}` } };
      const before = payments();
      await first(named);
      await second(named);
      expect(payments() - before, named.headers['x-request-id']).toBe(first === second ? 1 : 2);
    }
  }
});

test('no gift is free because its request is named like a win', async () => {
  const { uid, channelId, receivers, gifts } = giverWith(1_000_000);
  const named = (name: string) => ({ headers: { 'x-request-id': name } });
  const wish = { receivers, channelId, amount: 1 };
  let round = 0;
  // Plays until a round wins, so that `round` then holds the name of a request which has booked a
  // win as well as a price.
  while (!(await gifts.givingBackCoinsMysteryGift({ ...wish, giftId: CLOVER }, named(`round ${round}`))).backCoins) round++;
  const before = balanceOf(service, uid);
  // Winnings are booked under a name with "won" in front. If it stood at the end, this request
  // would carry the very name of that booking, and its rose could pass for already paid.
  await gifts.givingGiftV2({ ...wish, giftId: ROSE }, named(`round ${round} won`));
  expect(balanceOf(service, uid)).toBe(before - 1n);
});

test('refuses what can not be given, and takes nothing for it', async () => {
  const { uid, channelId, receivers, gifts } = giverWith(9);
  const wish = { receivers, giftId: ROSE, amount: 1, channelId };
  // 10 roses cost 10 coins and the giver has 9.
  expect(await reasonOf(gifts.givingGiftV2({ ...wish, amount: 10 }))).toMatch('enough coins');
  expect(await reasonOf(gifts.givingGiftV2({ ...wish, giftVersion: 99 }))).toMatch('price');
  expect(await reasonOf(gifts.givingGiftV2({ ...wish, giftId: 999n }))).toMatch('isn’t there');
  // The giver is dropped from the receivers, so a gift to oneself is refused like a gift to
  // nobody.
  for (const nobody of [[], [uid]]) expect(await reasonOf(gifts.givingGiftV2({ ...wish, receivers: nobody }))).toMatch('who gets');
  expect(await reasonOf(gifts.givingGiftV2({ ...wish, channelId: channelId + 1000n }))).toMatch('enter the room');
  // A rose exists, but this call takes just the kind that clovers belong to, and refuses others as
  // if they weren't there.
  expect(await reasonOf(gifts.givingBackCoinsMysteryGift(wish))).toMatch('isn’t there');
  expect(balanceOf(service, uid)).toBe(9n);
});

test('a box gives what was in it, and a hat something unknown', async () => {
  const { uid, channelId, receivers, gifts } = giverWith(99);
  addToBackpack(service, uid, giftBox.id, 5);
  const wish = { giftId: BigInt(giftBox.id), channelId };
  expect((await gifts.getQuickGiftList({})).list.map(({ gift }) => gift?.giftId)).not.toContain(wish.giftId); // it is opened, not given
  const { giftBoxs, giftItems } = await gifts.openSelfOpen({ ...wish, giftNum: 5 });
  // Five boxes bring five gifts, added up by kind. The two lists in the answer tell the same in
  // different number types and perhaps another order, hence the conversion and the sorting.
  expect(giftBoxs.reduce((sum, { giftNum }) => sum + giftNum, 0n)).toBe(5n);
  expect(giftItems.map(({ info, count }) => [info?.giftId, BigInt(count)]).sort()).toEqual(
    giftBoxs.map(({ giftId, giftNum }) => [giftId, giftNum]).sort(),
  );
  expect(await reasonOf(gifts.openSelfOpen({ ...wish, giftNum: 1 }))).toMatch('enough of this gift');

  // Gift 45 is the hat, and one costs all 99 coins. The receiver's wall must show the gift that
  // came out of it, not the hat.
  const { gift } = await gifts.givingMysteryGift({ receivers, giftId: 45n, amount: 1, channelId });
  expect((await gifts.getGiftWall({ targetUid: receivers[0]! })).itemList).toMatchObject([{ gift: { giftId: gift?.giftId }, amount: 1 }]);
  expect(balanceOf(service, uid)).toBe(0n);
});

test('the backpack gives what is in it, for nothing', async () => {
  const { uid, channelId, receivers, gifts, backpack } = giverWith(0);
  addToBackpack(service, uid, Number(ROSE), 3);
  const wish = { receivers, giftId: ROSE, channelId };
  expect(await reasonOf(gifts.givingBackpackGift({ ...wish, amount: 4 }))).toMatch('enough of this gift');
  // 2 of 3 leave 1, which also shows that the refused request for 4 took nothing. Once the last is
  // given, the gift is gone from the list instead of staying with a count of 0.
  expect((await gifts.givingBackpackGift({ ...wish, amount: 2 })).giftItems).toMatchObject([{ count: 1 }]);
  await gifts.givingBackpackGift({ ...wish, amount: 1 });
  expect((await backpack.getGiftItemList({})).giftList).toEqual([]);
});

test('a gift in a conversation is a message to the other, unless they have blocked the giver or are gone', async () => {
  const { uid, receivers, gifts } = giverWith(100);
  const [receiver = 0n] = receivers;
  await gifts.givingImGift({ receiver, giftId: ROSE, amount: 10 });
  expect(balanceOf(service, uid)).toBe(90n);
  expect(service.database.get('SELECT count(*) AS sent FROM message WHERE sender = ? AND receiver = ?', [uid, receiver])).toEqual({
    sent: 1n,
  });
  // The receiver blocks the giver here. Both this refusal and the one for a closed account leave
  // the balance at the 90 coins it had after the first gift.
  service.database.run('INSERT INTO block (uid, target, since) VALUES (?, ?, 0)', [receiver, uid]);
  expect(await reasonOf(gifts.givingImGift({ receiver, giftId: ROSE, amount: 1 }))).toMatch('doesn’t take your gifts');
  const { uid: gone } = signedInPerson(service);
  service.database.run('UPDATE account SET cancelled_at = 1 WHERE uid = ?', [gone]);
  expect(await reasonOf(gifts.givingImGift({ receiver: gone, giftId: ROSE, amount: 1 }))).toMatch('not here any more');
  expect(balanceOf(service, uid)).toBe(90n);
});

test('points are collected with each wand, and give one great gift', async () => {
  const { channelId, receivers, gifts } = giverWith(5000);
  const wish = { receivers, giftId: 46n, channelId };
  expect(await reasonOf(gifts.givingLuckyMysteryGift({ ...wish, amount: 1, exchangeGift: true }))).toMatch('enough points');
  // 11 wands at 10 points make 110. The great gift takes 100 and brings no points itself, so 10
  // remain.
  await gifts.givingLuckyMysteryGift({ ...wish, amount: 11 });
  expect((await gifts.getLuckyMysteryPoint({ giftId: 46n })).point).toBe(110n);
  const { gift } = await gifts.givingLuckyMysteryGift({ ...wish, amount: 1, exchangeGift: true });
  expect(gift?.price).toBeGreaterThanOrEqual(520);
  expect((await gifts.getLuckyMysteryPoint({ giftId: 46n })).point).toBe(10n);
});

test('gifts to somebody on a seat are added up, by their givers, until the count starts again', async () => {
  const { uid, channelId, gifts } = giverWith(1000);
  const [host, friend] = [signedInPerson(service, { nickname: 'Olga' }), signedInPerson(service, { nickname: 'Ben' })];
  moveCoins(service, { requestId: 'pocket of Ben', to: friend.uid, amount: 1000, reason: 'top up' });
  for (const person of [host, friend]) enterRoom(service, roomOf(service, channelId), person.uid);
  const rose = { receivers: [host.uid], giftId: ROSE, channelId };
  // Waits 2 milliseconds, so that a gift and the sitting down after it don't fall on the same
  // moment.
  const nextMoment = () => new Promise((later) => setTimeout(later, 2));
  // Given before the host sits down, so these 500 count for the week but not for the seat.
  await gifts.givingGiftV2({ ...rose, amount: 500 });
  await nextMoment();
  takeSeat(service, channelId, host.uid, { number: 2 });
  const bensGifts = callAs(service, GiftSrv, friend.token);
  await gifts.givingGiftV2({ ...rose, amount: 10 });
  await bensGifts.givingGiftV2({ ...rose, amount: 25 });
  // Changing seats without leaving keeps the count: 10 and 25 coins are 35, shown as 3, since ten
  // coins make one and the rest is cut off. By giver that is 1 and 2.
  takeSeat(service, channelId, host.uid, { number: 3 });
  const charm = async () => (await gifts.getOnMicCharm({ channelId })).onMicCharm.map(({ value }) => value);
  expect(await charm()).toEqual([3]);
  const { list, myRank } = await gifts.getOnMicContributionList({ uid: host.uid });
  expect(list).toMatchObject([
    { uid: friend.uid, nickname: 'Ben', value: 2, rank: 1 },
    { uid, value: 1, rank: 2 },
  ]);
  expect(myRank).toMatchObject({ uid, rank: 2 });
  // The stranger hasn't entered the room and gets an empty list, not a refusal.
  const stranger = callAs(service, GiftSrv, signedInPerson(service).token);
  expect((await stranger.getOnMicContributionList({ uid: host.uid })).list).toEqual([]);

  // The week counts everything given in the room, on a seat or not: 500 + 10 + 25 = 535, of which
  // 510 are the caller's own.
  const week = await gifts.getContributionList({ channelId, contributionType: ContributionPeriod.WEEK });
  expect(week).toMatchObject({ total: 535n, ownContribution: 510n, contributorList: [{ uid }, { uid: friend.uid }] });

  leaveSeat(service, host.uid);
  await nextMoment();
  takeSeat(service, channelId, host.uid, { number: 2 });
  expect(await charm()).toEqual([0]);
});
