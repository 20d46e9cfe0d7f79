/*
 * Checks who receives pushes, against a running service. The first test goes through the app's own
 * session and subscriptions and follows one person into a room and out again; the second opens a
 * bare socket and signs its owner out. Scopes and the session are ended by hand, as the first test
 * starts them itself.
 */
import { create, toBinary } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { subscribePush, subscribeRoomPush } from '#core/push';
import { createScope } from '#core/scope';
import { endSession, startSession } from '#core/session';
import { openSocket } from '#platform/connection/socket';
import { KickOutReason } from '#proto/auth/auth_pb';
import { type ChannelNotifyMessage, ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import { PushReqSchema } from '#proto/push/push_pb';
import { signOutElsewhere } from '#server/account/accounts';
import { sayInRoom } from '#server/room/chat';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { createRoom, roomOf } from '#server/room/rooms';
import { signedInPerson } from '#server/testing';
import { connectToService, until } from '#testing';

const service = await connectToService();

test('a room is heard by who is in it, and only as long', async () => {
  const owner = signedInPerson(service).uid;
  const { uid, token } = signedInPerson(service);
  const room = roomOf(service, createRoom(service, { ownerUid: owner, name: 'Tea', tabId: 101 }));
  const scope = createScope('test');
  const heard: string[] = [];
  const hear = ({ event }: ChannelNotifyMessage) => {
    if (event.case === 'channelImMessage' && event.value.message?.content.case === 'text')
      heard.push(event.value.message.content.value.message);
  };
  const say = (message: string) => sayInRoom(service, room.id, owner, { content: { case: 'text', value: { message } } });
  subscribePush(ChannelNotifyMessageSchema, hear, scope);
  startSession(uid, token);

  const outside = createScope('outside');
  // The person is not in the room yet, so the service must refuse this; being let in would show up
  // in the list.
  subscribeRoomPush(room.id, outside, () => heard.push('let in'));
  // That something does not happen can't be waited for, so this gives the stream time to connect
  // and the subscription time to be refused.
  await new Promise((resolve) => setTimeout(resolve, 150));
  say('too early');
  // Ended before the person enters, since another try could succeed from then on.
  outside.end();
  enterRoom(service, room, uid);
  const inside = createScope('inside');
  // Resolves once the service has confirmed the subscription. A room push goes only to sockets
  // subscribed at that moment, so speaking earlier could lose the message.
  await new Promise<void>((resolve) => subscribeRoomPush(room.id, inside, resolve));
  say('welcome');
  await until(() => expect(heard).toEqual(['welcome']));
  leaveRoom(service, uid, owner);
  say('gone');
  await new Promise((resolve) => setTimeout(resolve, 100));
  // The exact list rules out 'let in', 'too early' and 'gone' at once.
  expect(heard).toEqual(['welcome']);

  inside.end();
  scope.end();
  endSession();
});

test('a device that was signed out hears nothing more', async () => {
  const { uid, token } = signedInPerson(service);
  // Only the first 'http' is replaced, so an https address becomes wss.
  const socket = openSocket(`${service.address.replace('http', 'ws')}/push/ws/conn`, new Map([['push-auth', token]]));
  const closed = new Promise((resolve) => socket.addEventListener('close', resolve));
  // Being signed in is not enough for isConnected: the person counts as connected only after a
  // 'private' frame.
  socket.onopen = () => socket.send(toBinary(PushReqSchema, create(PushReqSchema, { frame: { case: 'private', value: {} } })));
  await until(() => expect(service.isConnected(uid)).toBe(true));
  signOutElsewhere(service, uid, '', KickOutReason.PASSWORD_RESET);
  await closed;
  // The service forgets the socket in its own close handler, which may run after this side has
  // seen the close, hence the second wait.
  await until(() => expect(service.isConnected(uid)).toBe(false));
});
