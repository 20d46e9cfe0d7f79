/*
 * Tests how seats are split into teams, then plays one PK from start to result against a service
 * running in the test. The second test follows a single path: people sit down, the owner starts
 * the PK, gifts become points, the time runs out, and the result reaches both the chat and the
 * result request. Its steps build on each other, so their order matters.
 */
import { expect, test } from 'vitest';
import { pkSideOf } from '#core/pkSides';
import { startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { endPks } from '#server/room/pk';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { takeSeat } from '#server/room/seats';
import { callAs, signedInPerson } from '#server/testing';
import { moveCoins } from '#server/wallet/wallet';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';

const service = await connectToService();

// Place 0 is on neither side. The others form rows whose first half is left and second half right:
// rows of four with 9 seats, rows of six with 19. Twelve seats give no teams at all, hence the
// empty lists.
test.each([
  [9, 'left 1 2 5 6, right 3 4 7 8'],
  [19, 'left 1 2 3 7 8 9 13 14 15, right 4 5 6 10 11 12 16 17 18'],
  [12, 'left , right '],
])('the teams of %s seats', (count, teams) => {
  const of = (side: string) => Array.from({ length: count }, (_, place) => place).filter((place) => pkSideOf(place, count) === side);
  expect(`left ${of('left').join(' ')}, right ${of('right').join(' ')}`).toBe(teams);
});

test('gifts are points for the team of the seat, until the time is up', async () => {
  const [me, ben, eva] = [signedInPerson(service), signedInPerson(service), signedInPerson(service, { nickname: 'Eva' })];
  const channelId = createRoom(service, { ownerUid: me.uid, name: 'Tea', tabId: 101, seatCount: 9 });
  for (const { uid } of [ben, eva]) enterRoom(service, roomOf(service, channelId), uid);
  // Seat numbers start at 1 and places at 0. Number 2 is place 1, on the left; number 5 is place
  // 4, on the right.
  takeSeat(service, channelId, ben.uid, { number: 2 });
  takeSeat(service, channelId, eva.uid, { number: 5 });
  moveCoins(service, { requestId: 'pocket', to: me.uid, amount: 10_000, reason: 'top up' });
  startSession(me.uid, me.token);
  const room = await joinChannel({ channelId });
  // The checks below depend on pushed events and on the loaded seats, so nothing starts before
  // both are there.
  await until(() => expect(room.isConnected.value && room.seats.isLoaded.value && room.info.more.value !== undefined).toBe(true));

  // Ben only sits in the room, while the owner may start. The length is in seconds, as the
  // countdown check after it shows.
  await expect(callAs(service, Channel, ben.token).startChannelPk({ channelId, duration: 300n })).rejects.toThrow('administrators');
  await room.pk.begin(300n);
  await until(() => expect(room.pk.secondsLeft.value).toBeGreaterThan(290));
  await expect(room.seats.setCount(12)).rejects.toThrow('while a PK is in progress');

  const give = (receiver: bigint, amount: number) =>
    callAs(service, GiftSrv, me.token).givingGiftV2({ receivers: [receiver], giftId: 1n, amount, channelId });
  // Gift 1 brings one point for ten pieces here: 50 make 5 for the left, 120 make 12 for the
  // right.
  await give(ben.uid, 50);
  await give(eva.uid, 120);
  await until(() => expect([room.pk.scoreOf('left'), room.pk.scoreOf('right')]).toEqual([5, 12]));
  // Only the last update counts. Ben's points were already in when Eva's arrived, so the left side
  // didn't change again.
  expect(room.pk.changed.value).toEqual(['right']);
  expect(room.seats.all.value[4]?.pkScore).toBe(12n);
  expect((await room.pk.fetchGivers('right')).map(({ userInfo, pkNum }) => [userInfo?.uid, pkNum])).toEqual([[me.uid, 12]]);

  // Kept now, because running becomes undefined when the PK ends.
  const id = room.pk.running.value!.pkId;
  // Moves the end to the present, so that endPks finds the PK due without a wait of 300 seconds.
  service.database.run('UPDATE room_pk SET ends_at = ? WHERE id = ?', [service.now(), id]);
  endPks(service);
  await until(() => expect(room.pk.running.value).toBeUndefined());
  await until(() => expect(room.chat.lines.value.at(-1)?.content).toEqual({ case: 'pkResult', value: { id, winner: 'right' } }));
  // The second team of the reply is the right one. Its best is Eva, who received the gifts, not
  // the person who gave them.
  expect((await room.pk.fetchResult(id))[1]?.mvp?.userInfo?.nickname).toBe('Eva');
});
