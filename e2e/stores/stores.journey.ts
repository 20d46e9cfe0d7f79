/*
 * Builds a small page that carries the stores, serves it from a local preview server and drives it
 * in one or more tabs. The tests steer and watch that server through two variables in the test
 * process: `hasSqlite` decides whether `.wasm` requests are answered, and `uploadedType` keeps the
 * content type of the last upload. Each test has a browser context of its own and so begins with
 * empty storage, while tabs within one context share theirs.
 */
import { type BrowserContext, expect, type Page, test } from '@playwright/test';
import { build, type Plugin, type PreviewServer, preview } from 'vite';

// The stores are tried here in a real browser, since workers, the private file system and its locks exist nowhere else.
let server: PreviewServer;
let uploadedType: string | undefined;
let hasSqlite = true;
// The server and its two variables are shared, so these tests must not overlap. After a failure
// the later ones are skipped.
test.describe.configure({ mode: 'serial' });
test.beforeAll(async () => {
  const outDir = 'test-results/stores';
  await build({ logLevel: 'warn', build: { outDir, emptyOutDir: true, rolldownOptions: { input: 'e2e/stores/page.html' } } });
  // Handlers added directly in this hook come before the preview server's own, so the 503 wins
  // over the built `.wasm` file.
  const service: Plugin = {
    name: 'service',
    configurePreviewServer: ({ middlewares }) => {
      middlewares.use((request, response, next) => {
        if (hasSqlite || !request.url?.endsWith('.wasm')) next();
        else response.writeHead(503).end();
      });
      middlewares.use('/place', (request, response) => {
        uploadedType = request.headers['content-type'];
        // 'end' comes only once the body has been read to its end, so the upload is answered after
        // it has fully arrived.
        request.resume().on('end', () => response.end());
      });
    },
  };
  // Port 0 takes any free port, so `openTab` has to ask `resolvedUrls` for the address.
  server = await preview({ logLevel: 'warn', plugins: [service], build: { outDir }, preview: { host: '127.0.0.1', port: 0 } });
});
test.afterAll(() => server.close());

async function openTab(context: BrowserContext): Promise<Page> {
  const page = await context.newPage();
  await page.goto(new URL('e2e/stores/page.html', server.resolvedUrls?.local[0]).href);
  return page;
}

/**
 * The uids run from `first` to `first + count - 1`: 100 and 20 give 100 to 119. Each row is a
 * transaction of its own, so two tabs can take turns between rows. The long nicknames make the
 * file grow: 100 rows carry 50,000 letters, which the test with the damaged file needs.
 */
const addContacts = (page: Page, first: number, count: number) =>
  page.evaluate(
    async ([first = 0, count = 0]) => {
      const { openUserDatabase, database, insertRow } = window.stores;
      await openUserDatabase(7n);
      for (let uid = first; uid < first + count; uid++) {
        await database.transaction([insertRow('my_contacts', { uid, nickname: 'x'.repeat(500), age: 20 })]);
      }
    },
    [first, count],
  );
const countContacts = (page: Page) =>
  page.evaluate(async () => {
    const { openUserDatabase, database } = window.stores;
    await openUserDatabase(7n);
    // A missing row becomes NaN, which equals none of the expected counts.
    return Number((await database.all('SELECT count(*) AS n FROM my_contacts'))[0]?.n);
  });

test('two tabs share one database, also when one closes in the middle of its work', async ({ context }) => {
  const [one, two] = [await openTab(context), await openTab(context)];
  // The two ranges don't meet, so 40 rows are there only if neither tab has lost a write.
  await Promise.all([addContacts(one, 0, 20), addContacts(two, 100, 20)]);
  expect(await countContacts(one)).toBe(40);

  // Not awaited, and far more rows than can be done in time, so that the tab closes in the middle
  // of them. Closing rejects the call, which the empty catch absorbs.
  addContacts(one, 1000, 100_000).catch(() => {}); // ends with its tab
  // 40 rows were there before, so more than 50 proves that the first tab is already writing.
  await expect.poll(() => countContacts(two)).toBeGreaterThan(50);
  await one.close();
  // Nobody knows how many rows the first tab finished, so the count after its end is the base. A
  // third tab must then see exactly one more.
  const before = await countContacts(two);
  await addContacts(two, 200, 1);
  expect(await countContacts(await openTab(context))).toBe(before + 1);
});

test('a database that could not load says so, and loads at the next try', async ({ context }) => {
  const page = await openTab(context);
  hasSqlite = false;
  await expect(countContacts(page)).rejects.toThrow('DatabaseError');
  // The page isn't reloaded in between, so the second try succeeds only if the first failure
  // hasn't stuck.
  hasSqlite = true;
  expect(await countContacts(page)).toBe(0);
});

test('a damaged file is set aside and the readable rows are kept', async ({ context }) => {
  const first = await openTab(context);
  await addContacts(first, 0, 100);
  const page = await openTab(context);
  await countContacts(page); // the first tab has closed the file for this one
  // `createWritable` is refused while a sync access handle holds the file, so neither page may
  // have the database open when it gets damaged.
  await Promise.all([first.close(), page.reload()]);
  await page.evaluate(async () => {
    async function* walk(folder: FileSystemDirectoryHandle): AsyncGenerator<FileSystemFileHandle> {
      for await (const entry of folder.values()) {
        if (entry.kind === 'file') yield entry as FileSystemFileHandle;
        else yield* walk(entry as FileSystemDirectoryHandle);
      }
    }
    for await (const handle of walk(await navigator.storage.getDirectory())) {
      const { size } = await handle.getFile();
      if (size < 40_000) continue;
      // Without `keepExistingData` the file would start empty, and all outside the written block
      // would be lost.
      const writable = await handle.createWritable({ keepExistingData: true });
      // With the smallest size let through, 40,000, this overwrites bytes 20,000 to 24,095. The
      // beginning and the end of the file stay whole.
      await writable.write({ type: 'write', position: size - 20_000, data: new Uint8Array(4096).fill(255) });
      await writable.close();
    }
  });
  await page.evaluate(() => window.stores.openUserDatabase(7n).then(() => window.stores.database.all('SELECT * FROM my_contacts')));
  expect(await page.evaluate(() => window.stores.storageTrouble.value)).toBe('repaired');
  // 4096 bytes hold about eight nicknames of 500 letters, so far more than 70 of the 100 rows lie
  // outside the damage.
  expect(await countContacts(page)).toBeGreaterThan(70);
});

test('on a full device a write fails with a reason, and nothing stored is lost', async ({ context }) => {
  const page = await openTab(context);
  await addContacts(page, 0, 10);
  const devtools = await context.newCDPSession(page);
  // Called without a number, it lifts the limit again.
  const limit = (quotaSize?: number) => devtools.send('Storage.overrideQuotaForOrigin', { origin: new URL(page.url()).origin, quotaSize });
  // The ten rows already stored take more than 1000 bytes, so there is no room left to grow.
  await limit(1000);
  const failure = await page.evaluate(async () => {
    const { database, insertRow } = window.stores;
    const big = insertRow('my_contacts', { uid: 99, nickname: 'x'.repeat(3_000_000), age: 20 });
    // The reason is read inside the page, because an error that crosses over to the test doesn't
    // keep its own fields.
    return database.transaction([big]).catch((error) => error.trouble);
  });
  expect(failure).toBe('full');
  expect(await countContacts(page)).toBe(10);
  await limit();
  await addContacts(page, 50, 1);
  expect(await countContacts(page)).toBe(11);
});

test('a large picture is made smaller, and its upload tells how far it is', async ({ context }) => {
  const page = await openTab(context);
  const sent = await page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 6000, height: 1000 });
    canvas.getContext('2d')?.fillRect(0, 0, 1500, 1000);
    const drawn = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    const small = await window.stores.shrinkIfNeeded(new File([drawn ?? ''], 'photo.png', { type: 'image/png' }));
    const { width, height } = await createImageBitmap(small);
    let progress = 0;
    const onProgress = (done: number, total: number) => {
      progress = done / total;
    };
    const { success } = await window.stores.ossUploadFile(small, '/place', { contentType: small.type, onProgress });
    return { name: small.name, width, height, progress, success };
  });
  // Both sides are multiplied by 0.8165, the root of 4/6, and rounded down: 6000 × 1000 becomes
  // 4898 × 816, just under four million pixels. A progress of 1 means that the last report had
  // everything sent.
  expect(sent).toEqual({ name: 'photo.jpg', width: 4898, height: 816, progress: 1, success: true });
  expect(uploadedType).toBe('image/jpeg');
});

test('a voice becomes a file', async ({ context }) => {
  const page = await openTab(context);
  const made = await page.evaluate(async () => {
    const levels: number[] = [];
    const recording = await window.stores.startRecording({ onProgress: ({ level }) => levels.push(level) });
    await new Promise((resolve) => setTimeout(resolve, 1500));
    const voice = await recording.stop();
    // With no level reported at all, `Math.max` gives -Infinity, and the check against -60 fails
    // as it should.
    return { size: voice.size, loudest: Math.max(...levels) };
  });
  expect(made.size).toBeGreaterThan(500);
  expect(made.loudest).toBeGreaterThan(-60);
});
