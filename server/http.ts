import { existsSync } from 'node:fs';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { join } from 'node:path';
import sirv from 'sirv';
import { serveTestProvider, testProviderPath } from './account/testProvider';
import { serveGifs } from './chat/gifs';
import { connectionConfigBytes } from './configuration/configuration';
import { serveFiles } from './files/uploads';
import { serveEffects } from './pictures/effects';
import { servePictures } from './pictures/pictures';
import { placeNamesPath, servePlaceNames } from './places/places';
import { serveAvatars } from './profile/avatars';
import { serveSounds } from './room/audio/quickSounds';
import type { Service } from './service';
import { serveTestShop, testShopPath } from './wallet/testShop';
import { serveWebPages, webPagesPath } from './web/pages';

/** The app's pages: "built" from dist/, "dev" from the sources with hot reload, or "none" for tests of the service alone. */
export type SiteKind = 'built' | 'dev' | 'none';

type Handler = (request: IncomingMessage, response: ServerResponse) => unknown;

const root = join(import.meta.dirname, '..');

const plainText = (status: number, text: string): Handler => {
  return (_request, response) => response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
};

async function openSite(kind: SiteKind, server: Server): Promise<{ handle: Handler; close(): Promise<void> }> {
  const close = async () => {};
  if (kind === 'dev') {
    const { createServer } = await import('vite');
    const vite = await createServer({ root, appType: 'spa', server: { middlewareMode: true, hmr: { server } } });
    return { handle: vite.middlewares, close: () => vite.close() };
  }
  const folder = join(root, 'dist');
  if (kind === 'none') return { handle: plainText(404, 'This service runs without the app’s pages'), close };
  if (!existsSync(folder)) return { handle: plainText(503, 'The app is not built yet: npm run build'), close };
  return {
    handle: sirv(folder, {
      single: true,
      etag: true,
      brotli: true,
      setHeaders(response, path) {
        // Built files carry a hash in their name; all others must be asked for again.
        response.setHeader('Cache-Control', path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache');
      },
    }),
    close,
  };
}

export async function createRequestListener(service: Service, kind: SiteKind, server: Server) {
  const site = await openSite(kind, server);
  const places: [string, Handler][] = [
    ['/files/', serveFiles(service)],
    ['/pictures/', servePictures],
    ['/gifs/', serveGifs],
    ['/sounds/', serveSounds],
    ['/effects/', serveEffects],
    ['/avatar/', serveAvatars(service)],
    [testProviderPath, serveTestProvider(service)],
    [testShopPath, serveTestShop(service)],
    [webPagesPath, serveWebPages(service)],
    [placeNamesPath, servePlaceNames],
    ['/network/config', serveConnectionConfig],
    ['/network/connectivity', serveConnectivity],
    ['/', site.handle],
  ];
  return {
    close: site.close,
    async handle(request: IncomingMessage, response: ServerResponse) {
      try {
        await places.find(([start]) => request.url!.startsWith(start))?.[1](request, response);
      } catch (error) {
        service.log(`${request.method} ${request.url} failed: ${error}`);
        if (!response.headersSent) response.writeHead(500);
        response.end();
      }
    },
  };
}

const serveConnectionConfig: Handler = (request, response) =>
  response.writeHead(200, { 'Content-Type': 'application/proto' }).end(connectionConfigBytes(request.headers.host ?? ''));

/** Tells the app that it can reach the service, and from which address. */
const serveConnectivity: Handler = (request, response) =>
  response.writeHead(200, { 'Content-Type': 'application/json' }).end(JSON.stringify({ data: { clientIp: request.socket.remoteAddress } }));
