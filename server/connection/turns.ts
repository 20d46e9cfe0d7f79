import type { WebSocket } from 'ws';

/** Nobody uses the app so fast for longer than a moment. */
const CALLS_A_SECOND = 100;
/** What an app may ask at once, such as all that it missed while it was away. */
const AT_ONCE = 300;
/** So much may wait here for somebody who reads slowly. */
export const MOST_UNREAD = 1024 * 1024;
const LOOK_AGAIN_MS = 50;

/**
 * Takes one message of a socket at a time, so that all others have their turn in between. Who sends faster than
 * anybody can tap, or reads no answers, waits: their messages stay on their own device.
 */
export function takeInTurns(socket: WebSocket, take: (data: Buffer) => void): void {
  const waiting: Buffer[] = [];
  let isTaking = false;
  let credit = AT_ONCE;
  let counted = performance.now();

  function maySend(): boolean {
    const now = performance.now();
    credit = Math.min(AT_ONCE, credit + ((now - counted) / 1000) * CALLS_A_SECOND);
    counted = now;
    return credit >= 1 && socket.bufferedAmount < MOST_UNREAD;
  }

  function next(): void {
    if (socket.readyState !== socket.OPEN) return;
    if (!waiting.length) {
      isTaking = false;
      socket.resume();
    } else if (maySend()) {
      credit--;
      take(waiting.shift()!);
      setImmediate(next);
    } else {
      setTimeout(next, LOOK_AGAIN_MS);
    }
  }

  socket.on('message', (data: Buffer) => {
    waiting.push(data);
    if (isTaking) return socket.pause();
    isTaking = true;
    next();
  });
}
