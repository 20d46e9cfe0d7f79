/*
 * Puts a picture into the `im` folder, runs `forgetPerson` for user 7 and expects the folder to
 * list nothing afterwards.
 */
import '#freshIndexedDb';
import { expect, test } from 'vitest';
import { listFolder, writeFiles } from '#core/files/files';
import { forgetPerson } from './forgetPerson';

test('who signs out leaves no pictures or voices of their conversations on the device', async () => {
  await writeFiles([['im/7_1/photo.jpg', new Blob(['us two'])]]);
  await forgetPerson(7n);
  expect(await listFolder('im')).toEqual([]);
});
