/*
 * Keeps people's photos in album_photo and answers the calls that list, add and delete them.
 * Adding takes two steps: uploadAlbumPhoto hands out addresses with object keys, then
 * saveAlbumPhotos takes those keys once the files have arrived, passes them to reviewPicture and
 * stores rows through addPhoto. An empty collection is the album of the profile itself, any other
 * belongs to a game. Where rows are deleted, their pictures also go to releaseUpload.
 */
import { Code } from '@connectrpc/connect';
import { Profile } from '#proto/profile/profile_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isBlockBetween } from '#server/contacts/follows';
import { isReviewed, REVIEW_MS, reviewPicture } from '#server/files/review';
import { downloadUrl, isUploaded, releaseUpload, uploadPlace } from '#server/files/uploads';

/**
 * Limits each album, and also how many addresses or keys one call handles.
 */
const MOST_PHOTOS = 10;

interface Row {
  id: bigint;
  collection: string;
  picture: string;
  /**
   * Milliseconds at which the photo was added; photosOf measures its age for other viewers from
   * here.
   */
  at: bigint;
}

/**
 * A picture that begins with "image/" is the key of an upload and needs a download address;
 * anything else is passed on as it is.
 */
const photoOf = ({ id, picture, at }: Row) => ({
  photoId: id,
  url: picture.startsWith('image/') ? downloadUrl(picture) : picture,
  createAt: at,
});

/** All photos of somebody, as the viewer sees them: those of their profile, and those of each game they tell about. */
function photosOf({ database, now }: Service, uid: bigint, viewer: bigint) {
  // Other viewers see a photo only when it is at least REVIEW_MS old and meets the condition of
  // isReviewed; the owner sees it at once.
  const isSeen = `at <= ${now() - REVIEW_MS} AND ${isReviewed('picture')}`;
  return database.all<Row>(`SELECT * FROM album_photo WHERE uid = ?1 AND (uid = ?2 OR ${isSeen}) ORDER BY id`, [uid, viewer]);
}

/** Where the photos of somebody's profile are, for somebody else. */
export const profilePhotosOf = (service: Service, uid: bigint, viewer: bigint): string[] =>
  photosOf(service, uid, viewer)
    .filter(({ collection }) => !collection)
    .map((row) => photoOf(row).url);

/** Adds a picture to an album, an uploaded one or one that the service draws; one that is there already stays as it is. */
export function addPhoto({ database, now }: Service, uid: bigint, picture: string, collection = ''): bigint {
  database.run('INSERT INTO album_photo (uid, collection, picture, at) VALUES (?, ?, ?, ?) ON CONFLICT DO NOTHING', [
    uid,
    collection,
    picture,
    now(),
  ]);
  // Asked for separately, because an insert that does nothing on a conflict returns no row. This
  // finds the id of a new photo and of one that was there before.
  return database.get<{ id: bigint }>('SELECT id FROM album_photo WHERE uid = ? AND collection = ? AND picture = ?', [
    uid,
    collection,
    picture,
  ])!.id;
}

/** All photos of somebody, or those that go with one game. */
export function forgetAlbum(service: Service, uid: bigint, collection: string | null = null): void {
  // With null the column is compared with itself, so all albums match; an empty string matches
  // only the profile's own.
  const which = 'uid = ?1 AND collection = coalesce(?2, collection)';
  // The pictures have to be read before the delete, as nothing tells afterwards which uploads to
  // release.
  for (const { picture } of service.database.all<Row>(`SELECT * FROM album_photo WHERE ${which}`, [uid, collection]))
    releaseUpload(service, uid, picture);
  service.database.run(`DELETE FROM album_photo WHERE ${which}`, [uid, collection]);
}

/** Those that go with a game stay while somebody's card for it, or what they offer in it, shows them. */
export function leaveAlbum(service: Service, uid: bigint, collection: string): void {
  // The last table matters: the condition on sent_at below is appended to the joined text and so
  // applies to companion_application alone. An application counts once it is sent, the other two
  // as soon as they have a row.
  const shownBy = ['person_tags', 'companion_skill', 'companion_application'].map(
    (table) => `SELECT 1 FROM ${table} WHERE uid = ?1 AND collection = ?2`,
  );
  const isShown = service.database.get(`${shownBy.join(' UNION ALL ')} AND sent_at NOT NULL`, [uid, collection]);
  // The profile's own album is never dropped here. A card that should no longer count must be gone
  // from its table before this is called.
  if (collection && !isShown) forgetAlbum(service, uid, collection);
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Profile.method.getAlbumPhotos, ({ uid }, context) => {
    const caller = callerOf(context);
    // A uid of 0 asks for the caller's own album.
    const owner = uid || caller;
    if (owner !== caller && isBlockBetween(service, owner, caller)) return {};
    const all = photosOf(service, owner, caller);
    const albumOf = (id: string) => all.filter(({ collection }) => collection === id).map(photoOf);
    // The empty name is filtered out, since those photos go into photoInfo.
    const games = [...new Set(all.map(({ collection }) => collection))].filter(Boolean);
    return {
      photoInfo: albumOf(''),
      tagPhotos: Object.fromEntries(games.map((id) => [id, { photos: albumOf(id) }])),
      tagPhotoLimit: Object.fromEntries(games.map((id) => [id, { max: MOST_PHOTOS, current: albumOf(id).length }])),
    };
  });

  router.rpc(Profile.method.uploadAlbumPhoto, ({ photoNum }, context) => ({
    uploadUrl: Array.from({ length: Math.min(photoNum, MOST_PHOTOS) }, () => {
      const { uploadUrl, objectKey, expiresAt } = uploadPlace(service, callerOf(context), 'image', 'jpg');
      return { url: uploadUrl, objectKey, expireAt: BigInt(expiresAt) };
    }),
  }));

  router.rpc(Profile.method.saveAlbumPhotos, ({ objectKey: keys, tagCollectionId }, context) => {
    const uid = callerOf(context);
    // Refusals are thrown inside the transaction, so that rows added for earlier keys can be
    // undone with it.
    return database.transaction(() => {
      const photoIdResult: Record<string, bigint> = {};
      for (const key of keys.slice(0, MOST_PHOTOS)) {
        if (!isUploaded(service, 'image', key))
          throw refusal(Code.FailedPrecondition, 'FILE_MISSING', 'The picture didn’t arrive, please try again');
        reviewPicture(service, uid, key);
        // A key sent twice gets the same id and one entry in the result.
        photoIdResult[key] = addPhoto(service, uid, key, tagCollectionId);
      }
      // Counted after adding, so photos that were there already aren't counted twice: nine photos
      // plus one new and one known key make ten and pass, while two new ones make eleven and are
      // refused.
      const { count } = database.get<{ count: bigint }>('SELECT count(*) AS count FROM album_photo WHERE uid = ? AND collection = ?', [
        uid,
        tagCollectionId,
      ])!;
      if (count > MOST_PHOTOS) throw refusal(Code.FailedPrecondition, 'ALBUM_FULL', 'An album holds ten photos');
      return { photoIdResult, downloadUrl: Object.keys(photoIdResult).map((key) => ({ objectKey: key, url: downloadUrl(key) })) };
    });
  });

  router.rpc(Profile.method.deleteAlbumPhotos, ({ photoId }, context) => {
    const uid = callerOf(context);
    for (const id of photoId) {
      // The uid in the condition keeps people to their own photos; ids that don't match are passed
      // over without an error.
      const photo = database.get<Row>('DELETE FROM album_photo WHERE id = ? AND uid = ? RETURNING *', [id, uid]);
      if (photo) releaseUpload(service, uid, photo.picture);
    }
    return {};
  });
}
