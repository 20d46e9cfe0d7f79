const protocol = 'vemo';

/**
 * Opens a socket whose request tells these headers to the server. A browser lets a page set none,
 * so they travel as the name of a second subprotocol, in URL-safe Base64.
 */
export function openSocket(url: string, headers: ReadonlyMap<string, string>): WebSocket {
  const encoded = btoa(JSON.stringify([...headers]))
    .replaceAll('+', '-')
    .replaceAll('/', '_')
    .replaceAll('=', '');
  const socket = new WebSocket(url, [protocol, `headers.${encoded}`]);
  socket.binaryType = 'arraybuffer';
  return socket;
}

const isHeader = (told: unknown): told is [string, string] =>
  Array.isArray(told) && told.length === 2 && told.every((part) => typeof part === 'string');

/** The headers that a client told in such a way. */
export function readSocketHeaders(subprotocols = ''): ReadonlyMap<string, string> {
  const encoded = /\bheaders\.([\w-]+)/.exec(subprotocols)?.[1];
  try {
    const told: unknown[] = encoded ? JSON.parse(atob(encoded.replaceAll('-', '+').replaceAll('_', '/'))) : [];
    return new Map(told.filter(isHeader));
  } catch {
    return new Map();
  }
}
