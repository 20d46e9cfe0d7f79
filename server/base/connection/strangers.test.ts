/*
 * Puts the service under floods, broken input and crowds, and checks each time that somebody else
 * is still answered. Some tests share one full service; those that count handled calls or
 * connections start a small one with serveAlone and handlers of their own. Sockets opened by the
 * helpers go into a common list that is emptied after each test. Many limits are checked by
 * comparing a count before and after another person's request, so they show order rather than
 * speed.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { afterEach, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import { decodeFrame, encodeFrame, wrapMessage } from '#platform/connection/frames';
import { Network } from '#proto/network/network_pb';
import { signedInPerson, useService } from '#server/testing';
import { until } from '#testing';
import { attachConnections } from '.';
import { createRouter, type Router } from './router';

const service = await useService();
const { hostname, port } = new URL(service.address);

const opened: { terminate?(): void; destroy?(): void }[] = [];
afterEach(() => {
  // Taking everything out of the list keeps the next test from ending these again. A WebSocket has
  // terminate and a plain socket has destroy; terminate returns nothing, so destroy is looked for
  // in both cases and skipped where it is missing.
  for (const socket of opened.splice(0)) socket.terminate?.() ?? socket.destroy?.();
});

/** A connection whose `answers` are the heads of the calls that have ended. */
async function openConnection(at: string | number = port) {
  const socket = new WebSocket(`ws://${hostname}:${at}/rpc`);
  opened.push(socket);
  const answers: string[] = [];
  socket.on('message', (data) => answers.push(decodeFrame(data).head));
  await once(socket, 'open');
  let calls = 0;
  // Calls are numbered from 1 on each connection. The first line of the head is the path and
  // further lines are headers; with `last` set, the empty message is the whole request.
  const ask = (method: string, head = '') =>
    socket.send(encodeFrame({ call: ++calls, head: `/Orvath.api.${method}\n${head}`, body: wrapMessage(new Uint8Array()), last: true }));
  return { socket, answers, ask };
}

async function openRaw(text: string) {
  const socket = connect(Number(port), hostname);
  opened.push(socket);
  // Without a listener, a connection reset by the service would be thrown as an uncaught error and
  // fail the run.
  socket.on('error', () => {});
  await once(socket, 'connect');
  socket.write(text);
  return socket;
}

/** Somebody who does nothing wrong is answered. */
async function expectService() {
  const { answers, ask } = await openConnection();
  ask('network.Network/PingPong');
  await until(() => expect(answers).toEqual([expect.stringContaining('grpc-status: 0')]));
}

test('who asks without end keeps nobody waiting, and is answered in the end', async () => {
  const flood = await openConnection();
  for (let times = 0; times < 500; times++) flood.ask('network.Network/PingPong');
  await expectService();
  // The newcomer was answered before the flood was through, although it asked after all 500 calls
  // had been sent.
  expect(flood.answers.length).toBeLessThan(500);
  // Waiting calls are put off, not dropped.
  await until(() => expect(flood.answers).toHaveLength(500));
});

/** A service of its own, whose tokens are people's numbers. */
async function serveAlone(router: Router) {
  const server = createServer();
  // 'Bearer 1' belongs to person 1n, so nobody has to be signed up.
  const holderOf = (token: string) => BigInt(token);
  const connections = attachConnections(server, router, { holderOf, mayHear: () => false, log: () => {} });
  // Port 0 lets the system pick a free one, which is read back below.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const close = () => {
    // Closing an HTTP server does not end upgraded sockets, so they are terminated first.
    connections.close();
    server.close();
  };
  return { at: (server.address() as AddressInfo).port, close };
}

test('who asks over many connections has one turn among all others', async () => {
  let handled = 0;
  const router = createRouter()
    .rpc(Network.method.pingPong, () => ({}))
    .rpc(Network.method.getConfig, () => {
      handled++;
      // Blocks the whole process for 5 ms, so the 30 * 10 = 300 calls below make about 1.5 seconds
      // of work and a queue is sure to form.
      for (const end = performance.now() + 5; performance.now() < end; );
      return {};
    });
  const { at, close } = await serveAlone(router);
  const many = await Promise.all(Array.from({ length: 30 }, () => openConnection(at)));
  const other = await openConnection(at);
  for (const { ask } of many) for (let times = 0; times < 10; times++) ask('network.Network/GetConfig', 'authorization: Bearer 1');
  await until(() => expect(handled).toBeGreaterThan(0));
  const before = handled;
  other.ask('network.Network/PingPong', 'authorization: Bearer 2');
  await once(other.socket, 'message');
  // With a turn for each connection, about 30 of these calls could go ahead of the other person's.
  // Fewer shows that the turn belongs to the person.
  expect(handled - before).toBeLessThan(30);
  close();
});

test('of more connections than anybody needs the oldest ends', async () => {
  const { at, close } = await serveAlone(createRouter().rpc(Network.method.pingPong, () => ({})));
  const all: Awaited<ReturnType<typeof openConnection>>[] = [];
  for (let opened = 0; opened < 45; opened++) {
    const connection = await openConnection(at);
    connection.ask('network.Network/PingPong', 'authorization: Bearer 1');
    // Waiting for the answer makes sure that this connection is counted as person 1's before the
    // next one opens, which fixes their order of age.
    await once(connection.socket, 'message');
    all.push(connection);
  }
  // Of 45 connections 40 may stay, so the first 5 are gone and the rest are open.
  await until(() => expect(all.filter(({ socket }) => socket.readyState === WebSocket.OPEN)).toEqual(all.slice(5)));
  close();
});

test('who reads no answers is asked to wait', async () => {
  let handled = 0;
  const router = createRouter().rpc(Network.method.getConfig, () => {
    handled++;
    return { wsEndpoints: [{ address: 'x'.repeat(100_000) }] };
  });
  const { at, close } = await serveAlone(router);
  const { socket, answers, ask } = await openConnection(at);
  // Nothing is read from here on, so the answers of 100,000 characters pile up on the service's
  // side.
  socket.pause();
  for (let times = 0; times < 250; times++) ask('network.Network/GetConfig');
  await until(() => expect(handled).toBeGreaterThan(10));
  // Time in which the service would handle the remaining calls if unread answers did not hold it
  // back.
  await new Promise((resolve) => setTimeout(resolve, 500));
  expect(handled).toBeLessThan(200);
  socket.resume();
  // The calls held back are handled once reading goes on; none of the 250 is lost.
  await until(() => expect(answers).toHaveLength(250));
  close();
});

test('calls that are opened and never asked are refused beyond any use', async () => {
  const { socket, answers } = await openConnection();
  // Neither a body nor `last` is sent, so each of these calls stays open.
  for (let call = 1; call <= 150; call++) socket.send(encodeFrame({ call, head: '/Orvath.api.network.Network/PingPong\n' }));
  // 100 calls may be open at once, so 150 - 100 = 50 are refused. Status 8 is gRPC's "resource
  // exhausted".
  await until(() => expect(answers).toHaveLength(50));
  expect(answers[0]).toContain('grpc-status: 8');
});

// The byte 0xff begins a varint that never ends, so it can't be parsed as a record. The last case
// is above maxPayload, 256 * 1024 = 262,144 bytes, and is refused by ws itself.
test.each([
  ['no frame', Buffer.from('hello')],
  [
    'a record that is none',
    encodeFrame({ call: 1, head: '/Orvath.api.network.Network/PingPong\n', body: wrapMessage(Buffer.from([0xff])) }),
  ],
  ['headers without end', encodeFrame({ call: 1, head: Array.from({ length: 1000 }, (_, index) => `${index}: x`).join('\n') })],
  ['more than any call has to say', Buffer.alloc(300_000)],
])('%s ends that connection alone', async (_, bytes) => {
  const { socket } = await openConnection();
  socket.send(bytes);
  await once(socket, 'close');
  await expectService();
});

// The first four are valid JSON of the wrong shape; the last has the right shape, but nobody holds
// its token.
test.each(['[["push-auth",{}]]', '[1]', 'null', '{}', '[["push-auth","a.b.c"]]'])('a push stream for %s is nobody’s', async (told) => {
  const socket = new WebSocket(`ws://${hostname}:${port}/push/ws/conn`, ['vemo', `headers.${Buffer.from(told).toString('base64url')}`]);
  await once(socket, 'close');
  await expectService();
});

// The pattern of the last case matches anything, even no answer: there it only matters that the
// connection closes.
test.each([
  ['an upgrade to nowhere', 'GET /nowhere HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n', /^HTTP\/1.1 404/],
  ['a request for no address', 'OPTIONS * HTTP/1.1\r\nHost: x\r\nConnection: close\r\n\r\n', /^HTTP\/1.1 400/],
  ['hundreds of requests at once', 'GET /avatar/user/1 HTTP/1.1\r\nHost: x\r\n\r\n'.repeat(500), /^/],
])('%s is ended, not kept', async (_, text, answer) => {
  const socket = await openRaw(text);
  let heard = '';
  // The data has to be read even where it doesn't matter, as an unread socket would not get to its
  // close event.
  socket.on('data', (data) => {
    heard += data;
  });
  await once(socket, 'close');
  expect(heard).toMatch(answer);
  const gone = await openRaw(text);
  // A reset right after the request makes the service write to a connection that is already gone,
  // which must not bring it down.
  gone.resetAndDestroy();
  await expectService();
});

test('who is signed in gets files while a stranger at the same address has pictures drawn without end', async () => {
  const { token } = signedInPerson(service);
  const told = Buffer.from(JSON.stringify([['push-auth', token]])).toString('base64url');
  const push = new WebSocket(`ws://${hostname}:${port}/push/ws/conn`, ['vemo', `headers.${told}`]);
  opened.push(push);
  // The cookie comes with the response that opens the push stream, which ws hands out in its
  // 'upgrade' event.
  const [answer] = await once(push, 'upgrade');
  const [cookie] = answer.headers['set-cookie'][0].split(';');
  const ask = async (path: string, headers = {}) => (await fetch(service.address + path, { headers })).text();
  let drawn = 0;
  const flood = Array.from({ length: 200 }, (_, index) => ask(`/effects/full_rose.json?${index}`).then(() => drawn++));
  await until(() => expect(drawn).toBeGreaterThan(5));
  const before = drawn;
  // Sent from the same address as the flood, so the cookie is what tells this request apart.
  await ask('/avatar/user/1', { cookie });
  expect(drawn - before).toBeLessThan(50);
  // Lets the flood run out, so that it doesn't weigh on the next test.
  await Promise.all(flood);
});

test('hundreds who come at once keep nobody outside while others have much to do', async () => {
  const router = createRouter().rpc(Network.method.pingPong, () => {
    for (const end = performance.now() + 5; performance.now() < end; );
    return {};
  });
  const { at, close } = await serveAlone(router);
  const busy = await openConnection(at);
  // 400 calls of 5 ms each are about 2 seconds of work, well beyond the time the newcomer may
  // take.
  for (let times = 0; times < 400; times++) busy.ask('network.Network/PingPong', 'authorization: Bearer 1');
  await once(busy.socket, 'message');
  const before = busy.answers.length;
  // These connect and say nothing; they only stand in line before the newcomer.
  const crowd = Array.from({ length: 200 }, () => connect(at as number, hostname));
  opened.push(...crowd);
  const newcomer = await openConnection(at);
  expect(newcomer.socket.readyState).toBe(WebSocket.OPEN);
  // If a single connection were accepted between two calls, the 200 ahead would let about 200
  // answers pass first. Fewer than 60 means that many are let in together.
  expect(busy.answers.length - before).toBeLessThan(60);
  close();
});
