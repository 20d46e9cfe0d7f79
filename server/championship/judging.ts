import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { isNew } from '#server/profile/people';
import { readScreenshot } from '#server/screenshots/reader';
import { disband, endTeam, payBack, realMembers, tellTeam } from './membership';
import { type Outcome, tellOutcome } from './outcomes';
import { gameOfTeam, type Match, membersOf, Result, State, type Team } from './records';
import { NEWCOMER_POINTS, REPORTS_UNTIL_MS } from './schedule';

/** The world's leaders look at what the others say, and agree. */
const WORLD_ANSWERS_MS = 10_000;

interface Report {
  match_id: bigint;
  team_id: bigint;
  result: bigint;
  /** The address of the picture that shows it */
  picture: string;
  reported_at: bigint;
  /** The team that has won by this picture, 0 when it doesn't tell; nothing until it was read */
  proves: bigint | null;
}

const reportsOf = ({ database }: Service, matchId: bigint) =>
  database.all<Report>('SELECT * FROM champion_report WHERE match_id = ?', [matchId]);

const ownVictory = [Result.TEAM_GAME_RESULT_WIN, Result.TEAM_GAME_RESULT_NO_ENEMY, Result.TEAM_GAME_RESULT_ENEMY_NO_GAME_ID];
const ownDefeat = [Result.TEAM_GAME_RESULT_LOSE, Result.TEAM_GAME_RESULT_TEMPORARY_LEAVE];

/** Who has won, going by one report; none when it leaves that open. */
function winnerBy({ team_id, result }: Report, other: bigint): bigint | undefined {
  if (ownVictory.includes(Number(result))) return team_id;
  return ownDefeat.includes(Number(result)) ? other : undefined;
}

interface Side {
  id: bigint;
  uids: bigint[];
  /** Somebody real plays for it. */
  isReal: boolean;
}

function sidesOf({ database }: Service, matchId: bigint): Side[] {
  const players = database.all<{ team_id: bigint; uid: bigint; lives: bigint }>(
    'SELECT team_id, uid, uid IN (SELECT uid FROM world_person) AS lives FROM champion_lineup WHERE match_id = ? ORDER BY rowid',
    [matchId],
  );
  return [...new Set(players.map(({ team_id }) => team_id))].map((id) => {
    const own = players.filter(({ team_id }) => team_id === id);
    return { id, uids: own.map(({ uid }) => uid), isReal: own.some(({ lives }) => !lives) };
  });
}

/** Nobody can really play against people of the world. Such a victory wins its prize, and counts among others like a defeat. */
const isPractice = (sides: readonly Side[]): boolean => sides.some(({ isReal }) => !isReal);
export const isPracticeGame = (service: Service, matchId: bigint): boolean => isPractice(sidesOf(service, matchId));

/** Lets the game count in the ranking for all who have played it on this side. */
function countGame(service: Service, match: Match, { uids }: Side, hasWon: boolean): void {
  const extra = hasWon && uids.some((uid) => isNew(service, uid)) ? NEWCOMER_POINTS : 0;
  for (const uid of uids)
    service.database.run('INSERT OR REPLACE INTO champion_played (uid, game_id, begins_at, has_won, extra) VALUES (?, ?, ?, ?, ?)', [
      uid,
      match.game_id,
      match.begins_at,
      hasWon,
      extra,
    ]);
}

/** What the game's end means for a team: its fees come back, or it has its prize and perhaps a next round, or it ends. */
function endForTeam(
  service: Service,
  match: Match,
  team: Team,
  winner: bigint,
  { hasReported, whyNobody }: { hasReported: boolean; whyNobody: Outcome },
): void {
  const { database } = service;
  if (!realMembers(service, team.id).length) {
    disband(service, team); // nobody would sign it up for a next round
    return;
  }
  const { mode, round } = gameOfTeam(match);
  const members = membersOf(service, team.id);
  const stay = (state: State, result: Result) =>
    database.run('UPDATE champion_team SET state = ?, result = ? WHERE id = ?', [state, result, team.id]);
  function tell(outcome: Outcome, result: Result) {
    tellTeam(service, team);
    for (const { uid } of members) tellOutcome(service, team, uid, outcome, result);
  }
  if (!winner) {
    for (const member of members) payBack(service, member);
    stay(State.TEAM_GAME_STATUS_MATCHING_FAILED, Result.TEAM_GAME_RESULT_OTHER);
    tell(whyNobody, Result.TEAM_GAME_RESULT_OTHER);
    return;
  }
  database.run('UPDATE champion_member SET fee = 0 WHERE team_id = ?', [team.id]);
  if (winner !== team.id) {
    endTeam(service, team, State.TEAM_GAME_STATUS_FINISH_NORMAL, Result.TEAM_GAME_RESULT_LOSE);
    tell(hasReported ? 'lost' : 'lostUnreported', Result.TEAM_GAME_RESULT_LOSE);
    return;
  }
  const share = Math.floor(mode.prizes[round - 1]! / mode.capacity);
  for (const { uid } of members) database.run('INSERT INTO champion_prize VALUES (?, ?, ?, 0)', [uid, match.id, share]);
  const isLastRound = round >= mode.prizes.length;
  if (isLastRound) endTeam(service, team, State.TEAM_GAME_STATUS_FINISH_NORMAL, Result.TEAM_GAME_RESULT_WIN);
  else stay(State.TEAM_GAME_STATUS_FINISH_NORMAL, Result.TEAM_GAME_RESULT_WIN);
  tell(isLastRound ? 'wonAll' : 'won', Result.TEAM_GAME_RESULT_WIN);
}

/** The one team that is named, however often; 0 without any, and where there are several. */
const only = (teams: readonly (bigint | null | undefined)[]): bigint => {
  const named = new Set(teams.filter(Boolean));
  return named.size === 1 ? [...named][0]! : 0n;
};

const beingRead = new WeakMap<Service['database'], Set<string>>();

/** Looks at the picture of a result: whoever sent it sees "Victory" or "Defeat" there. */
async function readProof(service: Service, { match_id, team_id, picture }: Report, other: bigint): Promise<void> {
  const { database, filesFolder, log } = service;
  const reading = beingRead.get(database) ?? new Set();
  beingRead.set(database, reading);
  const key = `${match_id} ${team_id}`;
  if (reading.has(key)) return;
  reading.add(key);
  let proves = 0n;
  try {
    const bytes = await readFile(join(filesFolder, picture.replace(/^\/files\//, '')));
    const text = (await readScreenshot(bytes, {})).texts.join(' ');
    proves = only([/victory/i.test(text) && team_id, /defeat/i.test(text) && other].map((team) => team || undefined));
  } catch (error) {
    log(`The picture of a tournament game can't be read: ${error}`);
  }
  reading.delete(key);
  database.run('UPDATE champion_report SET proves = ? WHERE match_id = ? AND team_id = ?', [proves, match_id, team_id]);
}

/**
 * Both reports agree, or only one has come in time: then it holds. Where they contradict each other the pictures decide, and
 * nobody wins by insisting.
 */
function judge(service: Service, match: Match, sides: readonly Side[], reports: readonly Report[]): void {
  const otherThan = (id: bigint) => sides.find((side) => side.id !== id)?.id ?? 0n;
  const claims = reports.map((report) => winnerBy(report, otherThan(report.team_id)));
  const isContested = new Set(claims.filter(Boolean)).size > 1;
  const unread = isContested ? reports.filter(({ proves }) => proves === null) : [];
  if (unread.length) {
    for (const report of unread) void readProof(service, report, otherThan(report.team_id));
    return;
  }
  const winner = isContested ? only(reports.map(({ proves }) => proves)) : only(claims);
  service.database.run('UPDATE champion_match SET ended_at = ?, winner = ? WHERE id = ?', [service.now(), winner, match.id]);
  for (const side of sides) {
    const hasWon = winner === side.id;
    const hasReported = reports.some(({ team_id }) => team_id === side.id);
    if (winner && (hasWon || hasReported)) countGame(service, match, side, hasWon && !isPractice(sides));
    const team = service.database.get<Team>('SELECT * FROM champion_team WHERE id = ? AND match_id = ?', [side.id, match.id]);
    if (team) endForTeam(service, match, team, winner, { hasReported, whyNobody: reports.length ? 'undecided' : 'unreported' });
  }
}

/** Ends the games whose result is known, and those about which nobody says any more. */
export function judgeGames(service: Service): void {
  const { database, now } = service;
  each(service, database.all<Match>('SELECT * FROM champion_match WHERE ended_at = 0'), function judgeGame(match) {
    const sides = sidesOf(service, match.id);
    const reports = reportsOf(service, match.id);
    const [first] = reports;
    const isAnswered = first && isPractice(sides) && now() - Number(first.reported_at) >= WORLD_ANSWERS_MS;
    const isOver = now() >= Number(match.begins_at) + REPORTS_UNTIL_MS;
    if (isOver || isAnswered || reports.length >= sides.length) judge(service, match, sides, reports);
  });
}
