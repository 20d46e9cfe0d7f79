/*
 * Runs boxes and files against IndexedDB, with restarts simulated by loading the modules afresh.
 * What was only in memory is gone after `restart`, so whatever is found then was really stored.
 * Tests must go through `app`, since functions from before a restart belong to the old modules.
 */
import '#freshIndexedDb';
import { create } from '@bufbuild/protobuf';
import { beforeEach, expect, test, vi } from 'vitest';
import { EvidenceSchema } from '#proto/app/reports_pb';

/** The stores as a newly started app has them. */
async function restart() {
  // Without this, the import would return the same module with its map of open boxes, and nothing
  // would be read from the device.
  vi.resetModules();
  return { ...(await import('./box')), ...(await import('./trouble')), ...(await import('#core/files/files')) };
}
let app: Awaited<ReturnType<typeof restart>>;
beforeEach(async () => {
  app = await restart();
});

test('a box keeps values and records over a restart, apart from boxes with a longer name', async () => {
  const box = await app.openBox<number | bigint>('seq');
  await box.setAll([
    ['1001', 5n],
    ['1002', 6],
  ]);
  // Not awaited: the key is gone from memory at once, and the restart below shows that the device
  // has followed.
  box.remove('1002');
  // The name begins like "seq", but the prefix "box/seq/" ends with a slash and so doesn't match
  // "box/seq_records/".
  const records = await app.openBox('seq_records', EvidenceSchema);
  expect(await records.set('a', create(EvidenceSchema, { name: 'photo.png' }))).toBe(true);

  app = await restart();
  expect([...(await app.openBox<bigint>('seq')).entries]).toEqual([['1001', 5n]]);
  expect((await app.openBox('seq_records', EvidenceSchema)).get('a')?.name).toBe('photo.png');
  const emptied = await app.openBox('seq');
  await emptied.clear();
  expect(emptied.entries.size).toBe(0);
});

test('a value that finds no room counts until the app is closed, and the stored one stays', async () => {
  const box = await app.openBox<string>('draft');
  await box.set('text', 'old');
  // Fails a single write only; later ones work again.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  expect(await box.set('text', 'new')).toBe(false);
  // Memory keeps the new value although the write failed, so the two differ until the restart
  // brings back "old".
  expect(box.get('text')).toBe('new');
  expect(app.storageTrouble.value).toBe('full');

  app = await restart();
  expect((await app.openBox('draft')).get('text')).toBe('old');
});

test('a folder is written, listed and removed as a whole', async () => {
  await app.writeFiles([
    ['ride/7/a.json', new Blob(['{}'])],
    ['ride/7/img/b.png', new Blob(['png'])],
    ['ride/70.json', new Blob(['other'])],
  ]);
  // "ride/70.json" begins with the same letters but lies outside the folder, so it is neither
  // listed here nor removed below.
  expect(await app.listFolder('ride/7')).toEqual(['ride/7/a.json', 'ride/7/img/b.png']);
  await app.removeFiles('ride/7');
  expect(await app.listFolder('ride')).toEqual(['ride/70.json']);
});
