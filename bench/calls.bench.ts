import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { WebSocket, WebSocketServer } from 'ws';
import { unaryCall } from '#core/rpc/call';
import { setServer } from '#core/rpc/endpoints';
import { Network } from '#proto/network/network_pb';
import { attachConnections } from '#server/connection/index';
import { createRouter } from '#server/connection/router';
import { provideWebSocket } from '#server/connection/webSocketForNode';
import type { Report } from './main.ts';

/** One round trip after the other, in microseconds: the median of many. */
async function median(rounds: number, trip: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round++) {
    const start = performance.now();
    await trip();
    times.push(performance.now() - start);
  }
  return (times.sort((a, b) => a - b)[rounds >> 1] ?? 0) * 1000;
}

/** A call over the whole path, from the feature's line to the handler and back, beside a bare WebSocket echo. */
export async function run(report: Report) {
  provideWebSocket();
  const server = createServer();
  // The app holds back a method that is called in a burst, so the calls go to many.
  const methods = Array.from({ length: 2000 }, (_, number) => ({ ...Network.method.pingPong, name: `PingPong${number}` }));
  const router = createRouter();
  for (const method of methods) router.rpc(method, ({ seq }) => ({ ack: seq }));
  attachConnections(server, router, { holderOf: () => undefined, mayHear: () => false, log: console.error });
  const echoes = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, socket, head) => {
    if (request.url === '/echo') echoes.handleUpgrade(request, socket, head, (opened) => opened.on('message', (data) => opened.send(data)));
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const { port } = server.address() as AddressInfo;

  setServer(`http://127.0.0.1:${port}`);
  let calls = 0;
  const call = () => unaryCall(methods[calls++ % methods.length]!, { seq: 7n });

  const socket = new WebSocket(`ws://127.0.0.1:${port}/echo`);
  await new Promise((open) => socket.once('open', open));
  const bytes = new Uint8Array(64);
  const echo = () =>
    new Promise((answered) => {
      socket.once('message', answered);
      socket.send(bytes);
    });

  await median(4000, call);
  await median(3000, echo);
  const bare = await median(10_000, echo);
  const whole = await median(10_000, call);
  report('bare WebSocket echo', bare, 'µs');
  report('call over the whole path', whole, 'µs');
  report('call in bare echoes', whole / bare, '×');
}
