/*
 * Answers what somebody's tournament games have come to: the list of past games, the last one with
 * its rewards, the prizes paid, and short-lived notices of losses and winnings. The games come
 * from the lineups joined with their matches, so each row also knows for which team the person
 * played. The two lists go from newest to oldest, with the match id as the mark where the next
 * page starts.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { DAY_MS } from '#core/clock';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { LATEST, page, startOf } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { crystals, gameOfTeam, gameRecords, type Match, modeOf, Result, State } from './records';
import { modeText } from './schedule';

const PER_PAGE = 20;
/** So long people are told of what a game has brought them. */
const NOTICE_MS = DAY_MS;

/** Where crystals come from, as the app tells it to others */
const Scene = { week: 2, tournament: 3 };

/** Who has got crystals for a week's place, or for games, is congratulated, and can tell others. */
function prizesToTell({ database, now }: Service, uid: bigint) {
  const since = now() - NOTICE_MS;
  // Prizes paid at the same moment make one notice: 30 and 50 paid together are told as 80, under
  // the higher match id. Prizes not yet paid have paid_at 0 and so fall outside the time span.
  const won = database.all<{ id: bigint; amount: bigint; at: bigint }>(
    'SELECT max(match_id) AS id, sum(amount) AS amount, paid_at AS at FROM champion_prize WHERE uid = ? AND paid_at > ? GROUP BY paid_at',
    [uid, since],
  );
  // These payments are known only by how their reason begins, so its wording has to stay in step
  // with this pattern. The time of payment serves as the notice's id.
  const weeks = database.all<{ id: bigint; amount: bigint; at: bigint }>(
    `SELECT at AS id, amount, at FROM payment WHERE to_uid = ? AND at > ? AND reason LIKE 'championship week %'`,
    [uid, since],
  );
  // Takes the scene first and gives back a function for map, so that both kinds of prizes share
  // one form. A notice runs out a day after the payment, which is also when the queries above stop
  // finding it.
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

  /** How a game went for somebody who has played it. */
  function described(matches: readonly (Match & { own: bigint })[], language: string) {
    // Records and matches are paired by index, so gameRecords has to keep the order and number of
    // the matches.
    return gameRecords(service, matches, language).map((teamGameRecord, index) => {
      const { winner, own, ended_at } = matches[index]!;
      // A winner of 0 means that nobody has won. The comparison alone would call that a defeat, so
      // the result below becomes unknown, and the status tells whether the game still runs or has
      // ended undecided.
      const result = winner === own ? Result.TEAM_GAME_RESULT_WIN : Result.TEAM_GAME_RESULT_LOSE;
      const finished = winner ? State.TEAM_GAME_STATUS_FINISH_NORMAL : State.TEAM_GAME_STATUS_FINISH_RUN;
      return {
        teamGameRecord,
        gameResult: winner ? result : Result.TEAM_GAME_RESULT_UNKNOWN,
        gameStatus: ended_at ? finished : State.TEAM_GAME_STATUS_PLAYING,
      };
    });
  }
  // The bound leaves out the match it names, so a page that starts from the last id shown doesn't
  // repeat it.
  const played = (uid: bigint, before: bigint, count: number) =>
    database.all<Match & { own: bigint }>(
      `SELECT champion_match.*, team_id AS own FROM champion_lineup JOIN champion_match ON id = match_id
       WHERE uid = ? AND match_id < ? ORDER BY match_id DESC LIMIT ?`,
      [uid, before, count],
    );

  router.rpc(ChampionService.method.getGameHistory, ({ loadMore }, context) => {
    // One row more than a page holds, 21 for 20, shows whether older games follow.
    const all = played(callerOf(context), startOf(loadMore, LATEST), PER_PAGE + 1);
    const { rows, loadMore: next } = page(all, PER_PAGE, ({ id }) => id);
    return { gameHistory: described(rows, languageOf(context)), loadMore: next };
  });

  router.rpc(ChampionService.method.getUserLastGameRecord, (_request, context) => {
    const [last] = played(callerOf(context), LATEST, 1);
    if (!last) return {};
    const language = languageOf(context);
    const [{ teamGameRecord, gameResult, gameStatus } = {}] = described([last], language);
    const { mode, round } = gameOfTeam(last);
    // A prize belongs to the whole team and is split by the mode's capacity, rounded down as when
    // the prize is entered: 500 among 3 gives 166 each. A round without a prize counts as 0.
    const share = (prize: number | undefined) => crystals(Math.floor((prize ?? 0) / mode.capacity), language);
    // Rounds count from 1 and prizes from 0, hence the step back by one. The last prize in the
    // list is that of the final round.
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
    // Leaves out undecided games and victories. The join with champion_played matters as well: a
    // losing side gets its rows there only if it has reported, so whoever lost without a report
    // gets no notice.
    const lost = database.all<Match>(
      `SELECT champion_match.* FROM champion_lineup JOIN champion_match ON id = match_id
       JOIN champion_played ON champion_played.uid = champion_lineup.uid AND champion_played.game_id = champion_match.game_id
       WHERE champion_lineup.uid = ? AND winner NOT IN (0, team_id) AND ended_at > ? ORDER BY id`,
      [uid, now() - NOTICE_MS],
    );
    const ephemeralNotify = lost.map((match) => {
      const { mode, round } = gameOfTeam(match);
      const value = { rankPoint: mode.points, gameBeginTime: timestampFromMs(Number(match.begins_at)), gameRoundIndex: round };
      // The two offsets give the span of the notice: from the end of the game until a day later.
      const [createAt, expireAt] = [0, NOTICE_MS].map((later) => timestampFromMs(Number(match.ended_at) + later));
      return { id: match.id, createAt, expireAt, content: { notice: { case: 'LoserEncourage' as const, value } } };
    });
    return { notifyList: { ephemeralNotify: [...ephemeralNotify, ...prizesToTell(service, uid)] } };
  });

  router.rpc(ChampionService.method.getMyReward, ({ loadMore }, context) => {
    const language = languageOf(context);
    // A prize is entered with paid_at 0 when the game is won, and appears in this list only once
    // it has been paid.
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
