/*
 * Runs the album against a test service, from choosing photos to what another person sees of them.
 * Both tests share that one service, so each signs in somebody new and starts a session for them
 * before creating an album. Only shrinking and the file transfer are replaced; the other calls go
 * through to the service.
 */
import { expect, test, vi } from 'vitest';
import { startSession } from '#core/session';
import { Friendship } from '#proto/friendship/friendship_pb';
import { Profile } from '#proto/profile/profile_pb';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { createAlbum, photosOf } from './album';

vi.mock('#core/files/shrink', () => ({ shrinkIfNeeded: async (picture: File) => picture })); // needs a browser's canvas
// `service` is declared further down, but it is read only when a file is sent, and by then it is
// set.
vi.mock('#platform/transfer', () => ({
  putFile: (body: Blob, url: string) => fetch(service.address + url, { method: 'PUT', body }), // a browser knows the host
}));

const service = await connectToService({ world: 'still' });
const photo = (name: string, content = '89504e470d0a1a0a0000000d') => new File([Buffer.from(content, 'hex')], name, { type: 'image/png' });

test('an album is changed as a whole, and others see new photos after a while', async () => {
  const me = signedInPerson(service);
  const other = signedInPerson(service, {}, { profile: Profile, friendship: Friendship });
  const seenByOther = async () => (await other.profile.getAlbumPhotos({ uid: me.uid })).photoInfo.map(({ url }) => url);
  startSession(me.uid, me.token);

  const album = createAlbum();
  await album.load();
  album.add([photo('a'), photo('b')]);
  // Adding changes the album on this device alone; the service still has no photos.
  expect([album.hasChanges.value, await photosOf(me.uid)]).toEqual([true, []]);
  await album.save();
  const [first, second] = await photosOf(me.uid);
  expect([album.pictures.value.length, album.hasChanges.value]).toEqual([2, false]);
  expect((await fetch(service.address + first!.url)).status).toBe(200);
  // The owner has the photos already, but others don't see them yet.
  expect(await seenByOther()).toEqual([]);

  // Makes the stored photos older, so that the test needn't wait until others may see them.
  service.database.run('UPDATE album_photo SET at = at - 10000');
  expect(await seenByOther()).toEqual([first!.url, second!.url]);

  // One removal and one addition, both undone by `reset`, which puts the kept photos back.
  album.remove(album.pictures.value[0]!);
  album.add([photo('c')]);
  album.reset();
  expect(album.hasChanges.value).toBe(false);
  album.remove(album.pictures.value[0]!);
  await album.save();
  expect(await seenByOther()).toEqual([second!.url]);

  // Somebody else asks to delete the photo, and it must still be there afterwards.
  await other.profile.deleteAlbumPhotos({ photoId: [second!.photoId] });
  expect(await seenByOther()).toHaveLength(1);
});

test('what does not arrive stays to be sent again, and an album takes ten', async () => {
  const me = signedInPerson(service);
  startSession(me.uid, me.token);
  const album = createAlbum('mobile_legends');
  await album.load();
  const broken = photo('empty', '');
  // The order matters: the first photo is sent and kept before the second one fails, so only the
  // broken one remains in `added`.
  album.add([photo('a'), broken]);
  await expect(album.save()).rejects.toThrow();
  expect(album.added.value).toEqual([broken]);
  expect(album.isSaving.value).toBe(false);

  album.remove(broken);
  // One photo is left from before, so 12 more would make 13; `add` cuts them to 10, and nine new
  // ones are sent.
  album.add(Array.from({ length: 12 }, (_, index) => photo(`${index}`)));
  await album.save();
  expect(await photosOf(me.uid, 'mobile_legends')).toHaveLength(10);
  // The photos of a game stay apart from those of the profile.
  expect(await photosOf(me.uid)).toEqual([]);
  const late = createAlbum('mobile_legends'); // on another device, before it knows of them
  // This album was never loaded and takes itself for empty, so its own limit doesn't apply and the
  // service has to refuse.
  late.add([photo('late')]);
  await expect(late.save()).rejects.toMatchObject({ reason: 'ALBUM_FULL' });
});
