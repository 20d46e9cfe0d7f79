/*
 * Runs the push stream against a real WebSocket server on this machine, which records each
 * connection with its headers and the kinds of frames it sends. Each test sets `answer` to play
 * the server's part, starts a session, subscribes to a room and counts the connections that
 * follow. The setup has to learn the server's port before the stream can be pointed at it. The
 * cleanup ends the session and empties the record, so that the next test counts from zero.
 */
import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type WebSocket, WebSocketServer } from 'ws';
import { setServer } from '#core/rpc/endpoints';
import { accessToken, endSession, sessionScope, startSession } from '#core/session';
import { readSocketHeaders } from '#platform/connection/socket';
import { CloseRespCode, PushReqSchema, PushRespSchema } from '#proto/push/push_pb';
import { provideWebSocket } from '#server/base/connection/webSocketForNode';
import { until } from '#testing';
import { subscribeRoomPush } from './pushStream';

/** Every connection that a stream makes, and what it says. */
const connections: { socket: WebSocket; headers: ReadonlyMap<string, string>; said: (string | undefined)[] }[] = [];
let answer: (said: string | undefined, socket: WebSocket) => void;
let sockets: WebSocketServer;

const send = (socket: WebSocket, frame: MessageInitShape<typeof PushRespSchema>['frame']) =>
  socket.send(toBinary(PushRespSchema, create(PushRespSchema, { frame })));

beforeAll(async () => {
  provideWebSocket();
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  sockets = new WebSocketServer({ port: 0, host: '127.0.0.1', path: '/push/ws/conn' });
  sockets.on('connection', (socket, request) => {
    const said: (string | undefined)[] = [];
    connections.push({ socket, headers: readSocketHeaders(request.headers['sec-websocket-protocol']), said });
    socket.on('message', (data: Buffer) => {
      const { frame } = fromBinary(PushReqSchema, data);
      said.push(frame.case);
      answer(frame.case, socket);
    });
    send(socket, { case: 'welcome', value: {} });
  });
  await new Promise((ready) => sockets.once('listening', ready));
  setServer(`http://127.0.0.1:${(sockets.address() as { port: number }).port}`);
});
afterEach(() => {
  endSession();
  connections.length = 0;
  vi.useRealTimers();
});
afterAll(() => sockets.close());

const connected = (count: number) => until(() => expect(connections).toHaveLength(count));

test('a stream follows the server to another place', async () => {
  answer = (said, socket) => {
    // Only the first connection is redirected; otherwise the second would be sent on as well and
    // the count could grow past two.
    if (said === 'channelSubscribePushReq' && connections.length === 1)
      send(socket, { case: 'subscribeResp', value: { result: { case: 'redirect', value: { locations: [{ proxy: 'asia-2' }] } } } });
  };
  startSession(7n, 'abc');
  subscribeRoomPush(5n, sessionScope());
  await connected(2);
  expect(connections.map(({ headers }) => headers.get('push-proxy'))).toEqual([undefined, 'asia-2']);
  expect(connections[1]?.headers.get('push-auth')).toBe('abc');
});

test('a refused stream rests until there is a new access token', async () => {
  answer = (said, socket) => {
    if (said === 'channelSubscribePushReq') send(socket, { case: 'close', value: { code: CloseRespCode.NO_AUTH } });
  };
  startSession(7n);
  subscribeRoomPush(5n, sessionScope());
  accessToken.value = 'old';
  await connected(1);
  // State 3 is closed. Waiting for it makes the new token arrive after the refusal, not while the
  // first connection is still open.
  await until(() => expect(connections[0]?.socket.readyState).toBe(3));
  accessToken.value = 'new';
  await connected(2);
});

test('a stream that broke or fell silent comes back', async () => {
  // Kept before the timers are faked, so that `pass` can still wait in real time.
  const realTimeout = setTimeout;
  vi.useFakeTimers({ toFake: ['setTimeout', 'setInterval', 'clearTimeout', 'clearInterval', 'Date'] });
  const pass = async (ms: number) => {
    // Twenty seconds go by in 40 steps of 500 ms, each with 5 ms of real time for frames to arrive
    // between the timers.
    for (let passed = 0; passed < ms; passed += 500) {
      await new Promise((resolve) => realTimeout(resolve, 5)); // for the sockets, whose time is real
      vi.advanceTimersByTime(500);
    }
  };
  answer = (said, socket) => {
    // Once a second connection exists, pings go unanswered, which sets up the silence at the end
    // of the test.
    if (said === 'ping' && connections.length === 1) send(socket, { case: 'ping', value: { ack: true } });
  };
  startSession(7n, 'abc');
  subscribeRoomPush(5n, sessionScope());
  await pass(20_000);
  expect(connections).toHaveLength(1);
  // Drops the connection without a closing handshake, as a lost network would.
  connections[0]?.socket.terminate();
  await pass(5000);
  expect(connections).toHaveLength(2);
  await pass(16_000); // no answers any more
  expect(connections).toHaveLength(3);
});
