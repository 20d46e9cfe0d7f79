/*
 * Holds the state of a room's PK and the calls that go with it. Loaded room details and pushed PK
 * events both pass through one function, which keeps the PK only while it is running and replaces
 * the teams with it. Changes at the seats bring new teams alone. Every replacement of the teams
 * also works out which sides have new points, and the countdown follows the end time of the
 * running PK. A finished PK is cleared first and then leaves a result line in the chat.
 */
import { computed, signal } from '@preact/signals';
import { secondsUntil } from '#core/countdown';
import { type PkSide, pkSideOf } from '#core/pkSides';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { Channel } from '#proto/channel/channel_pb';
import { type ChannelPkInfo, ChannelPkStatus, TeamIndex, type TeamPkInfo } from '#proto/channel/pk_pb';
import type { Ground } from '../ground/ground';

const indexes: Record<PkSide, TeamIndex> = { left: TeamIndex.TeamIndex_LEFT, right: TeamIndex.TeamIndex_RIGHT };

/**
 * Goes by the team's own index, so the order of the list doesn't matter. A missing team is
 * undefined, which scoreOf counts as 0; an empty list is therefore a draw.
 */
export const teamOf = (teams: readonly TeamPkInfo[], side: PkSide) => teams.find(({ teamIndex }) => teamIndex === indexes[side]);
export const scoreOf = (teams: readonly TeamPkInfo[], side: PkSide): number => teamOf(teams, side)?.pkNum ?? 0;

/** Who has more points; nobody in a draw. */
export function winnerOf(teams: readonly TeamPkInfo[]): PkSide | undefined {
  const [left, right] = [scoreOf(teams, 'left'), scoreOf(teams, 'right')];
  return left === right ? undefined : left > right ? 'left' : 'right';
}

/** The PK of a room: two teams of seats, and which gets more gifts until the time is up. */
export function createPk({ id: channelId, chat, info, on, scope, seats }: Pick<Ground, 'id' | 'chat' | 'info' | 'on' | 'scope' | 'seats'>) {
  const running = signal<ChannelPkInfo | undefined>();
  // Kept apart from running, since events from the seats renew the teams without a new
  // ChannelPkInfo. The teams inside running can be older than these.
  const teams = signal<readonly TeamPkInfo[]>([]);
  /** Whose points changed last. */
  const changed = signal<readonly PkSide[]>([]);

  function setTeams(next: readonly TeamPkInfo[]) {
    // Must be read before the write below, and with peek: this also runs inside the watch on the
    // room details. Subscribing there would run it again after each new score and put the older
    // teams of those details back.
    const before = teams.peek();
    teams.value = next;
    // From 5 and 0 to 5 and 12 this gives only 'right'; the same points again give an empty list.
    changed.value = (['left', 'right'] as const).filter((side) => scoreOf(before, side) !== scoreOf(next, side));
  }
  // Any status but START, or no PK at all, empties both running and the teams.
  function take(pk: ChannelPkInfo | undefined) {
    running.value = pk?.status === ChannelPkStatus.START ? pk : undefined;
    setTeams(running.peek()?.teamPkInfo ?? []);
  }

  on('channelPk', (pk) => {
    if (pk.channelId !== channelId) return;
    take(pk);
    if (pk.status !== ChannelPkStatus.FINISH) return;
    // The winner comes from the event itself, because take has just emptied the teams.
    chat.add({ content: { case: 'pkResult', value: { id: pk.pkId, winner: winnerOf(pk.teamPkInfo) } } });
  });
  on('channelOpMic', ({ channelId: where, operation }) => {
    if (where === channelId && operation.case === 'pkMicCounterChange') setTeams(operation.value.teamPkInfo);
  });
  // Picks up a PK that was already going on when the details of the room arrived.
  watch(scope, () => {
    if (info.more.value) take(info.more.value.channelPkInfo);
  });

  const secondsLeft = secondsUntil(() => running.value && onThisClock(Number(running.value.pkEndTime)), scope);

  return {
    /** Absent while there is none. */
    running,
    secondsLeft,
    /** The last seconds, longer in a long PK. */
    isClosing: computed(() => {
      // The zeros keep the subtraction valid without a PK. The comparison is strict: a span of
      // exactly 300,000 still has the 30 second ending, a longer one has 60.
      const { pkStartTime = 0n, pkEndTime = 0n } = running.value ?? {};
      return secondsLeft.value > 0 && secondsLeft.value < (pkEndTime - pkStartTime > 300_000n ? 60 : 30);
    }),
    changed,
    scoreOf: (side: PkSide) => scoreOf(teams.value, side),
    /** The most generous first. */
    giversOf: (side: PkSide) => teamOf(teams.value, side)?.guardList ?? [],
    /** The team of the seat at this place. */
    sideAt: (place: number) => pkSideOf(place, seats.all.value.length),

    fetchConfig: () => unaryCall(Channel.method.getChannelPkConfig, { channelId }, { silent: true, signal: scope.signal }),
    // Only sends the request; running changes when the event about the new PK comes in.
    begin: (duration: bigint) => unaryCall(Channel.method.startChannelPk, { channelId, duration }, { signal: scope.signal }),
    async fetchResult(pkId: bigint): Promise<readonly TeamPkInfo[]> {
      const request = { channelId, pkId };
      const { channelPkInfo } = await unaryCall(Channel.method.getChannelPkResult, request, { silent: true, signal: scope.signal });
      return channelPkInfo?.teamPkInfo ?? [];
    },
    /** Of the PK that goes on, or of the battle with that number. */
    async fetchGivers(side: PkSide, pkId = running.peek()?.pkId) {
      // Without a number the PK running at the time of the call is meant.
      const request = { channelId, pkId, teamIndex: indexes[side] };
      return (await unaryCall(Channel.method.getChannelPkSenderList, request, { silent: true, signal: scope.signal })).list;
    },
  };
}
