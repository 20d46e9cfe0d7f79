import { ContributionType } from '#proto/channel/enums_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { CharmRankPeriod, ContributionPeriod } from '#proto/gift/rankings_pb';
import { callerOf } from '#server/caller';
import { needPresence } from '#server/room/rooms';
import type { Router, Service } from '#server/service';

const SHOWN = 100;
/** So many of those who gave most this week are marked among the listeners. */
const MARKED = 4;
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

/** What was given in a room since Monday, in coins, and who gave most of it. */
export function weeklyContribution({ database, now }: Service, roomId: bigint) {
  const givers = database.all<{ uid: bigint; contribution: bigint }>(
    'SELECT sender AS uid, sum(price) AS contribution FROM gift_record WHERE room_id = ? AND at >= ? GROUP BY sender ORDER BY contribution DESC',
    [roomId, weekStart(now())],
  );
  return {
    totalContribution: givers.reduce((sum, { contribution }) => sum + contribution, 0n),
    memberList: givers
      .slice(0, MARKED)
      .map((giver, index) => ({ ...giver, contributionType: ContributionType.WEEK, contributionRank: index + 1 })),
  };
}

const HONOURED = 3;
/** The place of somebody among the three who have given most in a room since Monday; 0 for everybody else. */
export const weeklyPlaceOf = (service: Service, roomId: bigint, uid: bigint): number =>
  rankingOf(service, roomId, weekStart(service.now()), 'sender', HONOURED).findIndex((giver) => giver.uid === uid) + 1;

/** Those who gave in a room, or who were given something there: the most first. */
function rankingOf({ database }: Service, roomId: bigint, since: number, by: 'sender' | 'receiver', most = -1) {
  const people = database.all<{ uid: bigint; nickname: string; gender: bigint; coins: bigint }>(
    `SELECT uid, nickname, gender, sum(price) AS coins FROM gift_record JOIN profile ON uid = ${by}
     WHERE room_id = ? AND at >= ? AND nickname <> '' GROUP BY ${by} ORDER BY coins DESC LIMIT ?`,
    [roomId, since, most],
  );
  return people.map((person) => ({ ...person, gender: Number(person.gender) }));
}

export function routes(router: Router, service: Service) {
  router.rpc(GiftSrv.method.getContributionList, ({ channelId, contributionType }, context) => {
    const me = callerOf(context);
    needPresence(service, channelId, me);
    const since = (contributionType === ContributionPeriod.DAY ? dayStart : weekStart)(service.now());
    const givers = rankingOf(service, channelId, since, 'sender');
    return {
      total: totalSince(service, channelId, since),
      contributorList: givers.slice(0, SHOWN).map(({ coins, ...person }) => ({ ...person, contribution: coins })),
      ownContribution: givers.find(({ uid }) => uid === me)?.coins,
    };
  });

  router.rpc(GiftSrv.method.getCharmList, ({ channelId, rankType }, context) => {
    const me = callerOf(context);
    needPresence(service, channelId, me);
    const since = (rankType === CharmRankPeriod.RT_DAY ? dayStart : weekStart)(service.now());
    const receivers = rankingOf(service, channelId, since, 'receiver');
    return {
      total: totalSince(service, channelId, since),
      charmList: receivers.slice(0, SHOWN).map(({ coins, ...person }) => ({ ...person, charm: coins })),
      ownCharm: receivers.find(({ uid }) => uid === me)?.coins,
    };
  });
}
