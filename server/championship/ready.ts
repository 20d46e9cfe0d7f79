/*
 * Handles the last minutes before a championship game. Two sweeps remind teams with free places
 * and people without a team, and mark each row in the database so that it isn't reminded twice.
 * The calls let a member read how the game stands, let a leader set a full team ready, and have
 * missing players found. Both of these changes are held back until the clock is close enough to
 * begins_at.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { fillUp, findTeammates, tellOfTeammates } from './alone';
import { takeInApplicants } from './applications';
import { isPreparing, isTogether, realMembers, setReady, tell } from './membership';
import { gameOfTeam, gameStateOf, membersOf, modeOf, State, type Team } from './records';
import { type Registration, registrationOf } from './registrations';
import { AUTOMATCH_BEFORE_MS, READY_BEFORE_MS } from './schedule';
import { ledTeam, ownTeam } from './teams';

/** A few minutes before its game, a team that isn't full hears of it, and can still have players found. */
export function remindTeams(service: Service): void {
  const { database, now } = service;
  // The window is open at its start: a game that begins right now is left out, one that begins
  // exactly AUTOMATCH_BEFORE_MS from now is in. A team whose game has begun unnoticed is never
  // reminded afterwards.
  const near = database.all<Team>(
    'SELECT * FROM champion_team WHERE NOT is_reminded AND ended_at = 0 AND state = ?1 AND begins_at <= ?2 + ?3 AND begins_at > ?2',
    [State.TEAM_GAME_STATUS_PREPARE, now(), AUTOMATCH_BEFORE_MS],
  );
  each(service, near, function remindTeam(team) {
    // The mark comes before the look at the size, so a full team is marked too and hears nothing
    // if somebody leaves it later.
    database.run('UPDATE champion_team SET is_reminded = 1 WHERE id = ?', [team.id]);
    if (membersOf(service, team.id).length >= modeOf(team).capacity) return;
    const value = { gameBeginTime: timestampFromMs(Number(team.begins_at)), gameRound: gameOfTeam(team).round };
    for (const { uid } of realMembers(service, team.id)) tell(service, uid, { case: 'notFullRemind', value });
  });
}

/** So does who has signed up without one. */
export function remindTheAlone(service: Service): void {
  const { database, now } = service;
  // Marking and reading are one statement: RETURNING gives just the rows that this run has marked.
  const near = database.all<Registration>(
    'UPDATE champion_alone SET is_reminded = 1 WHERE NOT is_reminded AND begins_at <= ?1 + ?2 AND begins_at > ?1 RETURNING *',
    [now(), AUTOMATCH_BEFORE_MS],
  );
  each(service, near, function remindOne(registration) {
    // gameOfTeam needs only game_id and begins_at, so a registration serves as well as a team.
    const value = { gameBeginTime: timestampFromMs(Number(registration.begins_at)), gameRound: gameOfTeam(registration).round };
    tell(service, registration.uid, { case: 'notFullRemind', value });
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  const refuse = (reason: string, text: string) => refusal(Code.FailedPrecondition, reason, text);

  // The clock is asked as well as the state, because begins_at can pass before anything has
  // changed the state.
  function needPreparing(team: Team) {
    if (!isPreparing(team) || now() >= Number(team.begins_at)) throw refuse('GAME_CLOSED', 'The game has started already');
  }
  // Takes anything with a begins_at, so that teams and registrations share the same limit. Exactly
  // AUTOMATCH_BEFORE_MS before the game is late enough.
  function needNear({ begins_at }: Pick<Team, 'begins_at'>) {
    if (now() < Number(begins_at) - AUTOMATCH_BEFORE_MS) throw refuse('TOO_EARLY', 'Teammates are found ten minutes before the game');
  }

  router.rpc(ChampionService.method.getUserGameStatus, (_request, context) =>
    gameStateOf(service, ownTeam(service, callerOf(context)), languageOf(context)),
  );

  router.rpc(ChampionService.method.tryTeamGameReady, (_request, context) => {
    const uid = callerOf(context);
    // Checks and change share one transaction, so the team that was counted as full is the one set
    // ready.
    database.transaction(() => {
      const team = ledTeam(service, uid);
      // This leaves only the transaction; the call still answers with the present state.
      if (Number(team.state) === State.TEAM_GAME_STATUS_MATCHING) return; // a second tap
      needPreparing(team);
      if (now() < Number(team.begins_at) - READY_BEFORE_MS) {
        throw refuse('TOO_EARLY', 'Teams can be ready two minutes before their game');
      }
      if (membersOf(service, team.id).length < modeOf(team).capacity) throw refuse('NOT_FULL', 'Your team isn’t full yet');
      if (!isTogether(service, team)) throw refuse('NOT_ON_MIC', 'Everybody in your team has to take a seat in its room first');
      setReady(service, team);
    });
    // The team is loaded again, since the one inside was read before setReady.
    return { gameStatus: gameStateOf(service, ledTeam(service, uid), languageOf(context)) };
  });

  // Shortly before the game, nobody has to look for teammates any more.
  router.rpc(ChampionService.method.matchGame, (_request, context) => {
    const uid = callerOf(context);
    const alone = registrationOf(service, uid);
    // A registration decides the path: whoever has one is served alone, and no team is looked up.
    if (alone) {
      needNear(alone);
      findTeammates(service, alone);
      return {};
    }
    const team = ledTeam(service, uid);
    needPreparing(team);
    needNear(team);
    // Applicants come first, so fillUp deals with the places that they leave.
    database.transaction(() => {
      takeInApplicants(service, team);
      fillUp(service, team);
    });
    // The members are counted anew after the transaction, to tell whether the team is full now.
    tellOfTeammates(service, team, uid, membersOf(service, team.id).length === modeOf(team).capacity);
    return {};
  });
}
