import type { Service } from '#server/base/service';
import { named, textsIn } from '#server/configuration/names';
import { roomTabOf } from '#server/configuration/tabs';
import { peopleByUid } from '#server/profile/people';

const PLACES = 50;
/** What the first and the last of a match get; those between them lie evenly between. */
const [BEST, WORST] = [12, -5];
const TIE = 3;
const EXPERIENCE = { played: 10, won: 5 };

/** A season is a month: 2027 * 12 for its January. */
const seasonOf = ({ now }: Service): number => {
  const date = new Date(now());
  return date.getUTCFullYear() * 12 + date.getUTCMonth();
};

export interface Placed {
  uid: string;
  /** From 1 on; who has as much shares it. */
  order: number;
}

/** Counts a match for the season's list, and tells what it has brought each player. Nobody falls below nothing. */
export function countMatch(service: Service, tabId: number, players: readonly Placed[]) {
  const { database } = service;
  const season = seasonOf(service);
  const isTie = players.every(({ order }) => order === 1);
  return new Map(
    players.map(({ uid, order }) => {
      const known = database.get<{ points: bigint }>('SELECT points FROM game_season WHERE tab_id = ? AND season = ? AND uid = ?', [
        tabId,
        season,
        BigInt(uid),
      ]);
      const share = (order - 1) / Math.max(1, players.length - 1);
      const points = Math.max(-Number(known?.points ?? 0n), isTie ? TIE : Math.round(BEST + (WORST - BEST) * share));
      const exp = EXPERIENCE.played + (order === 1 && !isTie ? EXPERIENCE.won : 0);
      database.run(
        `INSERT INTO game_season VALUES (?1, ?2, ?3, ?4, ?5, 1)
         ON CONFLICT DO UPDATE SET points = points + ?4, exp = exp + ?5, matches = matches + 1`,
        [tabId, season, BigInt(uid), points, exp],
      );
      return [uid, { points, exp }] as const;
    }),
  );
}

/** Whether nobody has played this game since the month began. */
export const isFresh = (service: Service, tabId: number): boolean =>
  !service.database.get('SELECT 1 FROM game_season WHERE tab_id = ? AND season = ? LIMIT 1', [tabId, seasonOf(service)]);

const texts = ['Ranking of the month', 'Nobody has played yet. Be the first!'] as const;

/** The season's list of a game, for its page. */
export function describeSeason(service: Service, _uid: bigint, { language, game }: { language: string; game?: unknown }) {
  const tab = roomTabOf(Number(game) || 0);
  const rows = service.database.all<{ uid: bigint; points: bigint; exp: bigint; matches: bigint }>(
    'SELECT uid, points, exp, matches FROM game_season WHERE tab_id = ? AND season = ? ORDER BY points DESC, exp DESC, uid LIMIT ?',
    [tab?.id ?? 0, seasonOf(service), PLACES],
  );
  const people = peopleByUid(service, rows, ({ uid }) => uid);
  return {
    game: named(tab?.name ?? '', language),
    texts: textsIn(language, texts),
    players: rows.flatMap(({ uid, points, exp, matches }) => {
      const name = people.get(uid)?.nickname; // who has deleted their account has none
      const played = named('{n} matches', language).replace('{n}', `${matches}`);
      return name
        ? { name, picture: `/avatar/user/${uid}`, link: `ombrel://myHome?uid=${uid}`, points: Number(points), exp: Number(exp), played }
        : [];
    }),
  };
}
