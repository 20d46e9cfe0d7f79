import type { Duplex } from 'node:stream';

/** So many bytes don't wait for more. */
const ENOUGH = 64 * 1024;

const held = new Set<Duplex>();

function release(): void {
  for (const socket of held) socket.uncork();
  held.clear();
}

/**
 * What one moment brings to a connection leaves in one write: whoever enters a room is told of three times to each listener,
 * and writing takes longer than all else.
 */
export function writeTogether(socket: Duplex): void {
  if (held.has(socket)) {
    if (socket.writableLength < ENOUGH) return;
    held.delete(socket);
    socket.uncork();
    return;
  }
  if (!held.size) setImmediate(release);
  held.add(socket);
  socket.cork();
}
