import type { IncomingMessage, Server } from 'node:http';
import type { Socket } from 'node:net';
import type { Payer } from './turns';

/** Browsers open six for pictures and one for calls, and keep them for some seconds. */
const MOST_OF_AN_ADDRESS = 400;
/** Two for each open page. */
const MOST_OF_A_PERSON = 40;

/** Set when a proxy stands before this service, as for HTTPS: everybody comes from there, and it says from where in truth. */
const { BEHIND_PROXY } = process.env;

/** Whoever has one address of the newer kind has all that begin like it. */
const inShort = (address: string): string =>
  address.includes('.') ? address.replace(/^.*:/, '') : address.split('::')[0]!.split(':', 4).join(':');

/** Where somebody comes from. Of what a proxy passes on, only the last address is its own word. */
export function addressOf({ socket, headers }: IncomingMessage, isBehindProxy = Boolean(BEHIND_PROXY)): string {
  const told = isBehindProxy ? `${headers['x-forwarded-for'] ?? ''}`.split(',').at(-1)!.trim() : '';
  return inShort(told || (socket.remoteAddress ?? ''));
}

/**
 * Counts the open connections of each address, and of each person from the moment that they have said who they are. When
 * there are more than anybody needs, the oldest ends: it may be one that a phone has lost.
 */
export function countConnections(server: Server) {
  const open = new Map<Payer, Set<Socket>>();
  const ownerOf = new WeakMap<Socket, Payer>();

  function leave(socket: Socket): void {
    const owner = ownerOf.get(socket)!;
    const sockets = open.get(owner);
    if (sockets?.delete(socket) && !sockets.size) open.delete(owner);
  }

  function enter(socket: Socket, owner: Payer): void {
    const sockets = open.get(owner) ?? new Set();
    open.set(owner, sockets.add(socket));
    ownerOf.set(socket, owner);
    const [oldest] = sockets;
    const most = typeof owner === 'bigint' ? MOST_OF_A_PERSON : BEHIND_PROXY ? Number.POSITIVE_INFINITY : MOST_OF_AN_ADDRESS;
    if (sockets.size > most) oldest!.destroy();
  }

  server.on('connection', (socket: Socket) => {
    enter(socket, inShort(socket.remoteAddress ?? ''));
    socket.once('close', () => leave(socket));
  });

  /** From now on the connection is this person's. */
  return function belongsTo(socket: Socket, uid: bigint): void {
    if (ownerOf.get(socket) === uid || socket.destroyed) return;
    leave(socket);
    enter(socket, uid);
  };
}
