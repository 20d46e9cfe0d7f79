/*
 * Ranks the people who gave a companion coins, adding up gifts and served orders in one query.
 * Names are looked up afterwards for those who made the list.
 */
import { PlatformContribution, PlatformContributionType as Type } from '#proto/activity/platformcontribution/platformcontribution_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { peopleByUid } from '#server/profile/people';
import { isServed } from './orders';

const MOST = 10;

/** Who has given somebody the most coins, by gifts and by orders. */
export function routes(router: Router, service: Service) {
  router.rpc(PlatformContribution.method.getPlatformContributionsRank, ({ targetUid, topN, type }, context) => {
    // Each type switches off the other source; any other value leaves both on.
    const [gifts, orders] = [type !== Type.PLATFORM_CONTRIBUTION_TYPE_ACCOMPANY_ORDER, type !== Type.PLATFORM_CONTRIBUTION_TYPE_GIFT];
    // Equal sums are ordered by uid, so the ranking is stable. A topN of 0 gives 10 places, and 50
    // is cut to 10.
    const givers = service.database.all<{ uid: bigint; coins: bigint }>(
      `SELECT uid, sum(coins) AS coins FROM (
         SELECT sender AS uid, price AS coins FROM gift_record WHERE ?1 AND receiver = ?3
         UNION ALL SELECT uid, total AS coins FROM companion_order WHERE ?2 AND companion_uid = ?3 AND ${isServed})
       WHERE uid <> ?3 AND uid NOT IN (SELECT other FROM apart WHERE uid = ?4)
       GROUP BY uid HAVING sum(coins) > 0 ORDER BY coins DESC, uid LIMIT ?5`,
      [gifts, orders, targetUid, callerOf(context), Math.min(topN || MOST, MOST)],
    );
    const people = peopleByUid(service, givers, ({ uid }) => uid);
    const items = givers.map(({ uid, coins }) => ({ uid, goldCoinCount: Number(coins), nickname: people.get(uid)?.nickname ?? '' }));
    // The sum covers the listed people only, not everybody who gave something.
    return { rankList: [{ type, items, goldCoinSum: items.reduce((sum, { goldCoinCount }) => sum + goldCoinCount, 0) }] };
  });
}
