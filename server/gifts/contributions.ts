import { ContributionType } from '#proto/channel/enums_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { CharmRankPeriod, ContributionPeriod } from '#proto/gift/rankings_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { dayOf } from '#server/base/weeks';
import { needPresence } from '#server/room/rights';
import { mondayOf, personTotal, roomRanking, roomTotal } from './totals';

const SHOWN = 100;
/** So many of those who gave most this week are marked among the listeners. */
const MARKED = 4;
const HONOURED = 3;

/** What was given in a room since Monday, in coins, and who gave most of it. */
export const weeklyContribution = (service: Service, roomId: bigint) => ({
  totalContribution: roomTotal(service, roomId, mondayOf(service.now())),
  memberList: roomRanking(service, roomId, mondayOf(service.now()), 'given', MARKED).map(({ uid, coins }, index) => ({
    uid,
    contribution: coins,
    contributionType: ContributionType.WEEK,
    contributionRank: index + 1,
  })),
});

/** The place of somebody among the three who have given most in a room since Monday; 0 for everybody else. */
export const weeklyPlaceOf = (service: Service, roomId: bigint, uid: bigint): number =>
  roomRanking(service, roomId, mondayOf(service.now()), 'given', HONOURED).findIndex((giver) => giver.uid === uid) + 1;

export function routes(router: Router, service: Service) {
  /** A ranking as the caller sees it: the first of all, and what the caller has. */
  function ranked(channelId: bigint, me: bigint, isDay: boolean, by: 'given' | 'received') {
    needPresence(service, channelId, me);
    const since = (isDay ? dayOf : mondayOf)(service.now());
    return {
      total: roomTotal(service, channelId, since),
      people: roomRanking(service, channelId, since, by, SHOWN).map((person) => ({ ...person, gender: Number(person.gender) })),
      own: personTotal(service, channelId, since, by, me),
    };
  }

  router.rpc(GiftSrv.method.getContributionList, ({ channelId, contributionType }, context) => {
    const { total, people, own } = ranked(channelId, callerOf(context), contributionType === ContributionPeriod.DAY, 'given');
    return { total, contributorList: people.map(({ coins, ...person }) => ({ ...person, contribution: coins })), ownContribution: own };
  });

  router.rpc(GiftSrv.method.getCharmList, ({ channelId, rankType }, context) => {
    const { total, people, own } = ranked(channelId, callerOf(context), rankType === CharmRankPeriod.RT_DAY, 'received');
    return { total, charmList: people.map(({ coins, ...person }) => ({ ...person, charm: coins })), ownCharm: own };
  });
}
