/*
 * Tests uploads, downloads, the plan for shrinking pictures, and the log archive. Transfers go to
 * a real HTTP server on this machine: a test fills `answers` with what the server shall say, and
 * then reads in `requests` what arrived. `requests` is emptied before each test, but `answers` is
 * not, so a test that transfers something sets its own.
 */
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { strFromU8, unzipSync } from 'fflate';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { logInfo, recentLog } from '#core/log';
import { createScope } from '#core/scope';
import { runDownload } from './download';
import { readFile } from './files';
import { collectLogs, flushLog, startLogFiles } from './logFiles';
import { planShrink } from './shrink';
import { ossUploadFile } from './upload';

let server: Server;
let address: string;
/** Answers one request each; the last one stays. */
let answers: { status: number; body?: Uint8Array | string }[];
let requests: { method?: string; type?: string; body: string }[];

beforeAll(async () => {
  server = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    requests.push({ method: request.method, type: request.headers['content-type'], body: Buffer.concat(parts).toString() });
    const { status, body = '' } = (answers.length > 1 ? answers.shift() : answers[0])!;
    response.writeHead(status).end(body);
  });
  // Port 0 lets the system choose a free one, which is known only once the server listens; hence
  // the address is put together afterwards.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
});
afterAll(() => server.close());
beforeEach(() => {
  requests = [];
});

test('an upload is tried again, tells how far it is, and keeps its signature out of the log', async () => {
  // The real function is held before it is replaced, or the stub would call itself. Only waits of
  // exactly 2000 ms are cut to 0; other timers keep their time.
  const wait = setTimeout;
  vi.stubGlobal('setTimeout', (run: () => void, ms: number) => wait(run, ms === 2000 ? 0 : ms)); // the pause between the tries
  answers = [{ status: 500 }, { status: 503 }, { status: 204 }];
  const onProgress = vi.fn();
  const url = `${address}/photo.jpg?signature=secret`;
  // Two retries make three tries: 500 and 503 fail, 204 lies within 200 to 299 and ends the loop.
  expect(await ossUploadFile(new Blob(['abc']), url, { contentType: 'image/jpeg', retries: 2, onProgress })).toEqual({ success: true });
  expect(requests).toEqual(Array(3).fill({ method: 'PUT', type: 'image/jpeg', body: 'abc' }));
  expect(onProgress).toHaveBeenLastCalledWith(3, 3);
  expect(recentLog().some(({ text }) => text.includes('secret'))).toBe(false);
  vi.unstubAllGlobals();
});

test('an upload that fails for good says why; an empty file is not even sent', async () => {
  answers = [{ status: 403 }];
  expect((await ossUploadFile(new Blob(['abc']), address)).error).toMatchObject({ message: expect.stringContaining('403') });
  expect(requests).toEqual([{ method: 'PUT', type: undefined, body: 'abc' }]);
  // The size is looked at before the first try, so even five retries send nothing, and the result
  // carries no `error`.
  expect(await ossUploadFile(new Blob([]), address, { retries: 5 })).toEqual({ success: false });
  expect(requests).toHaveLength(1);
});

test('a file is downloaded once for all who want it, and again after a failure', async () => {
  answers = [{ status: 404 }, { status: 200, body: 'song' }];
  const url = `${address}/song.mp3`;
  expect(await runDownload(url)).toBeUndefined();
  // Both calls come while the download runs and share its one promise. With the 404 before, that
  // makes two requests; the later call finds the file kept and adds none.
  const paths = await Promise.all([runDownload(url), runDownload(url)]);
  expect(await (await readFile(paths[0]!))?.text()).toBe('song');
  await runDownload(url);
  expect(requests).toHaveLength(2);
});

// The limits are 4,000,000 pixels and 1,048,576 bytes. 4000 × 2500 is 10,000,000 pixels, so each
// side is multiplied by √0.4 ≈ 0.632: 2529.8 and 1581.1, cut to 2529 and 1581. Its bytes are few
// enough for quality 100.
test.each([
  ['small', 1500, 1000, 500_000, {}, undefined],
  ['large', 4000, 2500, 500_000, {}, { quality: 100, size: { width: 2529, height: 1581 } }],
  ['a long screenshot', 1080, 9000, 2_000_000, {}, { quality: 75, size: { width: 692, height: 5773 } }],
  ['heavy', 1500, 1000, 2_000_000, {}, { quality: 75 }],
  ['small, for a report', 1500, 1000, 500_000, { force: true }, { quality: 75 }],
])('a %s picture', (_what, width, height, bytes, options, plan) => {
  expect(planShrink({ width, height }, bytes, options)).toEqual(plan);
});

test('the log of a day becomes an archive, also after a restart', async () => {
  const scope = createScope('run');
  startLogFiles(scope);
  logInfo('test', 'before the restart');
  // Puts the first line into a piece of its own, as an earlier run would have left it. The second
  // is still unwritten when `collectLogs` begins, which flushes before it reads.
  await flushLog();
  logInfo('test', 'after it');
  const today = new Date();
  const archive = await collectLogs(today, today);
  scope.end();
  const [text] = Object.values(unzipSync(new Uint8Array(await archive!.arrayBuffer())));
  expect(strFromU8(text!)).toMatch(/info \[test\] before the restart\n.*after it/);
  // Months count from 0, so this is 1 February 2020, a day without any piece.
  const longAgo = new Date(2020, 1, 1);
  expect(await collectLogs(longAgo, longAgo)).toBeUndefined();
});
