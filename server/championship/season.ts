/*
 * Answers the one call that fills the tournament page: the current season, its modes with their
 * next games, and how the caller stands in them. The handler first finds the caller's team and the
 * game they are booked for, then passes both down through modeInfo to gameWithPlayers, which marks
 * that game. Modes, fees and prizes come from the fixed list in schedule.ts, while players and
 * teams are read from the database on each request. Nothing here writes. A team that has a next
 * round in a mode sees the games of that round there, and everybody else sees those of round 1.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { DAY_MS } from '#core/clock';
import { ChampionService } from '#proto/champion/champion_pb';
import { FeeType, GameModeTaskType, GameModeType } from '#proto/champion/game_mode_pb';
import { GameBookStatus } from '#proto/champion/team_pb';
import { callerOf, languageOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { pictureUrl } from '#server/pictures/pictures';
import { describeRegistration } from './alone';
import { gamesPlayed, isPreparing, nextRoundOf } from './membership';
import { highestPrize, pointsOf } from './ranking';
import { crystals, gameInfo, modeOf, type Team, teamOf, userTeamInfo } from './records';
import { registrationOf } from './registrations';
import { type Game, gamesAhead, type Mode, modes, NEWCOMER_POINTS } from './schedule';

/**
 * A season is 30 days counted from 1970, not a calendar month, so its beginning moves through the
 * calendar.
 */
const MONTH_MS = 30 * DAY_MS;

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  function gameWithPlayers(game: Game, ownGame: string | undefined, language: string) {
    // Members of teams and people who signed up alone are counted together. ORDER BY 2 sorts both
    // halves by their second column, the time of joining or registering, so displayUsers shows the
    // five who came first. With 12 players, gamerCount is 12 and displayUsers holds 5.
    const players = database.all<{ uid: bigint }>(
      `SELECT uid, joined_at FROM champion_member JOIN champion_team ON team_id = champion_team.id WHERE game_id = ?1
       UNION ALL SELECT uid, registered_at FROM champion_alone WHERE game_id = ?1 ORDER BY 2`,
      [game.id],
    );
    return {
      ...gameInfo(game, now(), language),
      bookStatus: game.id === ownGame ? GameBookStatus.GAME_BOOK_STATUS_BOOKED : GameBookStatus.GAME_BOOK_STATUS_AVAILABLE,
      gamerCount: BigInt(players.length),
      displayUsers: players.slice(0, 5).map(({ uid }) => uid),
    };
  }

  // For Champions, gamesBefore is 2: one game played gives a progress of 1 of 2 and the mode stays
  // locked, two give 2 of 2 and open it.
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
    // Without gamesBefore the total is 0, and the list of tasks stays empty instead of showing a
    // task with nothing to do.
    return { isUnlock: current === total, task: total ? [{ ...task, jumpLink: 'ombrel://championship' }] : [] };
  }

  // Prizes in schedule.ts are for the whole team, this is the share of one member, rounded down to
  // whole crystals. Classic pays 50, 150 and 300 to five people, so it shows 10, 30 and 60. The
  // rewardDesc of a mode is not divided: for Classic it says 500.
  const prizeFor = (mode: Mode, prize: number, language: string) => crystals(Math.floor(prize / mode.capacity), language);

  /** A mode with its next games: those of the first round, or of the one for which the team can sign up. */
  const modeInfo = (mode: Mode, team: Team | undefined, ownGame: string | undefined, uid: bigint, language: string) => ({
    id: BigInt(mode.id),
    maxRound: mode.prizes.length,
    round: mode.prizes.map((prize, index) => ({ index: index + 1, reward: prizeFor(mode, prize, language) })),
    modeType: mode.gamesBefore ? GameModeType.GAME_MODE_TYPE_TASK_LOCK : GameModeType.GAME_MODE_TYPE_UNLIMITED,
    loserEncourageRankPoint: mode.points,
    fee: { fee: mode.fee, feeType: FeeType.FEE_TYPE_DEBRIS },
    desc: {
      modeName: { value: named(mode.name, language) },
      modeLabel: { value: mode.size },
      rewardDesc: { value: String(mode.prizes.reduce((sum, prize) => sum + prize)) },
    },
    unlockStatus: unlockStatus(mode, uid, language),
    unlockAnimationId: mode.gamesBefore ? BigInt(mode.id) : 0n,
    game: gamesAhead(mode, now(), (team && modeOf(team) === mode && nextRoundOf(team)) || 1).map((game) =>
      gameWithPlayers(game, ownGame, language),
    ),
  });

  router.rpc(ChampionService.method.getScheduleV3, (_request, context) => {
    const uid = callerOf(context);
    const team = teamOf(service, uid);
    // Rounds down to a multiple of 30 days. On day 20000 since 1970 the season is number 666,
    // which runs from day 19980 up to day 20010. As start is an exact multiple, the division for
    // the id below gives a whole number, without which BigInt would throw.
    const start = Math.floor(now() / MONTH_MS) * MONTH_MS;
    // A team counts as booked only while it prepares for a game. In any other state its game_id is
    // passed over, and a registration without a team is looked up instead. With neither, ownGame
    // is undefined and each game shows as available.
    const ownGame = team && isPreparing(team) ? team.game_id : registrationOf(service, uid)?.game_id;
    return {
      serverTime: timestampFromMs(now()),
      season: {
        id: BigInt(start / MONTH_MS),
        desc: {
          name: { value: named('Vemo Cup', languageOf(context)) },
          weeklyRankTitle: { value: named('For the best player of the week', languageOf(context)) },
          weeklyRankDesc: { value: String(highestPrize) },
          weeklyRankDescImg: pictureUrl('trophy'),
        },
        startTime: timestampFromMs(start),
        endTime: timestampFromMs(start + MONTH_MS),
        mode: modes.map((mode) => modeInfo(mode, team, ownGame, uid, languageOf(context))),
        freshmanExtraRp: NEWCOMER_POINTS,
      },
      team: team && userTeamInfo(service, team, uid, languageOf(context)),
      bbPointEntrance: { currentRankPoint: pointsOf(service, uid), jumpLink: 'ombrel://championship?championship_tab=rank' },
      registerInfo: describeRegistration(service, uid, languageOf(context)),
    };
  });
}
