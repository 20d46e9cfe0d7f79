import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import sirv from 'sirv';
import { addresses } from './areas';
import { markedBy } from './base/connection/marks';
import type { Line, Turns } from './base/connection/turns';
import { addressOf } from './base/connection/visitors';
import { createFailureLog } from './base/failures';
import type { Handler, Service, ServiceOptions } from './base/service';

const root = join(import.meta.dirname, '..');

const plainText = (status: number, text: string): Handler => {
  return (_request, response) => response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
};

/**
 * What the app's own pages may load, and who may put them into a frame. Web pages, players of video sites and the like
 * run in frames of the app, where they have no part in what it keeps.
 */
function policyOf(pages: string, embeddedBy: "'none'" | "'self'"): string {
  const inlineScripts = [...pages.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, script]) => `'sha256-${createHash('sha256').update(script!).digest('base64')}'`,
  );
  return [
    "default-src 'self'",
    `script-src 'self' 'wasm-unsafe-eval' ${inlineScripts.join(' ')}`,
    "style-src 'self' 'unsafe-inline'",
    "font-src 'self' data:",
    "img-src 'self' data: blob: https:",
    "media-src 'self' data: blob: https:",
    "connect-src 'self' data: blob: https: ws: wss:",
    "worker-src 'self' blob:",
    'frame-src http: https:',
    "object-src 'none'",
    "base-uri 'none'",
    "form-action 'self'",
    `frame-ancestors ${embeddedBy}`,
  ].join('; ');
}

async function openSite(kind: ServiceOptions['site'], server: Server): Promise<{ handle: Handler; close(): Promise<void> }> {
  const close = async () => {};
  if (kind === 'dev') {
    const { createServer } = await import('vite');
    const vite = await createServer({ root, appType: 'spa', server: { middlewareMode: true, hmr: { server } } });
    return { handle: vite.middlewares, close: () => vite.close() };
  }
  if (kind === 'none') return { handle: plainText(404, 'This service runs without the app’s pages'), close };
  const folder = join(root, 'dist');
  if (!existsSync(join(folder, 'index.html'))) return { handle: plainText(503, 'The app is not built yet: npm run build'), close };
  const pages = ['index.html', 'signed-in.html'].map((name) => readFileSync(join(folder, name), 'utf8')).join('');
  const [alone, inApp] = [policyOf(pages, "'none'"), policyOf(pages, "'self'")];
  return {
    handle: sirv(folder, {
      dev: true, // the app may be built anew while the service runs
      single: true,
      etag: true,
      brotli: true,
      setHeaders(response, path) {
        // Built files carry a hash in their name; all others must be asked for again.
        response.setHeader('Cache-Control', path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache');
        response.setHeader('Content-Security-Policy', path.startsWith('/legal/') ? inApp : alone);
      },
    }),
    close,
  };
}

const nowhere: [string, Handler] = ['Nowhere', plainText(400, 'This address is not understood')];

/** Whether it is a part of a file that can be sent. Else the whole file goes out. */
function isRange(header = ''): boolean {
  const [, start, end] = /^bytes=(\d+)-(\d*)$/.exec(header) ?? [];
  return start !== undefined && (!end || Number(end) >= Number(start));
}

/** Browsers send one request after the other on a connection. Whoever sends many at once only wants to keep others waiting. */
const MOST_AT_ONCE = 4;

interface Order {
  turns: Turns;
  /** Counts a connection as one of this person's. */
  belongsTo(socket: Socket, uid: bigint): void;
}

export async function createRequestListener(service: Service, kind: ServiceOptions['site'], server: Server, { turns, belongsTo }: Order) {
  const site = await openSite(kind, server);
  const places: [string, Handler][] = [...addresses.map(([start, open]): [string, Handler] => [start, open(service)]), ['/', site.handle]];
  const tellFailure = createFailureLog(service.log);
  const unanswered = new WeakMap<Socket, number>();
  const lines = new WeakMap<Socket, Line>();

  function isFlooded(socket: Socket, response: ServerResponse): boolean {
    const count = (change: number) => unanswered.set(socket, (unanswered.get(socket) ?? 0) + change);
    count(1);
    response.once('close', () => count(-1));
    return unanswered.get(socket)! > MOST_AT_ONCE;
  }

  async function answer(request: IncomingMessage, response: ServerResponse, [start, handle]: [string, Handler]) {
    if (request.socket.destroyed) return;
    if (!isRange(request.headers.range)) delete request.headers.range;
    try {
      await handle(request, response);
    } catch (error) {
      // Who has gone in the middle of a request gets no answer, and nothing has failed.
      if (!request.socket.destroyed) tellFailure(start, error);
      if (response.headersSent) response.destroy();
      else response.writeHead(500).end();
    }
  }

  return {
    close: site.close,
    handle(request: IncomingMessage, response: ServerResponse) {
      const { socket } = request;
      if (isFlooded(socket, response)) return void socket.destroy();
      // A file that is gone, or a reader who is: the answer breaks off, and nothing else.
      response.on('error', () => response.destroy());
      response.on('pipe', (source) => source.on('error', () => response.destroy()));
      response.setHeader('X-Content-Type-Options', 'nosniff');
      response.setHeader('Referrer-Policy', 'strict-origin-when-cross-origin');
      response.setHeader('Content-Security-Policy', "frame-ancestors 'none'");
      const line = lines.get(socket) ?? { used: 0 };
      lines.set(socket, line);
      const place = places.find(([start]) => request.url!.startsWith(start)) ?? nowhere;
      const uid = markedBy(service.seal, request);
      if (uid) belongsTo(socket, uid);
      // The app itself comes also while somebody at the same address has pictures drawn without end.
      const payer = uid ? `files of ${uid}` : `${addressOf(request)} ${place[0] === '/' ? 'app' : 'drawn'}`;
      turns(payer, line, () => void answer(request, response, place));
    },
  };
}
