/*
 * Tests giving gifts from the client's room model through to the service's database. Each test
 * starts with a new person who has 100 coins, in a new room owned by a friend. Most checks compare
 * two numbers: coins, which the client shows and lowers in advance, and balanceOf, which is what
 * the service has really booked.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { startSession } from '#core/session';
import { joinChannel, leaveChannel } from '#features/room/entry/joining';
import type { Room } from '#features/room/room';
import { balances, coins, refreshCoins } from '#features/wallet/balances';
import { addToBackpack } from '#server/gifts/backpack';
import { giftBox } from '#server/gifts/giftList';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { takeSeat } from '#server/room/seats';
import { signedInPerson } from '#server/testing';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { connectToService, loseAnswers, until } from '#testing';
import { firstGift, firstGiftFrom, noteFirstGift } from './offers/firstGift';
import { createReceivers } from './receivers';

/**
 * One service serves all tests, so records of earlier tests remain; the queries therefore filter
 * by the sender.
 */
const service = await connectToService();
let room: Room;
let me: bigint;
let friend: bigint;

// The order matters: the coins are booked before refreshCoins asks for them, the session starts
// before the room is joined, and the shop is loaded before a test looks up a gift in it.
beforeEach(async () => {
  const person = signedInPerson(service);
  me = person.uid;
  friend = signedInPerson(service, { nickname: 'Ben' }).uid;
  moveCoins(service, { requestId: `pocket ${me}`, to: me, amount: 100, reason: 'top up' });
  startSession(me, person.token);
  await refreshCoins();
  room = await joinChannel({ channelId: createRoom(service, { ownerUid: friend, name: 'Gifts', tabId: 101 }) });
  await room.gifts.shop.reload();
  expect(coins.value).toBe(100);
});

const to = (...uids: bigint[]) =>
  createReceivers(
    uids.map((uid) => ({ uid, name: 'Ben' })),
    room.gifts.combo.flush,
  );
const choose = (giftId: bigint) => room.gifts.choice.select(room.gifts.shop.giftOf(giftId)!, 1n);

test('a row of presses is taken from the balance at once, and paid when it ends', async () => {
  choose(4n); // ten coins
  const receivers = to(friend);
  expect(await room.gifts.send(receivers)).toBe('done');
  await room.gifts.send(receivers);
  room.gifts.pressAgain();
  // Three presses of ten coins leave 100 - 30 = 70 on the client, while the service has booked
  // nothing yet.
  expect([coins.value, balanceOf(service, me)]).toEqual([70, 100n]);
  room.gifts.combo.flush();
  // The number must not jump back up between the end of the row and its payment.
  expect(coins.value).toBe(70);
  // Ending the row doesn't wait for the delivery, so the balance has to be polled. The three
  // presses then arrive as one record with amount 3.
  await until(() => expect(balanceOf(service, me)).toBe(70n));
  expect(service.database.all('SELECT amount, receiver FROM gift_record WHERE sender = ?', [me])).toEqual([
    { amount: 3n, receiver: friend },
  ]);
});

test('what was taken in advance comes back when the gift can not be given', async () => {
  choose(4n);
  await room.gifts.send(to(friend));
  // With the send above this makes ten presses, 100 coins in all.
  for (let press = 1; press < 10; press++) room.gifts.pressAgain();
  expect(coins.value).toBe(0);
  // The row costs 100, so the service can't book it from 95, though the client could still count
  // it.
  service.database.run('UPDATE balance SET amount = 95 WHERE uid = ?', [me]); // spent on another device
  room.gifts.combo.flush();
  // The client ends at the service's 95, not at the 100 it had before the row.
  await until(() => expect(coins.value).toBe(95));
  expect(balanceOf(service, me)).toBe(95n);
});

test('who leaves the room gives what was counted before', async () => {
  choose(4n);
  await room.gifts.send(to(friend));
  // No flush here: leaving has to end the row and deliver its one press by itself.
  await leaveChannel();
  await until(() => expect(balanceOf(service, me)).toBe(90n));
});

test('a box is opened, and a lucky gift goes on with the next tap', async () => {
  addToBackpack(service, me, giftBox.id, 1);
  await room.gifts.shop.refreshBackpack();
  const [box] = room.gifts.shop.backpack.value;
  room.gifts.choice.select(box!.gift, -1n, box!.count);
  // Nobody is chosen, which is fine for a box: send opens it before it looks at the receivers.
  await room.gifts.send(to());
  // Used up entries can remain with a count of 0, so only those with something left are counted.
  expect(room.gifts.shop.backpack.value.filter(({ count }) => count)).toHaveLength(1);

  choose(41n);
  expect(await room.gifts.send(to(friend))).toBe('done');
  const { lucky } = room.gifts;
  // The argument is the moment of the tap. 0 lies before the first gift was given, so the total
  // stays 1; the later moment below raises it to 2.
  await lucky.tap(0); // made while the first was on its way
  expect(lucky.running.value?.total).toBe(1);
  await lucky.tap(performance.now() + 1);
  expect(lucky.running.value?.total).toBe(2);
  // Unlike a counted row, each lucky tap that counts leaves a record of its own.
  expect(service.database.all('SELECT amount FROM gift_record WHERE gift_id = 41 AND sender = ?', [me])).toHaveLength(2);

  // Another gift isn't lost while the first goes on: it begins a row of its own.
  choose(42n);
  await room.gifts.send(to(friend));
  expect(lucky.running.value).toMatchObject({ total: 1, wish: { gift: { giftId: 42n } } });
  // The gift is the same as in the first row, yet the total starts at 1 again, because giveOne
  // doesn't continue a row.
  await room.gifts.giveOne(room.gifts.shop.giftOf(41n)!, friend, false);
  expect(lucky.running.value).toMatchObject({ total: 1, wish: { gift: { giftId: 41n } } });
});

test('several get theirs in one request, for the price of all', async () => {
  choose(4n);
  const other = signedInPerson(service).uid;
  // Two receivers don't make a row, so the gift is given at once, and the panel stays open for
  // more.
  expect(await room.gifts.send(to(friend, other))).toBe('stay');
  // Ten coins for each of two receivers make 20, already booked by the service without a flush.
  expect([coins.value, balanceOf(service, me)]).toEqual([80, 80n]);
});

test('who has coins gives them, also before the app has heard how many there are', async () => {
  choose(4n);
  // Only the client's number is 0; the service still has 100. Sending has to find that out before
  // it turns to the wallet.
  balances.value = { ...balances.peek(), coins: 0 };
  expect(await room.gifts.send(to(friend))).toBe('done');
  expect(coins.value).toBe(90);
});

test('a gift whose answers got lost is paid once when somebody tries again; quick taps are each one more', async () => {
  const giveOne = () => room.gifts.giveOne(room.gifts.shop.giftOf(4n)!, friend, false);
  // From here the answers are lost, until the returned function is called.
  const hearAgain = loseAnswers();
  expect(await giveOne()).toBe('network_error');
  hearAgain();
  // The balance is 100 - 10 = 90 after two attempts: the second is taken for the same request as
  // the first.
  expect([await giveOne(), balanceOf(service, me)]).toEqual(['success', 90n]);
  // These three overlap, yet each is a gift of its own: 90 - 30 = 60.
  await Promise.all([giveOne(), giveOne(), giveOne()]);
  expect(balanceOf(service, me)).toBe(60n);
});

test('whom the service puts out of the room has their coins back', async () => {
  choose(4n);
  await room.gifts.send(to(friend));
  expect(coins.value).toBe(90);
  // Ending the scope directly stands for being put out. Unlike leaving, it returns the ten coins
  // taken in advance at once.
  room.scope.end();
  expect(coins.value).toBe(100);
});

test('a new person is offered once to give those on the seats something that costs nothing', async () => {
  enterRoom(service, roomOf(service, room.id), friend);
  takeSeat(service, room.id, friend, { number: 2 });
  // The friend sat down after this person had joined, and the welcome belongs to the moment of
  // entering. Hence the second join below.
  expect(firstGiftFrom(room.info.more.value?.enterEvent?.enterWelcome)).toBeUndefined(); // nobody sat there
  await leaveChannel();
  room = await joinChannel({ channelId: room.id });
  await room.gifts.shop.reload();
  // The further info arrives after the join has finished, so it is awaited before the welcome is
  // read.
  await until(() => expect(room.info.more.value).toBeDefined());
  const welcome = firstGiftFrom(room.info.more.value?.enterEvent?.enterWelcome)!;
  const first = (await firstGift(room, welcome))!;
  expect(first.receivers).toEqual([friend]);

  // It can also welcome somebody who is newer still.
  const told = vi.spyOn(service, 'pushToUser');
  const { uid } = signedInPerson(service);
  enterRoom(service, roomOf(service, room.id), uid);
  const welcomed = { event: { case: 'newUserWelcomeGiftNotify', value: { giftIds: [welcome.giftId], userInfo: { uid } } } };
  // The calls are searched by receiver, as others may be told something too; the third argument is
  // the message.
  expect(told.mock.calls.find(([to]) => to === me)?.[2]).toMatchObject(welcomed);
  told.mockRestore();

  // The second call gives nothing and answers false, so the database below holds a single record
  // and the balance is untouched.
  expect([await first.give(), await first.give()]).toEqual([true, false]);
  expect(balanceOf(service, me)).toBe(100n);
  expect(service.database.all('SELECT receiver, amount FROM gift_record WHERE sender = ?', [me])).toEqual([
    { receiver: friend, amount: 1n },
  ]);
  noteFirstGift();
  // The same welcome offers nothing once the first gift has been noted.
  expect(firstGiftFrom(welcome)).toBeUndefined();
});
