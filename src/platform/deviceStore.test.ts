/*
 * Lets IndexedDB refuse each Blob and checks that `deviceStore` then stores its bytes instead and
 * still gives a Blob back.
 */
import '#freshIndexedDb';
import { expect, test, vi } from 'vitest';
import { deviceStore } from './deviceStore';

test('a private window that refuses files still keeps what is in them', async () => {
  // Taken before the spy replaces it: calling the prototype's `put` from inside the spy would
  // recurse without end.
  const put = IDBObjectStore.prototype.put;
  const refusing = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, value, key) {
    // Only a DOMException with this name makes `write` try again with bytes.
    if (value instanceof Blob) throw new DOMException('Error preparing Blob/File data to be stored in object store', 'UnknownError');
    return put.call(this, value, key);
  });
  await deviceStore.write([
    ['file/song', new Blob(['la la'], { type: 'text/plain' })],
    ['count', 2],
  ]);
  const song = new Map(await deviceStore.list('file/')).get('file/song');
  expect(song).toMatchObject({ type: 'text/plain' });
  expect(await (song as Blob).text()).toBe('la la');
  expect(await deviceStore.get('count')).toBe(2);
  refusing.mockRestore();
});
