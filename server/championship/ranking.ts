/*
 * Ranks players by the points they gathered within a week, in one list for everybody and one for
 * beginners, and pays the best of each. Standings are computed from champion_played whenever they
 * are needed, by the same query for the page and for the payout, so both see the same places.
 * getRank shows the current and the previous week; payBestOfWeek settles the previous one and
 * notes it in champion_week.
 */
import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { ChampionService } from '#proto/champion/champion_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import type { Router, Service } from '#server/base/service';
import { WEEK_MS, weekOf } from '#server/base/weeks';
import { pictureUrl } from '#server/pictures/pictures';
import { peopleByUid } from '#server/profile/people';
import { moveCoins } from '#server/wallet/wallet';
import { modes } from './schedule';

/**
 * Also limits whom payBestOfWeek sees, so it must not fall below the last place with a prize,
 * which is 50.
 */
const SHOWN = 100;

/**
 * A JSON object from mode id to points, which the queries join through json_each. They take the
 * mode from a game's id as the part before the first dash, so a mode id that contains a dash would
 * find no points.
 */
const pointsByMode = JSON.stringify(Object.fromEntries(modes.map(({ id, points }) => [id, points])));

/** The crystals that the best of a week get: up to which place, and how many. */
const prizes = {
  total: [
    [1, 1000],
    [2, 600],
    [3, 400],
    [10, 200],
    [50, 50],
  ],
  beginners: [
    [1, 500],
    [2, 300],
    [3, 200],
    [10, 100],
  ],
} as const;
const prizesOf = (isForBeginners: boolean) => prizes[isForBeginners ? 'beginners' : 'total'];
/**
 * Takes the first step that reaches the place, so the steps must stay in ascending order. In the
 * total list, place 7 passes 1, 2 and 3, stops at 10 and gets 200; place 51 finds no step and gets
 * 0.
 */
const prizeFor = (place: bigint, isForBeginners: boolean): number => prizesOf(isForBeginners).find(([until]) => place <= until)?.[1] ?? 0;
export const highestPrize: number = prizes.total[0][1];

/**
 * Places are unique, also for equal points: whoever's latest game began earlier comes first, then
 * the lower uid. With a mode worth 10 points, a victory with 3 extra counts 10 × 2 + 3 = 23.
 */
interface Standing {
  uid: bigint;
  points: bigint;
  place: bigint;
}

/** Who has played and won most within a week. Beginners are those who had not played before it. */
const standingsIn = ({ database }: Service, reader: bigint, start: number, isForBeginners: boolean): Standing[] =>
  database.all<Standing>(
    `WITH played AS (
       SELECT uid, sum(points.value * (1 + has_won) + extra) AS points, max(begins_at) AS latest
       FROM champion_played AS game JOIN json_each(?1) AS points ON points.key = substr(game_id, 1, instr(game_id, '-') - 1)
       WHERE begins_at >= ?2 AND begins_at < ?3
         AND (NOT ?4 OR NOT EXISTS (SELECT 1 FROM champion_played AS earlier WHERE earlier.uid = game.uid AND earlier.begins_at < ?2))
       GROUP BY uid
     ), ranked AS (SELECT uid, points, row_number() OVER (ORDER BY points DESC, latest, uid) AS place FROM played)
     SELECT * FROM ranked WHERE place <= ?5 OR uid = ?6 ORDER BY place`,
    [pointsByMode, start, start + WEEK_MS, isForBeginners ? 1 : 0, SHOWN, reader],
  );

/** What somebody has gathered this week */
export const pointsOf = ({ database, now }: Service, uid: bigint): number =>
  Number(
    database.get<{ points: bigint }>(
      `SELECT coalesce(sum(points.value * (1 + has_won) + extra), 0) AS points
       FROM champion_played JOIN json_each(?1) AS points ON points.key = substr(game_id, 1, instr(game_id, '-') - 1)
       WHERE uid = ?2 AND begins_at >= ?3`,
      [pointsByMode, uid, weekOf(now())],
    )!.points,
  );

function rankingOf(service: Service, reader: bigint, start: number, isForBeginners: boolean) {
  const { database } = service;
  // Rewards appear only beside the places of a finished week, as places can still change before
  // that.
  const isOver = service.now() >= start + WEEK_MS;
  const standings = standingsIn(service, reader, start, isForBeginners);
  const people = peopleByUid(service, standings, ({ uid }) => uid);
  const infos = standings.map(({ uid, points, place }) => ({
    rankIndex: place,
    uid,
    nickname: people.get(uid)?.nickname ?? '',
    point: Number(points),
    userSeasonRankReward: rewardsFor(isOver ? prizeFor(place, isForBeginners) : 0),
  }));
  // Somebody who played before this week can't be in the beginners' list, so their own rank is
  // hidden there.
  const isOld =
    isForBeginners && database.get('SELECT 1 FROM champion_played WHERE uid = ? AND begins_at < ?', [reader, start]) !== undefined;
  // The query adds the reader's row even beyond the places shown. At place 250 they are filtered
  // out of the list but still found as currentUserRank; without a game in that week it is
  // undefined.
  return {
    seasonId: BigInt(Math.floor(start / WEEK_MS)),
    startTime: timestampFromMs(start),
    endTime: timestampFromMs(start + WEEK_MS),
    currentSeasonRank: infos.filter(({ rankIndex }) => rankIndex <= SHOWN),
    currentUserRank: infos.find(({ uid }) => uid === reader),
    hideCurrentUserRank: isOld,
    rewardImgUrlIdx: { [CRYSTALS]: pictureUrl('crystal-ball') },
  };
}

/**
 * Links each reward to its picture: the same number is the key in rewardImgUrlIdx.
 */
const CRYSTALS = 1;
const rewardsFor = (amount: number) => (amount ? [{ imgIndex: CRYSTALS, imgIndexWrapper: CRYSTALS, num: String(amount) }] : []);

/** "1", "4 – 10": what each place wins */
const seasonRewards = (isForBeginners: boolean) => ({
  seasonRankReward: prizesOf(isForBeginners).map(([until, amount], index, all) => {
    // Each range starts one after the previous step ends: the first gives 0 + 1, so "1"; the step
    // up to 10 follows 3, so "4 – 10".
    const from = (all[index - 1]?.[0] ?? 0) + 1;
    const value = from === until ? String(until) : `${from} – ${until}`;
    return { title: { value }, imgUrl: pictureUrl('crystal-ball'), extDescription: { value: String(amount) } };
  }),
});

/** Once a week is over, its best players get their prize. */
export function payBestOfWeek(service: Service): void {
  const { database, now } = service;
  const week = weekOf(now()) - WEEK_MS;
  // The row marks the week as settled, so later calls stop here. It is written even if nobody
  // played.
  if (database.get('SELECT 1 FROM champion_week WHERE begins_at = ?', [week])) return;
  database.transaction(() => {
    database.run('INSERT INTO champion_week VALUES (?, ?)', [week, now()]);
    for (const isForBeginners of [false, true]) {
      // No reader is asking here, hence 0n. Somebody can win in both lists; the reason differs for
      // beginners, which keeps the two request ids apart.
      each(service, standingsIn(service, 0n, week, isForBeginners), ({ uid, place }) => {
        const amount = prizeFor(place, isForBeginners);
        const reason = `championship week ${week}${isForBeginners ? ' beginners' : ''}`;
        if (amount) moveCoins(service, { requestId: `${reason} ${uid}`, to: uid, amount, currency: 'amethyst', reason });
      });
    }
  });
}

export function routes(router: Router, service: Service) {
  router.rpc(ChampionService.method.getRank, (_request, context) => {
    const [reader, week] = [callerOf(context), weekOf(service.now())];
    const both = (isForBeginners: boolean) => ({
      currentSeason: rankingOf(service, reader, week, isForBeginners),
      prevSeason: rankingOf(service, reader, week - WEEK_MS, isForBeginners),
      currentSeasonReward: seasonRewards(isForBeginners),
    });
    return { seasonRank: { total: both(false), noob: both(true) } };
  });
}
