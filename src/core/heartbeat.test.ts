/*
 * Runs the heartbeat against a real server on a local port that counts heartbeats and upgraded
 * sockets but never answers. The unanswered one must lead to a restart, seen as a second heartbeat
 * over a second socket.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Heartbeat } from '#proto/heartbeat/heartbeat_pb';
import { attachConnections } from '#server/base/connection';
import { createRouter } from '#server/base/connection/router';
import { provideWebSocket } from '#server/base/connection/webSocketForNode';
import { keepHeartbeat } from './heartbeat';
import { setServer } from './rpc/endpoints';
import { createScope } from './scope';
import { startSession } from './session';

test('a heartbeat that nobody answers goes on over a new connection', async () => {
  provideWebSocket();
  const server = createServer();
  let sockets = 0;
  let heard = 0;
  server.on('upgrade', () => sockets++);
  const router = createRouter();
  // biome-ignore lint/correctness/useYield: it is silent
  router.rpc(Heartbeat.method.streamAggregatedHeartbeat, async function* (requests) {
    for await (const _ of requests) heard++;
  });
  const connections = attachConnections(server, router, { holderOf: () => 1n, mayHear: () => true, log: () => {} });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  setServer(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  const scope = createScope('test');
  onTestFinished(() => {
    scope.end();
    connections.close();
    server.close();
    vi.useRealTimers();
  });

  // Faked before the stream starts, so that the heartbeat's time and the check interval share one
  // clock. Socket traffic still runs in real time.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval', 'setTimeout', 'clearTimeout'] });
  startSession(7n, 'abc');
  keepHeartbeat(scope);
  await vi.waitFor(() => expect([heard, sockets]).toEqual([1, 1]), { timeout: 30_000 });
  // The check at 20 s sees a silence of exactly 20,000 ms, which is still allowed; the one at 40 s
  // restarts. waitFor then moves the fake clock on through the 2 s pause.
  vi.advanceTimersByTime(40_000);
  await vi.waitFor(() => expect([heard, sockets]).toEqual([2, 2]), { timeout: 30_000 });
});
