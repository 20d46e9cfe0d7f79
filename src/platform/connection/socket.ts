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

/** The headers that a client told in such a way. */
export function readSocketHeaders(subprotocols = ''): ReadonlyMap<string, string> {
  const encoded = /\bheaders\.([\w-]+)/.exec(subprotocols)?.[1];
  try {
    return new Map(encoded ? JSON.parse(atob(encoded.replaceAll('-', '+').replaceAll('_', '/'))) : []);
  } catch {
    return new Map();
  }
}
