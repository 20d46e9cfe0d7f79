/*
 * Plays one battle from search to result, with the real client code on one side and a service in
 * the same process on the other. The steps build on each other: the invitation leads to the
 * battle, the gift decides it, and forgetting the other owner ends it. Whatever arrives by push is
 * awaited with until.
 */
import { expect, test } from 'vitest';
import { startSession } from '#core/session';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { giftOf } from '#server/gifts/giftList';
import { deliver } from '#server/gifts/giving';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';
// What shows the result is here before it is wanted: nothing must be on its way when the test is over.
import './BattleDialogs';

const service = await connectToService();

test('a room challenges another, and the one that is given more wins', async () => {
  // Only the first person uses the client; the other two act through direct calls.
  const [me, eva, guest] = [signedInPerson(service), signedInPerson(service), signedInPerson(service)];
  // The index goes into the name, so the own room is "Room 0" and the other "Room 1", the only one
  // the search may return.
  const [mine, hers] = [me, eva].map(({ uid }, index) => createRoom(service, { ownerUid: uid, name: `Room ${index}`, tabId: 101 }));
  for (const { uid } of [eva, guest]) enterRoom(service, roomOf(service, hers!), uid);
  startSession(me.uid, me.token);
  const room = await joinChannel({ channelId: mine! });
  // battle.ts copies running from these details whenever they change, so they should be there
  // before the battle begins.
  await until(() => expect(room.isConnected.value && room.info.more.value !== undefined).toBe(true));

  expect((await room.battle.search()).map(({ channelName }) => channelName)).toEqual(['Room 1']);
  const { invitationId } = await room.battle.challenge(hers!);
  await expect(room.battle.challenge(hers!)).rejects.toThrow('please wait');
  // Being in the invited room is not enough to accept for it.
  await expect(callAs(service, TopicChannel, guest.token).acceptPkInvitation({ invitationId })).rejects.toThrow('administrators');
  await callAs(service, TopicChannel, eva.token).acceptPkInvitation({ invitationId });
  // Some time passes before the countdown is read, hence a lower bound and not an exact number.
  await until(() => expect(room.battle.secondsLeft.value).toBeGreaterThan(290));
  expect(room.battle.celebration.value?.kind).toBe('start');
  await expect(room.pk.begin(300n)).rejects.toThrow('Another PK');

  const receivers = [{ uid: eva.uid, nickname: '', gender: 1 }];
  deliver(service, { data: giftOf(1n)!, amount: 70, sender: guest.uid, receivers, roomId: hers!, price: 70 });
  await until(() => expect(room.battle.running.value?.toChannel?.score).toBe(70n));
  const id = room.battle.running.value!.pkId;
  // The invited room is toChannel and therefore "right". The guest entered that room and not the
  // one joined here, hence false.
  expect((await room.pk.fetchGivers('right', id)).map(({ userInfo, pkNum, inRoom }) => [userInfo?.uid, pkNum, inRoom])).toEqual([
    [guest.uid, 70, false],
  ]);

  const winners: bigint[] = [];
  room.battle.onEvent(({ event }) => void (event.case === 'pkFinish' && winners.push(event.value.winChannelId)));
  // Ends the battle without waiting for the clock; her room still wins by 70 to 0.
  service.database.transaction(() => service.forgetPerson(eva.uid)); // and her room with her
  await until(() => expect(winners).toEqual([hers]));
  // Needs no waiting: running is emptied before the listeners hear of pkFinish.
  expect(room.battle.running.value).toBeUndefined();
  await until(() =>
    expect(room.chat.lines.value.at(-1)?.content).toMatchObject({ case: 'battleResult', value: { toChannel: { score: 70n } } }),
  );
});
