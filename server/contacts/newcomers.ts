import { CloseFriend } from '#proto/closefriend/closefriend_pb';
import { pictureUrl } from '#server/pictures';
import type { Router, Service } from '#server/service';

const NEW_FOR_MS = 7 * 86_400_000;
const MOST = 100;

/** Who has come to Vemo lately, and for how many more seconds they count as new. */
export function routes(router: Router, { database, now }: Service) {
  router.rpc(CloseFriend.method.checkNewUserExpireTime, ({ uidList }) => {
    const people = database.all<{ uid: bigint; created_at: bigint }>(
      'SELECT uid, created_at FROM account WHERE uid IN (SELECT value FROM json_each(?)) AND created_at > ?',
      [`[${uidList.slice(0, MOST).join()}]`, now() - NEW_FOR_MS],
    );
    const leftFor = (since: bigint) => BigInt(Math.ceil((Number(since) + NEW_FOR_MS - now()) / 1000));
    return {
      expiredAfter: Object.fromEntries(people.map(({ uid, created_at }) => [`${uid}`, leftFor(created_at)])),
      newUserDuration: BigInt(NEW_FOR_MS / 1000),
      newUserTags: [{ iconUrl: pictureUrl('seedling') }],
    };
  });
}
