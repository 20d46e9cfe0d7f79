import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { ChampionService } from '#proto/champion/champion_pb';
import { FeeType, GameModeTaskType, GameModeType } from '#proto/champion/game_mode_pb';
import { GameBookStatus, GameStatus } from '#proto/champion/team_pb';
import { callerOf, languageOf } from '#server/caller';
import { named } from '#server/configuration/names';
import type { Router, Service } from '#server/service';
import { type Game, gamesAhead, type Mode, modes, signUpEndsAt } from './schedule';
import { endPastTeams, gamesPlayed, teamInfosOf, teamOf } from './teams';

const MONTH_MS = 30 * 86_400_000;

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  function gameInfo({ id, mode, beginsAt }: Game, ownGame: string | undefined, language: string) {
    const players = database.all<{ uid: bigint }>(
      'SELECT uid FROM champion_member JOIN champion_team ON team_id = champion_team.id WHERE game_id = ? ORDER BY joined_at',
      [id],
    );
    return {
      id,
      teamCapacity: mode.capacity,
      beginTime: timestampFromMs(beginsAt),
      forbidSignUp: timestampFromMs(signUpEndsAt({ beginsAt })),
      status: GameStatus.GAME_STATUS_BOOKING,
      bookStatus: id === ownGame ? GameBookStatus.GAME_BOOK_STATUS_BOOKED : GameBookStatus.GAME_BOOK_STATUS_AVAILABLE,
      gamerCount: BigInt(players.length),
      displayUsers: players.slice(0, 5).map(({ uid }) => uid),
      mode: { value: named(mode.name, language) },
      teamSize: { value: mode.size },
      gameModeId: BigInt(mode.id),
    };
  }

  function unlockStatus(mode: Mode, uid: bigint, language: string) {
    const total = mode.gamesBefore ?? 0;
    const current = gamesPlayed(service, uid, mode);
    const taskDesc = { value: named('Play tournament games', language) };
    const task = {
      taskType: GameModeTaskType.GAME_MODE_TASK_TYPE_COMPLETE_GAME,
      taskDesc,
      isDone: current === total,
      isShowProgress: true,
      progress: { current, total },
    };
    return { isUnlock: current === total, task: total ? [{ ...task, jumpLink: 'ombrel://championship' }] : [] };
  }

  const modeInfo = (mode: Mode, ownGame: string | undefined, uid: bigint, language: string) => ({
    id: BigInt(mode.id),
    modeType: mode.gamesBefore ? GameModeType.GAME_MODE_TYPE_TASK_LOCK : GameModeType.GAME_MODE_TYPE_UNLIMITED,
    loserEncourageRankPoint: mode.points,
    fee: { fee: mode.fee, feeType: FeeType.FEE_TYPE_DEBRIS },
    desc: { modeName: { value: named(mode.name, language) }, modeLabel: { value: mode.size }, rewardDesc: { value: mode.reward } },
    unlockStatus: unlockStatus(mode, uid, language),
    game: gamesAhead(mode, now()).map((game) => gameInfo(game, ownGame, language)),
  });

  router.rpc(ChampionService.method.getScheduleV3, (_request, context) => {
    const uid = callerOf(context);
    endPastTeams(service);
    const team = teamOf(service, uid);
    const start = Math.floor(now() / MONTH_MS) * MONTH_MS;
    return {
      serverTime: timestampFromMs(now()),
      season: {
        id: BigInt(start / MONTH_MS),
        desc: { name: { value: named('Vemo Cup', languageOf(context)) } },
        startTime: timestampFromMs(start),
        endTime: timestampFromMs(start + MONTH_MS),
        mode: modes.map((mode) => modeInfo(mode, team?.game_id, uid, languageOf(context))),
      },
      team: team && { team: teamInfosOf(service, [team])[0] },
    };
  });
}
