import { expect, test } from 'vitest';
import { keepPersonalPush } from '#core/push/pushStream';
import { unaryCall } from '#core/rpc';
import { createScope } from '#core/scope';
import { appScope, startSession } from '#core/session';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callAs, signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { findRoom } from './findRoom';

const service = await connectToService();

test('who waits for a kind of room gets the first that opens, and no other', async () => {
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  keepPersonalPush(appScope);
  const search = createScope('search');
  const match = findRoom({ tabId: 103 }, search);
  await expect.poll(() => service.isConnected(uid)).toBe(true);
  // Answered after the search has arrived, since both take the same way.
  await unaryCall(TopicChannel.method.getMyChannelInfo, {});

  const open = (tabId: number) => callAs(service, TopicChannel, signedInPerson(service).token).createTopicChannel({ tabId });
  await open(101);
  const { channelId } = await open(103);
  expect(await match).toMatchObject({ channelId });
  search.end();
});
