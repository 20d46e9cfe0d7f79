import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { UserTeamDismissType as DismissType } from '#proto/champion/pushes_pb';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { introduceLeaders } from './matchCard';
import {
  addMember,
  callOff,
  createTeam,
  disband,
  freePerson,
  hasRealMembers,
  isTogether,
  isWelcomeToPlay,
  payBack,
  realMembers,
  setReady,
  tell,
  tellTeam,
} from './membership';
import { tellOutcome } from './outcomes';
import { gameOfTeam, membersOf, modeOf, State, type Team, teamInfosOf } from './records';
import { type Game, REPORTS_UNTIL_MS, SEARCH_MS } from './schedule';

/** Real opponents may still come; then a team of the world plays. */
const WORLD_AFTER_MS = 30_000;

/** When a game begins, teams that aren't ready for it don't play. One that sits there in full is, also when nobody has said so. */
export function callOffGames(service: Service): void {
  const { database, now } = service;
  const late = database.all<Team>(`SELECT * FROM champion_team WHERE state = ? AND ended_at = 0 AND begins_at <= ? AND ${hasRealMembers}`, [
    State.TEAM_GAME_STATUS_PREPARE,
    now(),
  ]);
  each(service, late, function callOffGame(team) {
    const members = membersOf(service, team.id);
    const isFull = members.length >= modeOf(team).capacity;
    if (isFull && isTogether(service, team)) {
      setReady(service, team);
      return;
    }
    const onMic = database.all<{ uid: bigint }>('SELECT uid FROM seat WHERE room_id = ? AND uid NOT NULL', [team.room_id]);
    const state = isFull ? State.TEAM_GAME_STATUS_NOT_READY : State.TEAM_GAME_STATUS_NOT_ENOUGH_MEMBER;
    const why = isFull ? DismissType.USER_TEAM_DISMISS_TYPE_NOT_READY : DismissType.USER_TEAM_DISMISS_TYPE_NOT_ENOUGH_MEMBER;
    callOff(
      service,
      team,
      state,
      why,
      onMic.map(({ uid }) => uid),
    );
    for (const { uid } of members) tellOutcome(service, team, uid, isFull ? 'notReady' : 'notFull');
  });
  // Teams of the world alone are there for others to join or to play against.
  const unneeded = database.all<Team>(`SELECT * FROM champion_team WHERE begins_at <= ? AND match_id = 0 AND NOT ${hasRealMembers}`, [
    now() - SEARCH_MS,
  ]);
  each(service, unneeded, function goHome(team) {
    disband(service, team);
  });
}

/** A full team of people of the world to play against this one, if there are enough of them. */
function teamOfWorld(service: Service, game: Game, opponents: Team): Team | undefined {
  const waiting = service.database.get<Team>(
    `SELECT * FROM champion_team WHERE game_id = ?2 AND match_id = 0 AND NOT ${hasRealMembers} AND ${isWelcomeToPlay} LIMIT 1`,
    [opponents.id, game.id],
  );
  const leader = waiting ? undefined : freePerson(service, opponents);
  const team = waiting ?? (leader && createTeam(service, game, leader));
  if (!team) return undefined;
  for (let missing = game.mode.capacity - membersOf(service, team.id).length; missing > 0; missing--) {
    const next = freePerson(service, opponents);
    if (next) addMember(service, team, next);
  }
  if (membersOf(service, team.id).length === game.mode.capacity) return team;
  disband(service, team);
  return undefined;
}

/** Two teams play against each other from now on. */
function matchUp(service: Service, teams: readonly [Team, Team]): void {
  const { database, now } = service;
  const [{ game_id, begins_at }] = teams;
  const { id } = database.get<{ id: bigint }>('INSERT INTO champion_match (game_id, begins_at, matched_at) VALUES (?, ?, ?) RETURNING id', [
    game_id,
    begins_at,
    now(),
  ])!;
  for (const team of teams) {
    database.run('INSERT INTO champion_lineup SELECT ?, team_id, uid, uid = ? FROM champion_member WHERE team_id = ? ORDER BY joined_at', [
      id,
      team.leader_uid,
      team.id,
    ]);
    database.run('UPDATE champion_team SET match_id = ?, state = ? WHERE id = ?', [id, State.TEAM_GAME_STATUS_PLAYING, team.id]);
  }
  introduceLeaders(service, id);
  const infos = teamInfosOf(service, teams);
  const reportDeadline = timestampFromMs(Number(begins_at) + REPORTS_UNTIL_MS);
  teams.forEach((team, index) => {
    tellTeam(service, team);
    const value = { result: { case: 'success', value: { enemy: infos[1 - index], reportDeadline } } } as const;
    for (const { uid } of realMembers(service, team.id)) tell(service, uid, { case: 'matchResult', value });
  });
}

/** Nobody to play against: fees come back, and the team can try again. */
function giveUp(service: Service, team: Team): void {
  const compensationAmethyst = Math.max(0, ...membersOf(service, team.id).map(({ fee }) => Number(fee)));
  for (const member of membersOf(service, team.id)) payBack(service, member);
  service.database.run('UPDATE champion_team SET state = ? WHERE id = ?', [State.TEAM_GAME_STATUS_MATCHING_FAILED, team.id]);
  tellTeam(service, team);
  for (const { uid } of realMembers(service, team.id)) {
    tell(service, uid, { case: 'matchResult', value: { result: { case: 'fail', value: { compensationAmethyst } } } });
    tellOutcome(service, team, uid, 'noOpponent');
  }
}

/** Brings the teams together that are ready: of the same game and round, real ones first, and never across a block. */
export function findOpponents(service: Service): void {
  const { database, now } = service;
  const seeking = database.all<Team>('SELECT * FROM champion_team WHERE state = ? AND begins_at <= ? ORDER BY begins_at, id', [
    State.TEAM_GAME_STATUS_MATCHING,
    now(),
  ]);
  const found = new Set<bigint>();
  each(service, seeking, function findOpponent(team) {
    if (found.has(team.id)) return;
    const waited = now() - Number(team.begins_at);
    if (waited >= SEARCH_MS) {
      giveUp(service, team);
      return;
    }
    const other =
      database.get<Team>(
        `SELECT * FROM champion_team WHERE id <> ?1 AND game_id = ?2 AND state = ?3 AND ${isWelcomeToPlay} ORDER BY id LIMIT 1`,
        [team.id, team.game_id, State.TEAM_GAME_STATUS_MATCHING],
      ) ?? (waited >= WORLD_AFTER_MS ? teamOfWorld(service, gameOfTeam(team), team) : undefined);
    if (!other) return;
    matchUp(service, [team, other]);
    found.add(other.id);
  });
}
