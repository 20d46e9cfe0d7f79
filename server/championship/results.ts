/*
 * Decides who has won championship games and carries out what follows. Reports are stored as
 * leaders send them; judgeGames picks the open matches that can be decided, judge finds the winner
 * from the claims or the pictures, and endForTeam settles fees, prizes and states for each side.
 * clearTeams later ends teams that rest too long and deletes those shown long enough. Both sweeps
 * have to run repeatedly, as a contested match stays open until a later pass finds its pictures
 * read. The other calls tell players of past games, rewards and notices from the same tables.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf, languageOf } from '#server/caller';
import { named } from '#server/configuration/names';
import { each } from '#server/failures';
import { isUploaded } from '#server/files/uploads';
import { LATEST, page, startOf } from '#server/paging';
import { isNew } from '#server/profile/people';
import { refusal } from '#server/refusal';
import { readScreenshot } from '#server/screenshots/reader';
import type { Router, Service } from '#server/service';
import { endTeam, payBack, realMembers, tellTeam } from './membership';
import { type Outcome, tellOutcome } from './outcomes';
import { crystals, gameOfTeam, gameRecords, type Match, matchOf, membersOf, modeOf, Result, State, type Team } from './records';
import { modeText, NEWCOMER_POINTS, REPORTS_FROM_MS, REPORTS_UNTIL_MS } from './schedule';
import { ledTeam } from './teams';

/** The world's leaders look at what the others say, and agree. */
const WORLD_ANSWERS_MS = 10_000;
/**
 * The lists ask for one row more than this, which shows whether another page follows.
 */
const PER_PAGE = 20;

/**
 * A row of champion_report; a team has one per match, since a second is refused.
 */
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

/**
 * Opponents who didn't come or didn't tell their ID have lost, so such a report claims the victory
 * for its sender.
 */
const ownVictory = [Result.TEAM_GAME_RESULT_WIN, Result.TEAM_GAME_RESULT_NO_ENEMY, Result.TEAM_GAME_RESULT_ENEMY_NO_GAME_ID];
/**
 * Who had to leave admits a defeat. OTHER is in neither list and so claims nothing.
 */
const ownDefeat = [Result.TEAM_GAME_RESULT_LOSE, Result.TEAM_GAME_RESULT_TEMPORARY_LEAVE];

/** Who has won, going by one report; none when it leaves that open. */
function winnerBy({ team_id, result }: Report, other: bigint): bigint | undefined {
  // If team 7 reports LOSE against team 9, the winner is 9; if it reports WIN, the winner is 7.
  if (ownVictory.includes(Number(result))) return team_id;
  return ownDefeat.includes(Number(result)) ? other : undefined;
}

/**
 * One team as it stood in the lineup when the match was made; its present members may be others.
 */
interface Side {
  id: bigint;
  uids: bigint[];
  /** Somebody real plays for it. */
  isReal: boolean;
}

/**
 * Groups the lineup by team, in the order in which the teams first occur. A person counts as real
 * when they have no row in world_person, and one such player makes the whole side real.
 */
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

/**
 * Settles a match for one side. What was played is written for the lineup; fees, prizes and
 * messages go to the team's present members. A winner of 0 means that nobody has won, and
 * outcomeOfNone then says which message they get.
 */
function endForTeam(service: Service, match: Match, side: Side, winner: bigint, hasReported: boolean, outcomeOfNone: Outcome): void {
  const { database } = service;
  // The team may be gone or in another match by now. Then nothing is found, and its present state
  // is left alone.
  const team = database.get<Team>('SELECT * FROM champion_team WHERE id = ? AND match_id = ?', [side.id, match.id]);
  const { mode, round } = gameOfTeam(match);
  const hasWon = winner === side.id;
  // A practice victory still brings its prize below, but is stored as not won and earns no extra
  // points.
  const counts = hasWon && !isPractice(sidesOf(service, match.id));
  // A defeat is recorded only for a side that has sent a report, a victory in any case. A game
  // without a winner leaves no row.
  if (winner && (hasWon || hasReported)) {
    // One newcomer in the lineup gives the extra points to everybody on that side.
    const extra = counts && side.uids.some((uid) => isNew(service, uid)) ? NEWCOMER_POINTS : 0;
    for (const uid of side.uids)
      database.run('INSERT OR REPLACE INTO champion_played (uid, game_id, begins_at, has_won, extra) VALUES (?, ?, ?, ?, ?)', [
        uid,
        match.game_id,
        match.begins_at,
        counts,
        extra,
      ]);
  }
  // Only here, because the rows above are due to the players even if their team no longer exists.
  if (!team) return;
  // Read before endTeam may run, so the messages at the end don't depend on what it leaves of the
  // team.
  const members = membersOf(service, team.id);
  if (!winner) {
    // Without a winner everybody is paid back. The team is not ended here, only its state and
    // result change.
    for (const member of members) payBack(service, member);
    const values = [State.TEAM_GAME_STATUS_MATCHING_FAILED, Result.TEAM_GAME_RESULT_OTHER, team.id];
    database.run('UPDATE champion_team SET state = ?, result = ? WHERE id = ?', values);
  } else {
    // The game has been decided, so the fee is used up and must not be there for a later paying
    // back.
    database.run('UPDATE champion_member SET fee = 0 WHERE team_id = ?', [team.id]);
    // Rounds count from 1, the list of prizes from 0. The share is rounded down: a prize of 1000
    // for a team of 3 gives 333 each, and 1 is left over.
    const share = Math.floor(mode.prizes[round - 1]! / mode.capacity);
    // The 0 is paid_at: the prize is noted but not paid. prizeOf sums up such rows.
    if (hasWon) for (const { uid } of members) database.run('INSERT INTO champion_prize VALUES (?, ?, ?, 0)', [uid, match.id, share]);
    const result = hasWon ? Result.TEAM_GAME_RESULT_WIN : Result.TEAM_GAME_RESULT_LOSE;
    // There is one prize per round, so the length of the list is the number of rounds. With three
    // prizes, a victory in round 2 leaves the team standing for the next; one in round 3 ends it,
    // as does any defeat.
    if (hasWon && round < mode.prizes.length) {
      const values = [State.TEAM_GAME_STATUS_FINISH_NORMAL, result, team.id];
      database.run('UPDATE champion_team SET state = ?, result = ? WHERE id = ?', values);
    } else endTeam(service, team, State.TEAM_GAME_STATUS_FINISH_NORMAL, result);
  }
  tellTeam(service, team);
  // A victory in the last round is wonAll, an earlier one won. The reason in outcomeOfNone is used
  // only when there is no winner.
  const outcome = !winner ? outcomeOfNone : !hasWon ? 'lost' : round < mode.prizes.length ? 'won' : 'wonAll';
  const result = !winner ? Result.TEAM_GAME_RESULT_OTHER : hasWon ? Result.TEAM_GAME_RESULT_WIN : Result.TEAM_GAME_RESULT_LOSE;
  for (const { uid } of members) tellOutcome(service, team, uid, outcome, result);
}

/**
 * The one team on which all agree, or 0. Zeros and missing values have no say: 7, 0, 7 gives 7,
 * while 7, 9 gives 0, and so does an empty list.
 */
const only = (teams: readonly (bigint | null | undefined)[]): bigint => {
  const named = new Set(teams.filter(Boolean));
  return named.size === 1 ? [...named][0]! : 0n;
};

/**
 * The pictures being read at the moment, for each database. Reading outlasts a pass of judgeGames,
 * and proves stays null meanwhile, so the next pass would start the same reading again. The weak
 * keys let a database that is no longer used be forgotten together with its set.
 */
const beingRead = new WeakMap<Service['database'], Set<string>>();

/** Looks at the picture of a result: whoever sent it sees "Victory" or "Defeat" there. */
async function readProof(service: Service, { match_id, team_id, picture }: Report, other: bigint): Promise<void> {
  const { database, filesFolder, log } = service;
  const reading = beingRead.get(database) ?? new Set();
  beingRead.set(database, reading);
  const key = `${match_id} ${team_id}`;
  if (reading.has(key)) return;
  reading.add(key);
  // Stays 0 if reading fails, and is stored all the same. If it were left null, the match would
  // count as unread in each pass and never be decided.
  let proves = 0n;
  try {
    const bytes = await readFile(join(filesFolder, picture.replace(/^\/files\//, '')));
    const text = (await readScreenshot(bytes, {})).texts.join(' ');
    // From team 7 against 9, a picture with "Victory" proves 7 and one with "Defeat" proves 9. If
    // both words occur, or neither, it proves nothing and gives 0. The map turns false into
    // undefined, which only accepts.
    proves = only([/victory/i.test(text) && team_id, /defeat/i.test(text) && other].map((team) => team || undefined));
  } catch (error) {
    log(`The picture of a tournament game can't be read: ${error}`);
  }
  // Nothing is awaited between this and the update, so no pass can find the key gone while proves
  // is still null.
  reading.delete(key);
  database.run('UPDATE champion_report SET proves = ? WHERE match_id = ? AND team_id = ?', [proves, match_id, team_id]);
}

/**
 * Both reports agree, or only one has come in time: then it holds. Where they contradict each other the pictures decide, and
 * nobody wins by insisting.
 */
function judge(service: Service, match: Match, sides: readonly Side[], reports: readonly Report[]): void {
  // Gives 0 when there is no other side; only drops that later.
  const otherThan = (id: bigint) => sides.find((side) => side.id !== id)?.id ?? 0n;
  const claims = reports.map((report) => winnerBy(report, otherThan(report.team_id)));
  // Claims that leave the winner open don't contradict anybody. If 7 says WIN and 9 says LOSE,
  // both name 7; if 9 says OTHER, the word of 7 holds. If both say WIN, the game is contested.
  const isContested = new Set(claims.filter(Boolean)).size > 1;
  const unread = isContested ? reports.filter(({ proves }) => proves === null) : [];
  if (unread.length) {
    // Nobody waits for the reading here. The match keeps its ended_at of 0, so a later pass of
    // judgeGames comes back to it and finds proves filled in.
    for (const report of unread) void readProof(service, report, otherThan(report.team_id));
    return;
  }
  // If both pictures show a victory they name two teams, and only gives 0: nobody wins. If just
  // one of them proves something, that decides.
  const winner = isContested ? only(reports.map(({ proves }) => proves)) : only(claims);
  // From here on judgeGames doesn't find the match any more, so it isn't settled twice.
  service.database.run('UPDATE champion_match SET ended_at = ?, winner = ? WHERE id = ?', [service.now(), winner, match.id]);
  for (const side of sides) {
    const hasReported = reports.some(({ team_id }) => team_id === side.id);
    // The last argument matters only without a winner: it tells players whether reports left the
    // game open or nobody sent one.
    endForTeam(service, match, side, winner, hasReported, reports.length ? 'undecided' : 'unreported');
  }
}

/** Ends the games whose result is known, and those about which nobody says any more. */
export function judgeGames(service: Service): void {
  const { database, now } = service;
  each(service, database.all<Match>('SELECT * FROM champion_match WHERE ended_at = 0'), function judgeGame(match) {
    const sides = sidesOf(service, match.id);
    const reports = reportsOf(service, match.id);
    const [first] = reports;
    // Against people of the world no second report is awaited: ten seconds after the leader's
    // report it is judged alone. Without a report this is undefined and the deadline decides.
    const isAnswered = first && isPractice(sides) && now() - Number(first.reported_at) >= WORLD_ANSWERS_MS;
    const isOver = now() >= Number(match.begins_at) + REPORTS_UNTIL_MS;
    // Before the deadline a real match needs the reports of both sides. At the deadline it is
    // judged with what there is; with no report at all there is no winner.
    if (isOver || isAnswered || reports.length >= sides.length) judge(service, match, sides, reports);
  });
}

/** So long a team is shown that has ended, and so long one can wait before its next round. */
const SHOWN_MS = 3_600_000;
/**
 * Twenty-four hours, counted from the beginning of the last game and not from its end.
 */
const RESTS_MS = 86_400_000;
/**
 * Both how far back notices are looked for and how long each is valid, so one expires just when it
 * stops being found.
 */
const NOTICE_MS = 86_400_000;

/** Teams that do nothing any more end by themselves; what they have won is paid. */
export function clearTeams(service: Service): void {
  const { database, now } = service;
  // States are compared by their number, so this takes in FINISH_NORMAL and whatever is numbered
  // above it. Renumbering the enum would change which teams end here.
  const resting = database.all<Team>('SELECT * FROM champion_team WHERE ended_at = 0 AND state >= ? AND begins_at <= ?', [
    State.TEAM_GAME_STATUS_FINISH_NORMAL,
    now() - RESTS_MS,
  ]);
  each(service, resting, function endRest(team) {
    // Its own state and result are passed on, so the end doesn't change how the last game is
    // shown.
    endTeam(service, team, Number(team.state), Number(team.result));
    tellTeam(service, team);
  });
  // A team that hasn't ended has 0 here, which would also be early enough; the first condition
  // keeps it out.
  const seen = database.all<Team>('SELECT * FROM champion_team WHERE ended_at > 0 AND ended_at <= ?', [now() - SHOWN_MS]);
  each(service, seen, function forgetTeam(team) {
    // Collected before the row is deleted and handed to tellTeam, so that they can still be told.
    const members = realMembers(service, team.id).map(({ uid }) => uid);
    database.run('DELETE FROM champion_team WHERE id = ?', [team.id]);
    tellTeam(service, team, members);
  });
}

const otherResults = [
  [Result.TEAM_GAME_RESULT_NO_ENEMY, 'The opponents didn’t come'],
  [Result.TEAM_GAME_RESULT_ENEMY_NO_GAME_ID, 'The opponents didn’t tell their ID'],
  [Result.TEAM_GAME_RESULT_TEMPORARY_LEAVE, 'Somebody of us had to leave'],
  [Result.TEAM_GAME_RESULT_OTHER, 'Something else'],
] as const;

/** Where crystals come from, as the app tells it to others */
const Scene = { week: 2, tournament: 3 };

/** Who has got crystals for a week's place, or for games, is congratulated, and can tell others. */
function prizesToTell({ database, now }: Service, uid: bigint) {
  const since = now() - NOTICE_MS;
  // Prizes paid at the same moment become one notice: 300 and 500 are told as 800, under the id of
  // the latest match.
  const won = database.all<{ id: bigint; amount: bigint; at: bigint }>(
    'SELECT max(match_id) AS id, sum(amount) AS amount, paid_at AS at FROM champion_prize WHERE uid = ? AND paid_at > ? GROUP BY paid_at',
    [uid, since],
  );
  // These payments belong to no match, so their time serves as id. They are recognized by how
  // their reason begins; the text has to stay the same where they are made.
  const weeks = database.all<{ id: bigint; amount: bigint; at: bigint }>(
    `SELECT at AS id, amount, at FROM payment WHERE to_uid = ? AND at > ? AND reason LIKE 'championship week %'`,
    [uid, since],
  );
  // Takes the scene first, so that the same function can be mapped over both lists.
  const notice = (awardScene: number) => (prize: (typeof won)[number]) => ({
    id: prize.id,
    createAt: timestampFromMs(Number(prize.at)),
    expireAt: timestampFromMs(Number(prize.at) + NOTICE_MS),
    content: { notice: { case: 'bbPointShareGuide' as const, value: { awardNumDesc: String(prize.amount), awardScene } } },
  });
  return [...won.map(notice(Scene.tournament)), ...weeks.map(notice(Scene.week))];
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  // Where nobody has really played there are no pictures to show.
  router.rpc(ChampionService.method.getReportGameResultConfig, (_request, context) => {
    // The match is judged by its lineup, the same test that reportGameResult applies, so the form
    // asks for just the pictures that are required there.
    const needsPictures = !isPractice(sidesOf(service, ledTeam(service, callerOf(context)).match_id));
    const option = (val: Result, text: string) => ({
      val,
      key: { value: named(text, languageOf(context)) },
      isGameProfileRequired: needsPictures && val !== Result.TEAM_GAME_RESULT_OTHER,
      isGameResultRequired: needsPictures,
    });
    const usual = [Result.TEAM_GAME_RESULT_WIN, Result.TEAM_GAME_RESULT_LOSE].map((val) => option(val, ''));
    return { otherOptions: [...usual, ...otherResults.map(([val, text]) => option(val, text))] };
  });

  router.rpc(ChampionService.method.reportGameResult, (request, context) => {
    const { gameRecordId, gameResult, imageUrl, gameProfileImageUrl } = request;
    const team = ledTeam(service, callerOf(context));
    const match = matchOf(service, gameRecordId);
    // The deadline is the same as in judgeGames: from that moment on the match is closed with the
    // reports it has, and a new one would come too late.
    const isOpen = match && match.id === team.match_id && !match.ended_at && now() < Number(match.begins_at) + REPORTS_UNTIL_MS;
    if (!isOpen) throw refusal(Code.FailedPrecondition, 'GAME_OVER', 'The result of this game can’t be changed any more');
    if (now() < Number(match.begins_at) + REPORTS_FROM_MS) {
      throw refusal(Code.FailedPrecondition, 'TOO_EARLY', 'Results can be sent ten minutes after the game has begun');
    }
    if (gameResult === Result.TEAM_GAME_RESULT_UNKNOWN || !Result[gameResult]) {
      throw refusal(Code.InvalidArgument, 'NO_RESULT', 'Please say how the game ended');
    }
    // Must agree with what getReportGameResultConfig has announced. OTHER needs no picture of the
    // profile, so true takes its place in the list.
    const needed = isPractice(sidesOf(service, match.id))
      ? []
      : [imageUrl, gameResult === Result.TEAM_GAME_RESULT_OTHER || gameProfileImageUrl];
    const given = [imageUrl, gameProfileImageUrl].filter(Boolean);
    // Two different checks: nothing needed may be missing, and whatever was sent must have been
    // uploaded, even if it wasn't needed.
    if (needed.some((picture) => !picture) || !given.every((picture) => isUploaded(service, 'image', picture.replace(/^\/files\//, '')))) {
      throw refusal(Code.InvalidArgument, 'FILE_MISSING', 'A file did not arrive');
    }
    database.transaction(() => {
      // judgeGames counts reports against sides, so two from one team would pass for both sides
      // having answered.
      if (database.get('SELECT 1 FROM champion_report WHERE match_id = ? AND team_id = ?', [match.id, team.id])) {
        throw refusal(Code.AlreadyExists, 'REPORTED', 'You have sent the result of this game already');
      }
      const values = [match.id, team.id, gameResult, imageUrl, gameProfileImageUrl, now()];
      // The NULL is proves. judge takes it to mean that the picture is still unread, while 0 would
      // mean that it was read and shows nothing.
      database.run('INSERT INTO champion_report VALUES (?, ?, ?, ?, ?, ?, NULL)', values);
      database.run('UPDATE champion_team SET state = ? WHERE id = ?', [State.TEAM_GAME_STATUS_WAITING_JUDGE, team.id]);
      tellTeam(service, team);
    });
    return {};
  });

  /** How a game went for somebody who has played it. */
  function described(matches: readonly (Match & { own: bigint })[], language: string) {
    return gameRecords(service, matches, language).map((teamGameRecord, index) => {
      // gameRecords gives one record per match in the same order, so the index leads back to the
      // row with the player's own team.
      const { winner, own, ended_at } = matches[index]!;
      const result = winner === own ? Result.TEAM_GAME_RESULT_WIN : Result.TEAM_GAME_RESULT_LOSE;
      // Only used once the match has ended. Without a winner it finishes as FINISH_RUN, and the
      // result stays unknown instead of counting as a defeat.
      const finished = winner ? State.TEAM_GAME_STATUS_FINISH_NORMAL : State.TEAM_GAME_STATUS_FINISH_RUN;
      return {
        teamGameRecord,
        gameResult: winner ? result : Result.TEAM_GAME_RESULT_UNKNOWN,
        gameStatus: ended_at ? finished : State.TEAM_GAME_STATUS_PLAYING,
      };
    });
  }
  // The newest come first, and before itself is left out, so the last id of one page can begin the
  // next.
  const played = (uid: bigint, before: bigint, count: number) =>
    database.all<Match & { own: bigint }>(
      `SELECT champion_match.*, team_id AS own FROM champion_lineup JOIN champion_match ON id = match_id
       WHERE uid = ? AND match_id < ? ORDER BY match_id DESC LIMIT ?`,
      [uid, before, count],
    );

  router.rpc(ChampionService.method.getGameHistory, ({ loadMore }, context) => {
    const all = played(callerOf(context), startOf(loadMore, LATEST), PER_PAGE + 1);
    const { rows, loadMore: next } = page(all, PER_PAGE, ({ id }) => id);
    return { gameHistory: described(rows, languageOf(context)), loadMore: next };
  });

  router.rpc(ChampionService.method.getUserLastGameRecord, (_request, context) => {
    // Takes the newest match, even if it is still open; who has never played gets an empty answer.
    const [last] = played(callerOf(context), LATEST, 1);
    if (!last) return {};
    const language = languageOf(context);
    const [{ teamGameRecord, gameResult, gameStatus } = {}] = described([last], language);
    const { mode, round } = gameOfTeam(last);
    // What one player gets of a team's prize, rounded down as in endForTeam. A round without a
    // prize gives no reward.
    const share = (prize: number | undefined) => crystals(Math.floor((prize ?? 0) / mode.capacity), language);
    // The reward is what the round was worth, whether it was won or not; finalReward is that of
    // the last round.
    return {
      gameRecord: teamGameRecord,
      gameResult,
      gameStatus,
      reward: share(mode.prizes[round - 1]),
      finalReward: share(mode.prizes.at(-1)),
      maxRound: mode.prizes.length,
    };
  });

  // Who has lost hears what the game was worth all the same. The app shows each of these once.
  router.rpc(ChampionService.method.pullEphemeralNotify, (_request, context) => {
    const uid = callerOf(context);
    // A winner that is neither 0 nor the own team means a defeat. The join with champion_played
    // leaves out defeats for which no row was written, so a side that sent no report isn't
    // consoled.
    const lost = database.all<Match>(
      `SELECT champion_match.* FROM champion_lineup JOIN champion_match ON id = match_id
       JOIN champion_played ON champion_played.uid = champion_lineup.uid AND champion_played.game_id = champion_match.game_id
       WHERE champion_lineup.uid = ? AND winner NOT IN (0, team_id) AND ended_at > ? ORDER BY id`,
      [uid, now() - NOTICE_MS],
    );
    const ephemeralNotify = lost.map((match) => {
      const { mode, round } = gameOfTeam(match);
      const value = { rankPoint: mode.points, gameBeginTime: timestampFromMs(Number(match.begins_at)), gameRoundIndex: round };
      // The notice begins when the match ended and expires NOTICE_MS later.
      const [createAt, expireAt] = [0, NOTICE_MS].map((later) => timestampFromMs(Number(match.ended_at) + later));
      return { id: match.id, createAt, expireAt, content: { notice: { case: 'LoserEncourage' as const, value } } };
    });
    return { notifyList: { ephemeralNotify: [...ephemeralNotify, ...prizesToTell(service, uid)] } };
  });

  router.rpc(ChampionService.method.getMyReward, ({ loadMore }, context) => {
    const language = languageOf(context);
    // Lists only what has been paid; prizes still open show up in userTeamInfo instead. The amount
    // comes from the stored prize, so it stays right even if the mode's prizes change.
    const all = database.all<Match & { amount: bigint }>(
      `SELECT champion_match.*, amount FROM champion_prize JOIN champion_match ON id = match_id
       WHERE uid = ? AND paid_at > 0 AND match_id < ? ORDER BY match_id DESC LIMIT ?`,
      [callerOf(context), startOf(loadMore, LATEST), PER_PAGE + 1],
    );
    const { rows, loadMore: next } = page(all, PER_PAGE, ({ id }) => id);
    const rewardList = rows.map((match) => ({
      item: crystals(Number(match.amount), language).item![0],
      gameBeginTime: timestampFromMs(Number(match.begins_at)),
      round: gameOfTeam(match).round,
      localizableTitle: { defaultValue: modeText(modeOf(match), language) },
    }));
    return { rewardList, loadMore: next };
  });
}
