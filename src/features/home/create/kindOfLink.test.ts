/*
 * Runs followKind against a connected test service with two people, each with a room of kind 101.
 * The session belongs to the second one, so only that room may become 103.
 */
import { expect, test } from 'vitest';
import { unaryCall } from '#core/rpc';
import { startSession } from '#core/session';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { followKind } from './kindOfLink';

const service = await connectToService();

test('a link changes what one’s own room is for, and nobody else’s', async () => {
  const other = signedInPerson(service, {}, { rooms: TopicChannel });
  const { channelId: foreign } = await other.rooms.createTopicChannel({ tabId: 101 });
  const { uid, token } = signedInPerson(service);
  startSession(uid, token);
  const { channelId: own } = await unaryCall(TopicChannel.method.createTopicChannel, { tabId: 101 });
  for (const channel_id of [own, foreign]) await followKind(103, { channel_id });
  // The comparison in ORDER BY is 0 for the other's room and 1 for the own one, so the untouched
  // room comes first.
  expect(service.database.all('SELECT tab_id FROM room WHERE id IN (?, ?) ORDER BY id = ?', [own, foreign, own])).toEqual([
    { tab_id: 101n },
    { tab_id: 103n },
  ]);
});
