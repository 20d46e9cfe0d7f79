import { signal } from '@preact/signals';
import { unaryCall } from '#core/rpc';
import type { ChannelContribution } from '#proto/channel/room_events_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { ContributionPeriod } from '#proto/gift/rankings_pb';
import type { Ground } from './ground';

/** So many of those who gave most are marked among the listeners. */
const MARKED = 4;

export interface TopGiver {
  uid: bigint;
  coins: bigint;
}
const topGiver = ({ uid, contribution }: { uid: bigint; contribution: bigint }): TopGiver => ({ uid, coins: contribution });

/** How many are in the room, and what is given there. */
export function createContributions({
  id: channelId,
  beat,
  on,
  whenHeard,
  scope,
}: Pick<Ground, 'id' | 'beat' | 'on' | 'whenHeard' | 'scope'>) {
  const onlineCount = signal(0);
  /** What was given here since Monday, in coins */
  const contribution = signal(0n);
  /** Who gave most of it, the most generous first */
  const topGivers = signal<readonly TopGiver[]>([]);

  whenHeard(async () => {
    const thisWeek = { channelId, contributionType: ContributionPeriod.WEEK };
    const week = await unaryCall(GiftSrv.method.getContributionList, thisWeek, { silent: true, signal: scope.signal });
    contribution.value = week.total;
    topGivers.value = week.contributorList.slice(0, MARKED).map(topGiver);
  });
  let given: ChannelContribution | undefined;
  const showGiven = () => {
    if (!given) return;
    contribution.value = given.totalContribution;
    topGivers.value = given.memberList.map(topGiver);
  };
  on('channelContribution', (now) => {
    onlineCount.value = now.onlineCount;
    if (!now.totalContribution) return; // somebody has come or gone
    given = now;
    beat(showGiven);
  });

  return { onlineCount, contribution, topGivers };
}
