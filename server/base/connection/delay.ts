import type { WebSocket } from 'ws';

/** Lets everything take longer on its way, in both directions, as it does through a phone's network. */
export function delay(socket: WebSocket, ms: number): void {
  const later = <Given extends unknown[]>(act: (...given: Given) => unknown) => {
    return (...given: Given) => void setTimeout(() => act(...given), ms);
  };
  // What was sent before the end arrives before it.
  socket.send = later(socket.send.bind(socket) as (...given: unknown[]) => void);
  socket.close = later(socket.close.bind(socket));
  const emit = socket.emit.bind(socket) as (event: string | symbol, ...heard: unknown[]) => boolean;
  const emitLater = later(emit);
  socket.emit = (event: string | symbol, ...heard: unknown[]) => {
    if (event !== 'message' && event !== 'close') return emit(event, ...heard);
    emitLater(event, ...heard);
    return true;
  };
}
