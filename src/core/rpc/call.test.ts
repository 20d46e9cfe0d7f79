/*
 * Runs the client's calls against real servers on the local machine and checks what arrives there,
 * in which order and under which request id, and how calls end when answers are late, lost or
 * unreadable. A test registers handlers through a helper that starts a server and points the
 * client at it; the handlers note what they see, and often hold back or cut off the answer on
 * purpose. Session, server address and open connections are shared by the whole module, so they
 * are put back after each test.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Code, ConnectError } from '@connectrpc/connect';
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { recentLog } from '#core/log';
import { createScope, watch } from '#core/scope';
import { accessToken, endSession, startSession } from '#core/session';
import { deviceId } from '#platform/device';
import { Auth } from '#proto/auth/auth_pb';
import { Channel } from '#proto/channel/channel_pb';
import { ErrorInfoSchema } from '#proto/core/error_pb';
import { LocalizedMessageSchema } from '#proto/core/text_pb';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { Messenger } from '#proto/messenger/messenger_pb';
import { Network } from '#proto/network/network_pb';
import { attachConnections } from '#server/base/connection';
import { createRouter, type Router } from '#server/base/connection/router';
import { provideWebSocket } from '#server/base/connection/webSocketForNode';
import { until } from '#testing';
import { bidiStream, unaryCall } from './call';
import { setServer } from './endpoints';

const { pingPong, getConfig } = Network.method;
const closing: (() => void)[] = [];

beforeAll(provideWebSocket);
afterEach(() => {
  endSession();
  setServer('');
  // Taking the closers out of the list while running them keeps a later test from closing the same
  // server again.
  for (const close of closing.splice(0)) close();
});

async function listen(server: Server, port = 0): Promise<number> {
  // Port 0 lets the system pick a free port, so the real one can be read only once the server
  // listens.
  await new Promise<void>((ready) => server.listen(port, '127.0.0.1', ready));
  closing.push(() => server.close());
  const address = server.address() as AddressInfo;
  setServer(`http://127.0.0.1:${address.port}`);
  return address.port;
}

async function serve(routes: (router: Router) => void, port?: number) {
  const server = createServer();
  const router = createRouter();
  routes(router);
  const connections = attachConnections(server, router, { holderOf: () => 1n, mayHear: () => true, log: () => {} });
  // Noted before listen adds the server's own closer, so the connections are closed first. The
  // same function is handed out as drop, with which a test breaks the line in the middle of a
  // call.
  closing.push(connections.close);
  return { port: await listen(server, port), drop: connections.close };
}

test('the log, which may go with a report, holds what was asked without what opens something or what people write', async () => {
  await serve(() => {});
  const credential = { credential: { case: 'passwordCredential', value: { identifier: '+62811', password: 'owl-7' } } } as const;
  const payload = { content: { case: 'textMessage', value: { content: 'I love you' } } } as const;
  // The server has no routes, so these calls may fail; allSettled lets them, since only the log
  // they leave behind matters.
  await Promise.allSettled([
    unaryCall(Auth.method.signIn, credential),
    unaryCall(Auth.method.signInWithRefreshToken, { credential: { case: 'refreshToken', value: 'key-9' } }),
    unaryCall(Messenger.method.sendMessage, { payload, clientMessageId: 4711n }),
    unaryCall(Channel.method.quickJoinChannel, { channelId: 4712n, password: '1234' }),
  ]);
  const log = recentLog()
    .map(({ text }) => text)
    .join('\n');
  for (const asked of ['+62811', '4711', '4712']) expect(log).toContain(asked);
  for (const secret of ['owl-7', 'key-9', 'I love you', '1234']) expect(log).not.toContain(secret);
});

test('each call carries its own headers, and those that stay the same', async () => {
  const seen: (string | null)[][] = [];
  await serve((router) =>
    router.rpc(pingPong, (_request, { requestHeader }) => {
      seen.push(['authorization', 'accept-language', 'x-request-id', 'x-kesa-device-id'].map((name) => requestHeader.get(name)));
      return {};
    }),
  );
  await unaryCall(pingPong, {});
  startSession(7n, 'abc');
  await unaryCall(pingPong, {});
  await unaryCall(pingPong, {});
  // The first call is made before there is a session: the header is sent all the same, without a
  // token.
  expect(seen.map(([token]) => token)).toEqual(['Bearer', 'Bearer abc', 'Bearer abc']);
  expect(seen.map(([, language]) => language)).toEqual(['en', 'en', 'en']);
  expect(new Set(seen.map(([, , id]) => id)).size).toBe(3);
  expect(new Set(seen.map(([, , , device]) => device))).toEqual(new Set([deviceId()]));
});

test('an error brings its name and its texts', async () => {
  await serve((router) =>
    router.rpc(pingPong, () => {
      // The error details travel along with the code: ErrorInfo comes out as reason,
      // LocalizedMessage as an entry of localizedMessages. FailedPrecondition is code 9.
      throw new ConnectError('zu wenig', Code.FailedPrecondition, undefined, [
        { desc: ErrorInfoSchema, value: { reason: 'ERROR_NOT_ENOUGH_CRYSTAL' } },
        { desc: LocalizedMessageSchema, value: { locale: 'en', message: 'Not enough' } },
      ]);
    }),
  );
  await expect(unaryCall(pingPong, {})).rejects.toMatchObject({
    code: 9,
    message: 'zu wenig',
    reason: 'ERROR_NOT_ENOUGH_CRYSTAL',
    localizedMessages: [{ locale: 'en', message: 'Not enough' }],
    muted: false,
  });
  // No handler is registered for getConfig, which gives code 12, unimplemented. The silent option
  // shows up as muted on the error.
  await expect(unaryCall(getConfig, {}, { silent: true })).rejects.toMatchObject({ code: 12, muted: true });
});

test('a call that takes too long ends, and so does its work on the server', async () => {
  const ended: bigint[] = [];
  const asker = new AbortController();
  await serve((router) =>
    router.rpc(pingPong, async ({ seq }, { signal }) => {
      if (seq === 2n) asker.abort();
      // The handler waits for nothing but the abort, so an entry in ended proves that the server
      // was told to stop.
      await new Promise((resolve) => signal.addEventListener('abort', resolve));
      ended.push(seq);
      return {};
    }),
  );
  await expect(unaryCall(pingPong, { seq: 1n }, { timeoutMs: 500 })).rejects.toMatchObject({ code: 4, message: 'Deadline exceeded' });
  await expect(unaryCall(pingPong, { seq: 2n }, { signal: asker.signal })).rejects.toMatchObject({ code: 1 });
  // 1n stands here twice because the call that timed out reached the handler two times; the one
  // ended by its asker got there once. Polling is needed since the abort arrives after the
  // client's promise is settled.
  await expect.poll(() => ended).toEqual([1n, 1n, 2n]);
});

test('a call whose answer got lost goes out again, and the service knows it by its id', async () => {
  const seen: (string | null)[] = [];
  const { drop } = await serve((router) =>
    router.rpc(pingPong, ({ seq }, { requestHeader }) => {
      seen.push(requestHeader.get('x-request-id'));
      // Cuts the connection before the first answer is returned. The second arrival is let
      // through, and both must carry the same id.
      if (seen.length === 1) drop();
      return { ack: seq };
    }),
  );
  expect(await unaryCall(pingPong, { seq: 5n })).toMatchObject({ ack: 5n });
  expect(seen).toEqual([seen[0], seen[0]]);
});

test('what somebody tries again soon after its answer got lost is the same request, until an answer comes', async () => {
  const seen: (string | null)[] = [];
  await serve((router) =>
    router.rpc(pingPong, async ({ seq }, { requestHeader }) => {
      seen.push(requestHeader.get('x-request-id'));
      // The first ask times out after two arrivals, and the second ask, the third arrival, is
      // answered: these three share an id. The answer ends that, so the fourth and fifth arrivals
      // have ids of their own. Asks with 7n are never answered.
      if (seen.length < 3 || seq === 7n) await new Promise(() => {});
      return { ack: seq };
    }),
  );
  const ask = (seq: bigint) => unaryCall(pingPong, { seq }, { once: true, timeoutMs: 300 });
  await expect(ask(5n)).rejects.toThrow();
  await ask(5n);
  await ask(5n);
  await ask(6n);
  const [first] = seen;
  expect(seen.map((id) => id === first)).toEqual([true, true, true, false, false]);

  await expect(ask(7n)).rejects.toThrow();
  // Only the clock jumps, by ten minutes; the timeouts run on as usual. Everything from index 5 on
  // belongs to the two asks with 7n, and two different ids mean that the later one no longer
  // reused the earlier one's.
  const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 600_000); // the service has forgotten it
  await expect(ask(7n)).rejects.toThrow();
  later.mockRestore();
  expect(new Set(seen.slice(5)).size).toBe(2);
});

test('what somebody asks again while it is on its way is the same request, until the answer comes', async () => {
  const answers: (() => void)[] = [];
  await serve((router) =>
    router.rpc(pingPong, async ({ seq }) => {
      await new Promise<void>((resolve) => answers.push(resolve));
      return { ack: seq };
    }),
  );
  const ask = (seq: bigint) => unaryCall(pingPong, { seq }, { once: true });
  const asked = [ask(5n), ask(5n), ask(6n)];
  // Three asks but two arrivals: the second 5n joined the first, and both promises get its answer.
  // Once that is in, the next 5n arrives as a third request.
  await until(() => expect(answers).toHaveLength(2));
  for (const answer of answers) answer();
  expect((await Promise.all(asked)).map(({ ack }) => ack)).toEqual([5n, 5n, 6n]);
  const next = ask(5n);
  await until(() => expect(answers).toHaveLength(3));
  answers[2]!();
  await next;
});

test('a call in the middle of a break ends with an error; one that has not left waits for the next connection', async () => {
  const { port, drop } = await serve((router) =>
    router.rpc(pingPong, () => {
      // Each arrival breaks the connection and is never answered, so sending the call again cannot
      // help and it ends with code 14, unavailable.
      drop();
      return new Promise(() => {});
    }),
  );
  await expect(unaryCall(pingPong, {})).rejects.toMatchObject({ code: 14 });

  setServer(`http://127.0.0.1:${port + 1}`);
  // The call is made before this test has a server on that port. The 50 ms give it time to try in
  // vain; then the server starts without another setServer, so the waiting call has to find it by
  // itself.
  const early = unaryCall(pingPong, { seq: 3n });
  await new Promise((resolve) => setTimeout(resolve, 50));
  const server = createServer();
  const router = createRouter();
  router.rpc(pingPong, ({ seq }) => ({ ack: seq }));
  closing.push(attachConnections(server, router, { holderOf: () => 1n, mayHear: () => true, log: () => {} }).close);
  await new Promise<void>((ready) => server.listen(port + 1, '127.0.0.1', ready));
  closing.push(() => server.close());
  expect(await early).toMatchObject({ ack: 3n });
});

test('rubbish from the server is an error', async () => {
  const server = createServer();
  const sockets = new WebSocketServer({ server });
  // Answers any message with text that is no valid frame; the call must fail with code 15, data
  // loss, and not hang.
  sockets.on('connection', (socket) => socket.on('message', () => socket.send('<html>')));
  closing.push(() => sockets.clients.forEach((socket) => void socket.terminate()));
  await listen(server);
  await expect(unaryCall(pingPong, {})).rejects.toMatchObject({ code: 15 });
});

test('calls wait until a known user has an access token, but not those that fetch it', async () => {
  const order: string[] = [];
  const note = (name: string) => () => {
    order.push(name);
    return {};
  };
  await serve((router) => {
    router.rpc(pingPong, note('ping'));
    router.rpc(Heartbeat.method.keepHeartbeat, note('heartbeat'));
  });
  // A user without a token: the heartbeat is asked first but held back, while the ping goes
  // through at once. Setting the token releases the heartbeat, hence the order ping, heartbeat.
  startSession(7n);
  const held = unaryCall(Heartbeat.method.keepHeartbeat, {});
  await unaryCall(pingPong, {});
  accessToken.value = 'abc';
  await held;
  expect(order).toEqual(['ping', 'heartbeat']);

  accessToken.value = '';
  const left = unaryCall(Heartbeat.method.keepHeartbeat, {});
  // Nobody will bring a token any more, so the held call has to end with code 1, canceled, or it
  // would wait forever.
  endSession();
  await expect(left).rejects.toMatchObject({ code: 1 });
});

test('what a person does goes before all that was only asked too often', async () => {
  const order: string[] = [];
  const note = (name: string) => () => {
    order.push(name);
    return {};
  };
  await serve((router) => {
    router.rpc(getConfig, note('question'));
    router.rpc(pingPong, note('deed'));
  });
  const tenTimes = (ask: () => Promise<unknown>) => Array.from({ length: 10 }, ask);
  await Promise.all([...tenTimes(() => unaryCall(getConfig, {})), ...tenTimes(() => unaryCall(pingPong, {}))]);
  // For paths like these isBurst turns true at the tenth call within a second, counted from zero.
  // Nine of each kind make the first 18; of the two left over the deed must come first, although
  // all questions were asked before it.
  expect(order.slice(18)).toEqual(['deed', 'question']);
});

test('a conversation goes on in both directions until its scope ends', async () => {
  let open = 0;
  await serve((router) =>
    router.rpc(Heartbeat.method.streamAggregatedHeartbeat, async function* (requests) {
      open++;
      for await (const { seq } of requests) yield { answer: { case: 'ack' as const, value: { seq } } };
      // Reached only when the incoming requests end in an orderly way, so open returning to 0
      // shows that the server noticed the end of the scope.
      open--;
    }),
  );
  const scope = createScope('test');
  const stream = bidiStream(Heartbeat.method.streamAggregatedHeartbeat, scope);
  const heard: unknown[] = [];
  stream.send({ seq: 1n });
  const reading = (async () => {
    for await (const { answer } of stream) {
      heard.push(answer.value);
      // Each answer triggers the next request, so 2n and 3n are sent only after the one before was
      // heard; the third answer ends the scope, and the reading loop then throws code 1.
      if (heard.length < 3) stream.send({ seq: BigInt(heard.length + 1) });
      else scope.end();
    }
  })();
  await expect(reading).rejects.toMatchObject({ code: 1 });
  expect(heard).toMatchObject([{ seq: 1n }, { seq: 2n }, { seq: 3n }]);
  await expect.poll(() => open).toBe(0);
});

test('a view that calls is not drawn again when the sign-in changes', async () => {
  await serve((router) => router.rpc(pingPong, () => ({})));
  const scope = createScope('view');
  let runs = 0;
  watch(scope, () => {
    runs++;
    // If the call read the session in a way that the watch tracks, startSession would run this
    // callback again and runs would be 2. The result doesn't matter, so a failure is swallowed.
    void unaryCall(pingPong, {}).catch(() => {});
  });
  startSession(7n, 'abc');
  scope.end();
  expect(runs).toBe(1);
});
