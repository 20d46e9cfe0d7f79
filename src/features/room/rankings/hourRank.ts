import { signal } from '@preact/signals';
import { clockText, twoDigits } from '#core/clock';
import { unaryCall } from '#core/rpc';
import { setScopedInterval, setScopedTimeout } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import type { ChannelHourInfo } from '#proto/topic_channel/hour_rank_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import type { Ground } from '../ground/ground';

const HOUR = 3600;
const EVERY_MS = 60_000;
const LEADERS_MS = 20_000;
const RAIN_MS = 10_000;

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
export function createHourRank({ id: channelId, on, scope, whenHeard }: Pick<Ground, 'id' | 'on' | 'scope' | 'whenHeard'>) {
  const rank = signal(0);
  const ownPlace = (at: number) =>
    unaryCall(TopicChannel.method.getChannelHourRankInfo, { channelId, rankTime: BigInt(at) }, { silent: true, signal: scope.signal });
  const listAt = async (at: number) => {
    const request = { rankTime: BigInt(at) };
    return (await unaryCall(TopicChannel.method.getChannelHourRank, request, { silent: true, signal: scope.signal })).channelRank;
  };

  const leaders = signal<readonly ChannelHourInfo[]>([]);
  const isRaining = signal(false);
  let stopRain = () => {};
  function rain() {
    isRaining.value = true;
    stopRain();
    stopRain = setScopedTimeout(scope, () => (isRaining.value = false), RAIN_MS);
  }
  /** The last hour is told of once, to those who come in and when it has just ended. */
  let toldHour = 0;
  async function tellLastHour(at: number) {
    const hour = Math.floor(at / HOUR);
    if (hour === toldHour) return;
    leaders.value = (await listAt(at - HOUR)).slice(0, 3);
    toldHour = hour;
    setScopedTimeout(scope, () => (leaders.value = []), LEADERS_MS);
    if (leaders.peek()[0]?.channelId === channelId) rain();
  }

  async function refresh() {
    const at = nowInSeconds();
    try {
      const [{ rank: place }] = await Promise.all([ownPlace(at), tellLastHour(at)]);
      rank.value = Number(place);
    } catch {} // the next minute brings it
  }
  whenHeard(refresh);
  setScopedInterval(scope, refresh, EVERY_MS);
  on('hourRedPocket', () => {
    rain();
    void refresh();
  });

  return {
    /** 0 for none */
    rank,
    /** The first rooms of the last hour, shown for a while */
    leaders,
    /** This room was the first of all: coins fall for a moment. */
    isRaining,
    async fetchBoard(): Promise<HourBoard> {
      const at = nowInSeconds();
      const [now, before, own] = await Promise.all([listAt(at), listAt(at - HOUR), ownPlace(at)]);
      rank.value = Number(own.rank);
      return { own: own.info, ownRank: Number(own.rank), before, now };
    },
  };
}
