import { decodeFrame, encodeFrame, type Frame, type HeaderMap, packHeaders } from './frames';
import { isOnline, reconnectBackoff } from './network';

/** What a running call hears. After `lost` it hears nothing more. */
export interface CallListener {
  receive(frame: Frame): void;
  /** The connection ended in the middle of the call; `rubbish` when the server sent what nobody can read. */
  lost(rubbish: boolean): void;
}

/** The sending side of one call. */
export interface WireCall {
  send(body: Uint8Array, last: boolean): void;
  /** Ends the call on this side and tells the server. */
  cancel(): void;
}

interface Waiting {
  call: number;
  path?: string;
  headers?: HeaderMap;
  body: Uint8Array;
  last: boolean;
}

/** A new call doesn't wait for the next try, unless one has just failed. */
const shortestPause = 1000;
/** A dead address can keep a browser waiting for minutes. */
const longestOpening = 8000;

/** A connection without calls is closed after five minutes. */
const longestRest = 300_000;

export type Connection = ReturnType<typeof createConnection>;

/**
 * One WebSocket that carries any number of calls. It opens with the first call; a call made while it is closed
 * waits for it. A call that was already sent when the connection broke ends, for nobody knows how far it came.
 */
export function createConnection(url: string) {
  const running = new Map<number, CallListener>();
  let waiting: Waiting[] = [];
  let socket: WebSocket | undefined;
  let open = false;
  let closed = false;
  let headersSent: HeaderMap = new Map();
  let lastHeard = 0;
  let delay: number | undefined;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let rest: ReturnType<typeof setTimeout> | undefined;
  let triedAt = 0;
  let opening: ReturnType<typeof setTimeout> | undefined;
  let calls = 0;

  function transmit({ call, path, headers, body, last }: Waiting) {
    const head = headers ? `${path}\n${packHeaders(headers, headersSent)}` : '';
    socket?.send(encodeFrame({ call, head, body, last }));
  }

  function forget(call: number): boolean {
    const known = running.delete(call);
    if (known && !running.size) rest = setTimeout(() => drop(false), longestRest);
    return known;
  }

  function write(part: Waiting) {
    clearTimeout(rest);
    if (open) return transmit(part);
    waiting.push(part);
    if (!retry || Date.now() - triedAt > shortestPause) connect();
  }

  function connect() {
    clearTimeout(retry);
    retry = undefined;
    if (socket || closed) return;
    triedAt = Date.now();
    socket = new WebSocket(url);
    opening = setTimeout(() => drop(false), longestOpening);
    socket.binaryType = 'arraybuffer';
    socket.onopen = () => {
      clearTimeout(opening);
      open = true;
      delay = undefined;
      headersSent = new Map();
      const parts = waiting;
      waiting = [];
      for (const part of parts) transmit(part);
    };
    socket.onmessage = ({ data }) => {
      lastHeard = Date.now();
      let frame: Frame;
      try {
        frame = decodeFrame(data);
      } catch {
        drop(true);
        return;
      }
      const listener = running.get(frame.call);
      if (frame.last) forget(frame.call);
      listener?.receive(frame);
    };
    socket.onclose = () => drop(false);
  }

  /** Forgets the socket at once: a dead one can take minutes to say so itself. */
  function drop(rubbish: boolean) {
    if (socket) {
      socket.onopen = socket.onmessage = socket.onclose = null;
      socket.close();
    }
    clearTimeout(opening);
    socket = undefined;
    open = false;

    const unsent = new Set(waiting.map((part) => part.call));
    for (const [call, listener] of [...running]) {
      if (unsent.has(call) && !closed) continue;
      running.delete(call);
      listener.lost(rubbish);
    }
    if (closed || !waiting.length) return;
    delay = reconnectBackoff(delay);
    retry = setTimeout(connect, delay);
  }

  const stopWatching = isOnline.subscribe((online) => {
    if (!online || open || !waiting.length) return;
    drop(false);
    connect();
  });

  function close() {
    closed = true;
    stopWatching();
    clearTimeout(retry);
    clearTimeout(rest);
    drop(false);
  }

  return {
    start(path: string, headers: HeaderMap, body: Uint8Array, last: boolean, listener: CallListener): WireCall {
      calls += 1;
      const call = calls;
      running.set(call, listener);
      write({ call, path, headers, body, last });
      return {
        send(more, isLast) {
          if (running.has(call)) write({ call, body: more, last: isLast });
        },
        cancel() {
          if (!forget(call)) return;
          const unsent = waiting.some((part) => part.call === call);
          waiting = waiting.filter((part) => part.call !== call);
          if (open && !unsent) socket?.send(encodeFrame({ call, last: true, cancelled: true }));
        },
      };
    },

    /** For a caller that waited in vain: a socket that has been silent since then is taken for dead. */
    suspect(since: number) {
      if (open && lastHeard < since) drop(false);
    },

    /** Calls that still run end with an error. */
    close,
  };
}
