import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { ContributionPeriod } from '#proto/gift/rankings_pb';
import { callerOf } from '#server/caller';
import { needPresence } from '#server/room/rooms';
import type { Router, Service } from '#server/service';

const SHOWN = 100;
const DAY_MS = 86_400_000;
/** The first day of all was a Thursday. */
const FIRST_MONDAY_MS = 4 * DAY_MS;

const dayStart = (now: number): number => now - (now % DAY_MS);
const weekStart = (now: number): number => now - ((now - FIRST_MONDAY_MS) % (7 * DAY_MS));

const totalSince = ({ database }: Service, roomId: bigint, since: number): bigint =>
  database.get<{ total: bigint }>('SELECT coalesce(sum(price), 0) AS total FROM gift_record WHERE room_id = ? AND at >= ?', [
    roomId,
    since,
  ])!.total;

/** What was given in a room since Monday, in coins. */
export const weeklyContribution = (service: Service, roomId: bigint): bigint => totalSince(service, roomId, weekStart(service.now()));

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.getContributionList, ({ channelId, contributionType }, context) => {
    const me = callerOf(context);
    needPresence(service, channelId, me);
    const since = (contributionType === ContributionPeriod.DAY ? dayStart : weekStart)(service.now());
    const contributors = service.database.all<{ uid: bigint; nickname: string; gender: bigint; contribution: bigint }>(
      `SELECT uid, nickname, gender, sum(price) AS contribution FROM gift_record JOIN profile ON uid = sender
       WHERE room_id = ? AND at >= ? GROUP BY sender ORDER BY contribution DESC`,
      [channelId, since],
    );
    return {
      total: totalSince(service, channelId, since),
      contributorList: contributors.slice(0, SHOWN).map((person) => ({ ...person, gender: Number(person.gender) })),
      ownContribution: contributors.find(({ uid }) => uid === me)?.contribution,
    };
  });
}
