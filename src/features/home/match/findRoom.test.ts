/*
 * Runs the matching code against a test service: waiting in `findRoom`, the choice of
 * `ownRoomToKeep`, and the service's own list from `roomsToMatch`. The person under test is the
 * one in the session, since `unaryCall` is given no account, while others act through clients of
 * their own. The order of steps matters in each test, because every call changes the state the
 * next expectation reads.
 */
import { expect, test } from 'vitest';
import { keepPersonalPush } from '#core/push/pushStream';
import { unaryCall } from '#core/rpc';
import { createScope } from '#core/scope';
import { appScope, startSession } from '#core/session';
import { Channel } from '#proto/channel/channel_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { roomsToMatch } from '#server/home/quickMatch';
import { signedInPerson } from '#server/testing';
import { sitDown } from '#server/world/world';
import { connectToService } from '#testing';
import { ownRoomToKeep } from '../create/ownRoom';
import { findRoom } from './findRoom';

/**
 * One service serves all the tests here, so rooms opened in one may still be there in the next;
 * each test signs in its own people.
 */
const service = await connectToService();

test('who waits for a kind of room gets the first that opens, and no other', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  keepPersonalPush(appScope);
  const search = createScope('search');
  const match = findRoom({ tabId: 103 }, search);
  // The room is announced by push, so the person has to be connected before anybody opens one.
  await expect.poll(() => service.isConnected(uid)).toBe(true);
  // Answered after the search has arrived, since both take the same way.
  await unaryCall(TopicChannel.method.getMyChannelInfo, {});

  // Creating the room is followed by its owner joining it, so there is somebody inside.
  async function open(tabId: number) {
    const owner = signedInPerson(service, {}, { rooms: TopicChannel, channel: Channel });
    const { channelId } = await owner.rooms.createTopicChannel({ tabId });
    await owner.channel.quickJoinChannel({ channelId });
    return channelId;
  }
  // The wrong kind opens first on purpose: a search that took whatever came would end with this
  // room, not with the one of kind 103.
  await open(101);
  const channelId = await open(103);
  expect(await match).toMatchObject({ channelId });
  search.end();
});

test('one’s own room stays as it is while others are in it, and when it is locked or hidden', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  expect(await ownRoomToKeep()).toBeUndefined();
  // A password alone is reason enough to keep the room, though nobody else is inside.
  const { channelId } = await unaryCall(TopicChannel.method.createTopicChannel, { tabId: 101, password: '1234' });
  expect(await ownRoomToKeep()).toBe(channelId);
  // Creating again without a password changes the same room, which makes it free for another use.
  // That way the next step tests hiding by itself.
  await unaryCall(TopicChannel.method.createTopicChannel, { tabId: 101 });
  expect(await ownRoomToKeep()).toBeUndefined();
  await unaryCall(TopicChannel.method.cancelPublishChannel, { channelId });
  expect(await ownRoomToKeep()).toBe(channelId);
  // Brings the room back from hiding, so that the guest who joins next is the only reason left to
  // keep it.
  await unaryCall(TopicChannel.method.createTopicChannel, { tabId: 101 });
  await signedInPerson(service, {}, { channel: Channel }).channel.quickJoinChannel({ channelId });
  expect(await ownRoomToKeep()).toBe(channelId);
});

test('a match for karaoke leads among those who listen when somebody is on the stage', async () => {
  const [singer, guest] = [1, 2].map(() => signedInPerson(service, {}, { rooms: TopicChannel, channel: Channel }));
  const { channelId } = await singer!.rooms.createTopicChannel({ tabId: 103 });
  await singer!.channel.quickJoinChannel({ channelId });
  // Seats the singer directly in the service's world, without a request, before the list for the
  // guest is read.
  sitDown(service, channelId, singer!.uid);
  expect(roomsToMatch(service, guest!.uid, { tabs: [103] })).toContain(channelId);
});
