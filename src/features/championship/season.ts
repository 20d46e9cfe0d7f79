import { timestampDate, timestampMs } from '@bufbuild/protobuf/wkt';
import { computed, signal } from '@preact/signals';
import { DAY_MS } from '#core/clock';
import { logWarn } from '#core/log';
import { subscribePush, whenHeardAgain } from '#core/push';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout, watch } from '#core/scope';
import { correctedNow } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { ChampionService } from '#proto/champion/champion_pb';
import { ChampionPushMessageSchema } from '#proto/champion/pushes_pb';
import type { GetScheduleV3Resp } from '#proto/champion/seasons_pb';
import { type GameInfo, TeamStatus } from '#proto/champion/team_pb';
import { type Invitation, noteForming } from './joining/invitation';
import { describeOwnGame } from './ownGame';

/** The games of the season, and the team with which the person has signed up for one. */
export function createSeason(scope: Scope) {
  const schedule = signal<GetScheduleV3Resp | undefined>(undefined);
  const failure = signal<unknown>(undefined);
  const modes = computed(() => schedule.value?.season?.mode ?? []);
  /** The person's team and how its game stands */
  const own = computed(() => schedule.value?.team);
  const team = computed(() => own.value?.team);
  const games = computed(() => modes.value.flatMap(({ game }) => game));
  const hasNoTeam = computed(() => !team.value || team.value.status === TeamStatus.TEAM_STATUS_DISBAND);
  /** For whom still has to find a team: the game for which they have signed up */
  const registration = computed(() => schedule.value?.registerInfo);
  const ownGame = computed(() => registration.value?.info ?? own.value?.lastGameRecord?.info);
  const isLeader = computed(() => team.value !== undefined && team.value.leaderId === currentUserId.value);
  /** Who sat in the team's room when its game began, and the others didn't */
  const onMicUids = signal<readonly bigint[]>([]);

  async function load(): Promise<boolean> {
    failure.value = undefined;
    try {
      schedule.value = await unaryCall(ChampionService.method.getScheduleV3, {}, { silent: true });
    } catch (error) {
      logWarn('championship', 'the schedule is not known', error);
      failure.value = error;
    }
    return !failure.value;
  }

  watch(scope, () => {
    const isFree =
      isLeader.value && team.value!.status === TeamStatus.TEAM_STATUS_PREPARE && team.value!.member.length < team.value!.capacity;
    if (schedule.value) noteForming(isFree ? timestampMs(ownGame.value!.forbidSignUp!) : 0);
  });

  // Others come into the team and leave it, and it is called into its room.
  subscribePush(
    ChampionPushMessageSchema,
    ({ event }) => {
      if (event.case === 'userTeamDismiss') onMicUids.value = event.value.onMicUids;
      void load();
    },
    scope,
  );
  whenHeardAgain(load, scope);

  /** The list changes when it is too late for one of its games. */
  watch(scope, () => {
    const ends = games.value.flatMap(({ forbidSignUp }) => (forbidSignUp ? timestampMs(forbidSignUp) - correctedNow() : []));
    const next = Math.min(...ends.filter((time) => time > 0), DAY_MS);
    return ends.length ? setScopedTimeout(scope, () => void load(), next) : undefined;
  });

  const describe = (game: GameInfo): Omit<Invitation, 'teamId'> => ({
    gameId: game.id,
    gameTime: timestampDate(game.beginTime!),
    gameMode: game.mode?.value ?? '',
    teamSize: game.teamSize?.value ?? '',
    fee: game.roundIndex > 1 ? 0 : (modes.value.find(({ id }) => id === game.gameModeId)?.fee?.fee ?? 0),
  });

  /** How the game of the person's team stands at this moment */
  function standing() {
    if (!own.value) return undefined;
    const { lastGameRecord } = own.value;
    const reader = {
      isLeader: isLeader.value,
      hasCome: onMicUids.value.includes(currentUserId.value),
      fee: lastGameRecord?.info ? describe(lastGameRecord.info).fee : 0,
      maxRound: modes.value.find(({ id }) => id === team.value?.gameModeId)?.maxRound ?? 1,
    };
    return describeOwnGame(own.value, reader, correctedNow());
  }

  const modeOf = (gameId: string) => modes.peek().find(({ game }) => game.some(({ id }) => id === gameId));

  return { schedule, failure, modes, games, own, team, hasNoTeam, ownGame, registration, isLeader, load, describe, standing, modeOf };
}

export type Season = ReturnType<typeof createSeason>;
