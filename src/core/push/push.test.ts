/*
 * Makes calls and waits for pushes against one service, connected once and shared by both tests.
 * The first test runs before a session starts, which is what gets its second call refused.
 */
import { expect, test } from 'vitest';
import { subscribePush } from '#core/push';
import { keepPersonalPush } from '#core/push/pushStream';
import { unaryCall } from '#core/rpc';
import { createScope } from '#core/scope';
import { startSession } from '#core/session';
import { Auth } from '#proto/auth/auth_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { PongSchema } from '#proto/network/network_pb';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';

const service = await connectToService();

test('a call is answered, and refused to whoever is not signed in', async () => {
  expect(await unaryCall(Auth.method.checkPhone, { phone: '+628100000' })).toMatchObject({ signedUp: false });
  // 16 is the gRPC code for a caller who isn't authenticated.
  await expect(unaryCall(Messenger.method.sync, {})).rejects.toMatchObject({ code: 16, muted: true });
});

test('a push reaches who waits for its kind', async () => {
  const { uid, token } = signedInPerson(service);
  const scope = createScope('test');
  const heard = new Promise((resolve) => subscribePush(PongSchema, resolve, scope));
  keepPersonalPush(scope);
  startSession(uid, token);
  // The stream needs time to connect, and a single push might be sent before it listens, so the
  // push repeats until one is heard.
  const pushing = setInterval(() => service.pushToUser(uid, PongSchema, { ack: 5n }), 20);
  expect(await heard).toMatchObject({ ack: 5n });
  clearInterval(pushing);
  scope.end();
});
