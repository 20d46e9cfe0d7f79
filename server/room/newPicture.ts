import type { Service } from '#server/base/service';
import { isReviewed, REVIEW_MS, reviewPicture } from '#server/files/review';
import { releaseUpload } from '#server/files/uploads';
import { tellPresence } from './presence';
import type { Room } from './rooms';

/** What others get for the key of a picture that is still looked at. */
export const IN_REVIEW = 'audit/replace2.png';

/** Gives a room another picture. Those who look after it see it at once, everybody else when it has been looked at. */
export function proposePicture(
  service: Service,
  { id, avatar_key: before, next_avatar_key: other }: Room,
  opUid: bigint,
  key: string,
): void {
  for (const old of [before, other]) if (old !== key) releaseUpload(service, opUid, old);
  const isOwn = key.startsWith('image/');
  if (isOwn) reviewPicture(service, opUid, key);
  service.database.run('UPDATE room SET avatar_key = ?, next_avatar_key = ?, next_avatar_at = ? WHERE id = ?', [
    isOwn ? IN_REVIEW : key,
    isOwn ? key : '',
    isOwn ? service.now() + REVIEW_MS : null,
    id,
  ]);
  tellPresence(service, id, { case: 'updatePicture', value: { opUid, objectKey: isOwn ? IN_REVIEW : key } });
}

/** Shows new pictures to everybody, once they have been looked at. */
export function showPictures(service: Service): void {
  const due = service.database.all<{ id: bigint; avatar_key: string; owner_uid: bigint }>(
    `UPDATE room SET avatar_key = next_avatar_key, next_avatar_key = '', next_avatar_at = NULL
     WHERE next_avatar_at <= ? AND ${isReviewed('next_avatar_key')} RETURNING id, avatar_key, owner_uid`,
    [service.now()],
  );
  for (const { id, avatar_key: objectKey, owner_uid: opUid } of due)
    tellPresence(service, id, { case: 'updatePicture', value: { opUid, objectKey } });
}
