/*
 * Keeps photos by which a host shows that a real person holds the account. The route turns
 * addresses into upload keys, reads the photos and counts how many differ; only then does it
 * replace the earlier proof. `forgetProof` serves both this replacement and removal on its own.
 */
import { createHash } from 'node:crypto';
import { Code } from '@connectrpc/connect';
import { Anchor } from '#proto/misc_v2/misc_v2_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { downloadUrl, isUploaded, readUpload, releaseUpload } from '#server/files/uploads';

/** Of five photos some may get lost. A camera never sees the same twice, a picture sent again does. */
const LEAST_PHOTOS = 3;
const MOST_PHOTOS = 5;

export const hasProof = ({ database }: Service, uid: bigint): boolean =>
  database.get('SELECT 1 FROM host_proof WHERE uid = ?', [uid]) !== undefined;

export function forgetProof(service: Service, uid: bigint): void {
  // Deletes and learns the keys in one statement; afterwards nothing would tell which uploads to
  // release.
  const keys = service.database.all<{ object_key: string }>('DELETE FROM host_proof WHERE uid = ? RETURNING object_key', [uid]);
  for (const { object_key } of keys) releaseUpload(service, uid, object_key);
}

export function routes(router: Router, service: Service) {
  router.rpc(Anchor.method.uploadAgentOwnerRealInfoApi, async ({ realInfo }, context) => {
    const uid = callerOf(context);
    // Cuts off all up to the end of the download prefix, which leaves the key. Addresses after the
    // fifth are ignored.
    const keys = realInfo.slice(0, MOST_PHOTOS).map((address) => address.slice(address.indexOf(downloadUrl('')) + downloadUrl('').length));
    const photos = await Promise.all(keys.map((key) => readUpload(service, uid, key)));
    const own = keys.filter((key, index) => photos[index] && isUploaded(service, 'image', key));
    // Compares contents, not keys: five uploads of one picture count as 1, and photos that could
    // not be read do not count.
    const different = new Set(photos.map((photo) => photo && createHash('sha256').update(photo).digest('hex')).filter(Boolean));
    if (different.size < LEAST_PHOTOS)
      throw refusal(Code.InvalidArgument, 'NO_REAL_PERSON', 'Please face the camera until all photos are taken');
    // Changes wait until all checks have passed, so a refusal leaves the earlier proof as it was.
    return () => {
      forgetProof(service, uid);
      for (const key of own) {
        isUploaded(service, 'image', key); // keeps it again: `forgetProof` has let go of photos that were sent before
        service.database.run('INSERT OR IGNORE INTO host_proof VALUES (?, ?)', [uid, key]);
      }
      return {};
    };
  });
}
