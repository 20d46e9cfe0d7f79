import type { WebSocket } from 'ws';

/** Lets everything take longer on its way, in both directions, as it does through a phone's network. */
export function delay(socket: WebSocket, ms: number): void {
  const send = socket.send.bind(socket) as (data: unknown, ...more: unknown[]) => void;
  socket.send = (data: unknown, ...more: unknown[]) => void setTimeout(() => socket.readyState === socket.OPEN && send(data, ...more), ms);
  const close = socket.close.bind(socket);
  socket.close = (...why) => void setTimeout(() => close(...why), ms); // after what was sent before
  const emit = socket.emit.bind(socket) as (event: string | symbol, ...heard: unknown[]) => boolean;
  socket.emit = (event: string | symbol, ...heard: unknown[]) =>
    event === 'message' ? Boolean(setTimeout(() => emit(event, ...heard), ms)) : emit(event, ...heard);
}
