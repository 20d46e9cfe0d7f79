/*
 * Tests uploads over HTTP against a running service: a place is handed out, bytes are put at its
 * signed address, and then the answer, the folder and leftover ".part" files are checked. The
 * service is shared by nearly all tests, and so is one person, until a test forgets them. Where
 * time matters, clearing up is called directly with a clock set ahead.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { request } from 'node:http';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { ossUploadFile } from '#core/files/upload';
import { App } from '#proto/app/app_pb';
import { Profile } from '#proto/profile/profile_pb';
import { startService } from '#server/start';
import { callAs, signedInPerson, useService } from '#server/testing';
import { until } from '#testing';
import { isUploaded, removeUnused, type UploadKind, uploadPlace } from './uploads';

const service = await useService();

const person = signedInPerson(service, {}, { api: Profile });
const { uid } = person;
const png = Buffer.from('89504e470d0a1a0a0000000d', 'hex');
const put = (path: string, body: Uint8Array<ArrayBuffer>) => fetch(service.address + path, { method: 'PUT', body });

test('a file comes back as it was put, in parts too', async () => {
  const place = uploadPlace(service, uid, 'image', 'image/png');
  expect((await put(place.uploadUrl, png)).status).toBe(200);

  const answer = await fetch(service.address + place.downloadUrl);
  expect(answer.headers.get('content-type')).toBe('image/png');
  expect(answer.headers.get('x-content-type-options')).toBe('nosniff');
  expect(Buffer.from(await answer.arrayBuffer())).toEqual(png);

  // A range counts from 0 and includes both ends, so 1-3 are three bytes.
  const part = await fetch(service.address + place.downloadUrl, { headers: { Range: 'bytes=1-3' } });
  expect([part.status, await part.text()]).toEqual([206, 'PNG']);
});

// The last column changes the signed address before use. The first two leave it alone, so there
// the content is what is refused; the others fail with 403 because the address is no longer the
// one that was signed.
test.each<[string, UploadKind, string, number, (url: string) => string]>([
  ['a web page in a picture’s clothes', 'image', '<html>', 415, (url) => url],
  ['nothing', 'image', '', 400, (url) => url],
  ['a forged signature', 'image', 'x', 403, (url) => url.slice(0, -1)],
  ['another file’s signature', 'image', 'x', 403, (url) => url.replace(/image\/[0-9a-f]{8}/, 'image/00000000')],
  ['a longer life than was signed', 'image', 'x', 403, (url) => url.replace('expires=', 'expires=9')],
  ['a way out of the folder', 'image', 'x', 403, (url) => url.replace('/files/image/', '/files/..%2f..%2f')],
])('refuses %s and keeps nothing', async (_what, kind, body, status, change) => {
  // The key belongs to the unchanged address, so this also shows that a changed one doesn't write
  // to the original place.
  const { uploadUrl, objectKey } = uploadPlace(service, uid, kind, 'png');
  expect((await put(change(uploadUrl), Buffer.from(body))).status).toBe(status);
  expect(existsSync(join(service.filesFolder, objectKey))).toBe(false);
  expect(readdirSync(join(service.filesFolder, 'image')).filter((name) => name.endsWith('.part'))).toEqual([]);
});

/** Begins to put a file, and never ends. */
function beginPut({ uploadUrl }: { uploadUrl: string }) {
  const sending = request(service.address + uploadUrl, { method: 'PUT' });
  // The service cuts off tries that were replaced, and without a listener that error would end the
  // test run.
  sending.on('error', () => {});
  // Writing without ending sends the head and the first bytes, and leaves the service waiting for
  // more.
  sending.write(png);
  return sending;
}
const partsIn = (filesFolder: string) => readdirSync(join(filesFolder, 'image')).filter((name) => name.endsWith('.part'));

test('an address takes one file at a time: who begins anew ends the first try', async () => {
  const place = uploadPlace(service, uid, 'image', 'png');
  // All twelve are under way at once and may arrive in any order, so only the number that is left
  // can be checked, not which one.
  const tries = Array.from({ length: 12 }, () => beginPut(place));
  await until(() => expect(tries.filter(({ destroyed }) => !destroyed)).toHaveLength(1));
  await until(() => expect(partsIn(service.filesFolder)).toHaveLength(1));
  expect((await put(place.uploadUrl, png)).status).toBe(200);
  expect(partsIn(service.filesFolder)).toEqual([]);
});

test('what was on its way when the service was killed is cleared away when it starts', async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), 'vemo-'));
  mkdirSync(join(dataFolder, 'files/image'), { recursive: true });
  // Written by hand, this takes the place of an upload that was cut off, without killing a service
  // for it.
  writeFileSync(join(dataFolder, 'files/image/1.png.part'), png);
  const again = await startService({ dataFolder });
  expect(partsIn(again.filesFolder)).toEqual([]);
  await again.close();
  rmSync(dataFolder, { recursive: true });
});

test('a file that is too large is refused while it arrives', async () => {
  const { uploadUrl } = uploadPlace(service, uid, 'image', 'png');
  const body = Buffer.concat([png, Buffer.alloc(13 * 1024 * 1024)]);
  // The service may hang up while the body is still being sent. Then fetch fails instead of giving
  // an answer, and that counts as the refusal too.
  expect((await put(uploadUrl, body).catch(() => ({ status: 413 }))).status).toBe(413);
});

test('what was put first stays, and goes after a day unless something refers to it', async () => {
  const [kept, unused] = [uploadPlace(service, uid, 'image', 'png'), uploadPlace(service, uid, 'image', 'png')];
  for (const { uploadUrl } of [kept, unused]) await put(uploadUrl, png);
  // A second file at the same address is answered like a success, but the first bytes stay, as the
  // next line shows.
  expect((await put(kept.uploadUrl, Buffer.concat([png, png]))).status).toBe(200);
  expect(Buffer.from(await (await fetch(service.address + kept.downloadUrl)).arrayBuffer())).toEqual(png);

  const { api } = person;
  // The second time the old and the new picture are the same file, which must not be let go as the
  // one that was replaced.
  for (let times = 0; times < 2; times++) await api.saveAvatar({ objectKey: kept.objectKey });
  removeUnused(service);
  // A day and 100 seconds ahead. Only this copy of the service has the other clock.
  removeUnused({ ...service, now: () => Date.now() + 86_500_000 });
  const areThere = () => [kept, unused].map(({ objectKey }) => existsSync(join(service.filesFolder, objectKey)));
  expect(areThere()).toEqual([true, false]);
  // Once the person is forgotten, their kept file goes with the real clock too, without another
  // day. Later tests that need a place sign in somebody of their own.
  service.database.transaction(() => service.forgetPerson(uid));
  removeUnused(service);
  expect(areThere()).toEqual([false, false]);
});

test('who has sent more than anybody films goes on tomorrow', async () => {
  const { uid } = signedInPerson(service);
  // This place is handed out before the limit is reached, so that both can be tested: the file
  // that arrives later, and the request for a new place.
  const place = uploadPlace(service, uid, 'image', 'png');
  uploadPlace(service, uid, 'video', 'mp4');
  // Puts down about 2.9 GiB for the video without sending any. Keys begin with their kind, so the
  // picture's row stays as it is.
  service.database.run("UPDATE upload SET bytes = 3000 * 1024 * 1024 WHERE uid = ? AND object_key LIKE 'video%'", [uid]);
  expect((await put(place.uploadUrl, png).catch(() => ({ status: 413 }))).status).toBe(413);
  expect(() => uploadPlace(service, uid, 'image', 'png')).toThrow('tomorrow');
});

test('programs and pages get no place at all', () => {
  expect(() => uploadPlace(service, uid, 'image', 'svg')).toThrow('Files of this kind');
  // The type becomes part of a file name, so a path in it has to be refused as well.
  expect(() => uploadPlace(service, uid, 'image', 'png/../../x')).toThrow();
});

test('the app uploads a report’s pictures and logs to the places it was given', async () => {
  const { token } = signedInPerson(service);
  const places = await callAs(service, App, token).getEvidencesUploadInfo({ snapshotCount: 1, debugInfoCount: 1 });
  const [picture, log] = [places.snapshots[0]!, places.debugInfos[0]!];
  const jpeg = new Blob([Buffer.from('ffd8ffe000104a464946', 'hex')]);
  expect(await ossUploadFile(jpeg, service.address + picture.url, { contentType: 'image/jpeg' })).toEqual({ success: true });
  expect(isUploaded(service, 'image', picture.key)).toBe(true);
  // The same bytes that were fine as a picture are refused at the place for a log: what is
  // accepted depends on the place.
  expect((await ossUploadFile(jpeg, service.address + log.url)).error).toMatchObject({ message: expect.stringContaining('415') });
});
