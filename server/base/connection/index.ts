import type { IncomingMessage, Server } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';
import { readSocketHeaders } from '#platform/connection/socket';
import { createFailureLog } from '#server/base/failures';
import { serveCalls } from './calls';
import { delay } from './delay';
import { createPushes } from './pushes';
import type { Router } from './router';
import { createTurns, type Turns } from './turns';
import { addressOf, countConnections } from './visitors';
import { writeTogether } from './writing';

export interface ConnectionOptions {
  /** Whose access token this is; nobody's when it is not valid any more. */
  holderOf(accessToken: string): bigint | undefined;
  /** Whether the person may listen to what happens in the room. */
  mayHear(uid: bigint, channelId: bigint): boolean;
  cameOnline?(uid: bigint): void;
  /** A line for the head of the answer that opens the person's connection. */
  markFor?(uid: bigint): string;
  /** How long everything is on its way, in each direction. */
  delayMs?: number;
  turns?: Turns;
  log(line: string): void;
}

/** Serves the router's methods and the push streams on an HTTP server. */
export function attachConnections(
  server: Server,
  router: Router,
  { holderOf, mayHear, cameOnline, markFor, delayMs, log, turns = createTurns(server) }: ConnectionOptions,
) {
  const belongsTo = countConnections(server);
  const { serve, ...pushes } = createPushes(mayHear, cameOnline);
  const tellFailure = createFailureLog(log);
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 256 * 1024 });
  const marks = new WeakMap<IncomingMessage, string>();
  sockets.on('headers', (lines, request) => lines.push(...[marks.get(request) ?? []].flat()));

  server.on('upgrade', (request, socket, head) => {
    socket.on('error', () => socket.destroy());
    const open = (use: (opened: WebSocket) => void) =>
      sockets.handleUpgrade(request, socket, head, (opened) => {
        opened.on('error', (error) => tellFailure('A connection', error.message));
        if (delayMs) delay(opened, delayMs);
        use(opened);
      });
    if (request.url === '/rpc') {
      const address = addressOf(request);
      const payerOf = (accessToken: string) => {
        const uid = accessToken ? holderOf(accessToken) : undefined;
        if (uid) belongsTo(request.socket, uid);
        return uid ?? address;
      };
      open((opened) => serveCalls(opened, router, { host: request.headers.host ?? '', address, turns, payerOf, tellFailure }));
    } else if (request.url === '/push/ws/conn') {
      const token = readSocketHeaders(request.headers['sec-websocket-protocol']).get('push-auth');
      const uid = token ? holderOf(token) : undefined;
      if (uid) {
        belongsTo(request.socket, uid);
        if (markFor) marks.set(request, markFor(uid));
      }
      open((opened) => {
        const send = opened.send.bind(opened) as (data: Uint8Array) => void;
        opened.send = (data: Uint8Array) => {
          writeTogether(socket);
          send(data);
        };
        serve(opened, uid, turns);
      });
    } else if (server.listenerCount('upgrade') === 1) {
      // Hot reload has a listener of its own.
      socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
    }
  });

  return {
    ...pushes,
    belongsTo,
    close: () => {
      for (const socket of sockets.clients) socket.terminate();
    },
  };
}
