import { expect, test } from 'vitest';
import { isPushConnected } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { sessionScope, startSession } from '#core/session';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { setFollow } from '#server/contacts/follows';
import { createRoom } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';

const service = await connectToService();

test('who sits in another room hears when somebody they follow wants players, until nobody is wanted', async () => {
  const newPerson = () => signedInPerson(service, {}, { rooms: TopicChannel });
  const [me, friend, stranger] = [newPerson(), newPerson(), newPerson()];
  setFollow(service, me.uid, friend.uid);
  const open = ({ uid }: { uid: bigint }, tabId: number) => createRoom(service, { ownerUid: uid, name: 'Squad', tabId });
  startSession(me.uid, me.token);
  keepPersonalPush(sessionScope());
  const room = await joinChannel({ channelId: open(me, 101) });
  await until(() => expect(isPushConnected.value).toBe(true));

  const calls = () => room.calls.all.value.map(({ targetChannelId }) => targetChannelId);
  const [wanted, unknown] = [open(friend, 202), open(stranger, 202)];
  await stranger.rooms.publishChannel({ channelId: unknown, tabId: 202 });
  await friend.rooms.publishChannel({ channelId: wanted, tabId: 202 });
  await until(() => expect(calls()).toEqual([wanted]));
  await friend.rooms.cancelPublishChannel({ channelId: wanted });
  await until(() => expect(calls()).toEqual([]));
});
