/*
 * One local HTTP server offers an empty page, the sources through Vite, the app's calls and a bare
 * echo socket, and Chromium times both kinds of round trip from inside that page. The list of
 * methods is imported on both sides, so the handlers registered here carry the names that the page
 * calls. The page returns two medians, and the report sets one against the other.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { chromium } from '@playwright/test';
import { createServer as createVite } from 'vite';
import { WebSocketServer } from 'ws';
import { attachConnections } from '#server/base/connection';
import { createRouter } from '#server/base/connection/router';
import { findChromium } from '../e2e/chromium';
import { methods, type RoundTrips } from './callsInPage';
import type { Report } from './main.ts';

/** A call in a real browser, from the feature's line to the handler and back, beside a bare WebSocket echo. */
export async function run(report: Report) {
  const vite = await createVite({ server: { middlewareMode: true, hmr: false }, logLevel: 'error' });
  const server = createServer((request, response) => {
    // An empty document gives the page its origin without starting the app.
    if (request.url === '/') response.writeHead(200, { 'Content-Type': 'text/html' }).end();
    else vite.middlewares(request, response);
  });

  const router = createRouter();
  // The answer just hands the number back, so the handler itself adds next to nothing to the time.
  for (const method of methods) router.rpc(method, ({ seq }) => ({ ack: seq }));
  attachConnections(server, router, { holderOf: () => undefined, mayHear: () => false, log: console.error });

  const echoes = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, socket, head) => {
    if (request.url === '/echo') echoes.handleUpgrade(request, socket, head, (opened) => opened.on('message', (data) => opened.send(data)));
  });
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const browser = await chromium.launch({ executablePath: findChromium() });
  const page = await browser.newPage();
  await page.goto(origin);
  // As a string the import is left to the browser, which gets the module from Vite.
  const { echo, call } = await page.evaluate<RoundTrips>(`import('/bench/callsInPage.ts').then((page) => page.measure())`);
  await browser.close();
  await vite.close();

  report('bare WebSocket echo', echo, 'µs');
  report('call over the whole path', call, 'µs');
  report('call in bare echoes', call / echo, '×');
}
