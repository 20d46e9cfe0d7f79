import { signal } from '@preact/signals';
import { clockText, twoDigits } from '#core/clock';
import { unaryCall } from '#core/rpc';
import { setScopedInterval } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import type { ChannelHourInfo } from '#proto/topic_channel/hour_rank_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Ground } from '../ground';

const HOUR = 3600;
const EVERY_MS = 60_000;

/** Seconds since 1970, as the rankings count */
const nowInSeconds = () => Math.floor(correctedNow() / 1000);

/** Until the next hour begins. */
export const secondsOfHourLeft = (now = nowInSeconds()): number => HOUR - (now % HOUR);

/** "00:59:59" */
export const hourClock = (seconds: number): string => `${twoDigits(seconds / HOUR)}:${clockText(seconds % HOUR)}`;

export interface HourBoard {
  own?: ChannelHourInfo;
  /** Of the own room; 0 for none */
  ownRank: number;
  before: readonly ChannelHourInfo[];
  now: readonly ChannelHourInfo[];
}

/** Where the room stands among all rooms, by what is given there within the hour. */
export function createHourRank({ id: channelId, scope, whenHeard }: Pick<Ground, 'id' | 'scope' | 'whenHeard'>) {
  const rank = signal(0);
  const ownPlace = (at: number) =>
    unaryCall(TopicChannel.method.getChannelHourRankInfo, { channelId, rankTime: BigInt(at) }, { silent: true, signal: scope.signal });
  const refresh = () =>
    ownPlace(nowInSeconds()).then(
      (answer) => {
        rank.value = Number(answer.rank);
      },
      () => {}, // the next minute brings it
    );
  whenHeard(refresh);
  setScopedInterval(scope, refresh, EVERY_MS);

  return {
    /** 0 for none */
    rank,
    async fetchBoard(): Promise<HourBoard> {
      const at = nowInSeconds();
      const listAt = (rankTime: number) =>
        unaryCall(TopicChannel.method.getChannelHourRank, { rankTime: BigInt(rankTime) }, { silent: true });
      const [now, before, own] = await Promise.all([listAt(at), listAt(at - HOUR), ownPlace(at)]);
      rank.value = Number(own.rank);
      return { own: own.info, ownRank: Number(own.rank), before: before.channelRank, now: now.channelRank };
    },
  };
}
