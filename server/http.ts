import { existsSync } from 'node:fs';
import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { join } from 'node:path';
import sirv from 'sirv';
import { addresses } from './areas';
import type { Handler, Service, ServiceOptions } from './service';

const root = join(import.meta.dirname, '..');

const plainText = (status: number, text: string): Handler => {
  return (_request, response) => response.writeHead(status, { 'Content-Type': 'text/plain; charset=utf-8' }).end(text);
};

async function openSite(kind: ServiceOptions['site'], server: Server): Promise<{ handle: Handler; close(): Promise<void> }> {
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

export async function createRequestListener(service: Service, kind: ServiceOptions['site'], server: Server) {
  const site = await openSite(kind, server);
  const places: [string, Handler][] = [...addresses.map(([start, open]): [string, Handler] => [start, open(service)]), ['/', site.handle]];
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
