/*
 * Checks the hourly ranking and the top givers of a room against the connected test service. Gifts
 * are given first and moved into the past hour, then a person joins and must see the leaders and
 * the rain; a further gift must reach the open room.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { giftOf } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';

const service = await connectToService();

test('who comes in is told which rooms led the last hour, and who gave most here', async () => {
  const [me, ben, eva] = [signedInPerson(service), signedInPerson(service), signedInPerson(service)];
  const [first, second] = [ben, eva].map(({ uid }) => createRoom(service, { ownerUid: uid, name: 'Tea', tabId: 101 })) as [bigint, bigint];
  for (const { uid } of [ben, eva]) enterRoom(service, roomOf(service, first), uid);
  const give = (sender: bigint, roomId: bigint, amount: number) =>
    deliver(service, { data: giftOf(1n)!, amount, sender, receivers: [{ uid: me.uid, nickname: '', gender: 1 }], roomId, price: amount });
  // 30 against 20 puts the first room ahead of the second, the order expected below.
  give(ben.uid, first, 30);
  give(eva.uid, second, 20);
  // Must come before joining: the room tells of the past hour once, so an empty list fetched then
  // would not be replaced within that hour.
  service.database.run('UPDATE room_hour SET hour = hour - 1');

  startSession(me.uid, me.token);
  const room = await joinChannel({ channelId: first });
  await until(() => expect(room.hourRank.leaders.value.map(({ channelId }) => channelId)).toEqual([first, second]));
  // It rains because the joined room is itself the first leader.
  expect(room.hourRank.isRaining.value).toBe(true);

  give(eva.uid, first, 50);
  const known = room.info.topGivers;
  // Only what Eva gave in this room counts: 50, without her 20 in the other.
  await until(() => expect(known.value[0]).toEqual({ uid: eva.uid, coins: 50n }));
  expect(room.info.contribution.value).toBeGreaterThanOrEqual(50n);
});
