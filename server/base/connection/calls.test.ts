/*
 * Sends calls over a WebSocket from the app's connection code to the server, and checks that one
 * which comes too late is not carried out. Nothing really waits: a header merely claims an earlier
 * sending time. The room's messages are read at the end, as the outcome seen by the caller doesn't
 * prove what was done.
 */
import { create, toBinary } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { createConnection } from '#platform/connection/connection';
import { wrapMessage } from '#platform/connection/frames';
import { Channel } from '#proto/channel/channel_pb';
import { enterRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson, useService } from '#server/testing';
import { provideWebSocket } from './webSocketForNode';

provideWebSocket();
const service = await useService();

test('what arrives when its caller has long given up isn’t done, and the next call finds a new way', async () => {
  const { uid, token, room } = signedInPerson(service, {}, { room: Channel });
  const channelId = createRoom(service, { ownerUid: uid, name: 'Tea', tabId: 101 });
  enterRoom(service, roomOf(service, channelId), uid);
  const connection = createConnection(`${service.address.replace('http', 'ws')}/rpc`);
  const say = (message: string, secondsAgo = 0) =>
    new Promise<string>((resolve) => {
      // The timeout is read as 10000 ms. A call 60 seconds old exceeds it, measured against the
      // quickest call so far on the same socket.
      const headers = { Authorization: `Bearer ${token}`, 'x-client-time': `${Date.now() - secondsAgo * 1000}`, 'grpc-timeout': '10000m' };
      const { input, name, parent } = Channel.method.sendImMessage;
      const request = create(input, { channelId, message: { content: { case: 'text', value: { message } } } });
      connection.start(`/${parent.typeName}/${name}`, new Map(Object.entries(headers)), wrapMessage(toBinary(input, request)), true, {
        receive: () => resolve('answered'),
        lost: () => resolve('lost'),
      });
    });
  // The calls run one after another, and "one" must lead: the first call on a socket sets the
  // measure, so "late" would pass in its place.
  expect([await say('one'), await say('late', 60), await say('two')]).toEqual(['answered', 'lost', 'answered']);
  connection.close();
  const said = (await room.pullMessage({ channelId })).messages.map(({ message }) => Buffer.from(message?.value ?? []).toString());
  // Protobuf keeps strings as plain UTF-8, so the words can be found in the encoded bytes without
  // decoding the message.
  expect(['one', 'late', 'two'].map((words) => said.some((line) => line.includes(words)))).toEqual([true, false, true]);
});
