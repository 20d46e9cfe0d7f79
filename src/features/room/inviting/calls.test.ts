/*
 * Checks both ends of the calls for players. The first test goes through the test service, with a
 * real room and a push connection, to see whose calls arrive and that a cancelled one goes. The
 * second feeds pushes straight into createCalls under fake timers, to see when a renewed call runs
 * out.
 */
import { create } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { expect, test, vi } from 'vitest';
import { isPushConnected } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { dispatchPush } from '#core/push/subscribe';
import { sessionScope, startSession } from '#core/session';
import { InviteEventSchema, InviteInfoSchema } from '#proto/game/invite/invite_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { setFollow } from '#server/contacts/follows';
import { createRoom } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';
import { joinChannel } from '../entry/joining';
import { createTestGround } from '../testing';
import { createCalls } from './calls';

const service = await connectToService();

test('who sits in another room hears when somebody they follow wants players, until nobody is wanted', async () => {
  const newPerson = () => signedInPerson(service, {}, { rooms: TopicChannel });
  const [me, friend, stranger] = [newPerson(), newPerson(), newPerson()];
  // Only the friend is followed, so the stranger's room serves as the counterexample.
  setFollow(service, me.uid, friend.uid);
  const open = ({ uid }: { uid: bigint }, tabId: number) => createRoom(service, { ownerUid: uid, name: 'Squad', tabId });
  startSession(me.uid, me.token);
  keepPersonalPush(sessionScope());
  const room = await joinChannel({ channelId: open(me, 101) });
  // Publishing before the connection stands could lose the push, and the wait below would run out.
  await until(() => expect(isPushConnected.value).toBe(true));

  const calls = () => room.calls.all.value.map(({ targetChannelId }) => targetChannelId);
  const [wanted, unknown] = [open(friend, 202), open(stranger, 202)];
  // The stranger publishes first, so that the friend's call isn't merely the one that came sooner.
  await stranger.rooms.publishChannel({ channelId: unknown, tabId: 202 });
  await friend.rooms.publishChannel({ channelId: wanted, tabId: 202 });
  await until(() => expect(calls()).toEqual([wanted]));
  await friend.rooms.cancelPublishChannel({ channelId: wanted });
  await until(() => expect(calls()).toEqual([]));
});

test('a call that is renewed lasts as long as the newer one', () => {
  // The fake clock also moves Date.now, from which both the test and createCalls reckon the end.
  vi.useFakeTimers();
  const { all } = createCalls(createTestGround().ground);
  const call = () => {
    const createTime = BigInt(Math.floor(Date.now() / 1000));
    const info = create(InviteInfoSchema, { inviteId: '5', initiatorUid: 7n, targetChannelId: 9n, createTime, expireTime: 300 });
    dispatchPush(anyPack(InviteEventSchema, create(InviteEventSchema, { event: { case: 'create', value: { info } } })));
  };
  call();
  vi.advanceTimersByTime(200_000);
  call();
  vi.advanceTimersByTime(200_000);
  // At 400 s the first call, due at 300 s, has run out, but the second, made at 200 s, lasts until
  // about 500 s. At 600 s none is left.
  expect(all.value.length).toBe(1);
  vi.advanceTimersByTime(200_000);
  expect(all.value.length).toBe(0);
  vi.useRealTimers();
});
