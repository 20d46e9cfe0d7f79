/*
 * Works out which labels a companion has earned from their served orders, their followers and
 * their standing in the ranked game. Nothing is stored, so a label goes again once its condition
 * no longer holds.
 */
import { Gender } from '#proto/core/enums_pb';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { RANKED_GAME } from '#server/profile/tags';
import { isServed } from './orders';
import { standingIn } from './ranks';

const MANY_GAMES = 50;
const MANY_REVIEWS = 10;
const GREAT_STARS = 4.5;
/** So many different customers have to say it. */
const AGREEING = 3;
const MANY_FANS = 50;
const HIGH_RANKS = 3;

interface Career {
  games: bigint;
  reviews: bigint;
  points: bigint;
  voice: bigint;
  friendly: bigint;
}

/** The labels that somebody has earned as a companion. Their names are the same in every language. */
export function labelsOf(service: Service, uid: bigint): string[] {
  // The quotes belong to the pattern, so a longer entry that merely contains the word doesn't
  // match. CASE without ELSE gives NULL, which count skips.
  const said = (phrase: string) => `count(DISTINCT CASE WHEN comments LIKE '%"${phrase}"%' THEN uid END)`;
  // An aggregate without GROUP BY yields one row even for somebody without orders, hence the
  // assertion at the end.
  const { games, reviews, points, voice, friendly } = service.database.get<Career>(
    `SELECT coalesce(sum(times), 0) AS games, count(evaluated_at) AS reviews, coalesce(sum(score_skill + score_attitude), 0) AS points,
       ${said('voice')} AS voice, ${said('friendly')} AS friendly
     FROM companion_order WHERE companion_uid = ? AND ${isServed}`,
    [uid],
  )!;
  // The inner LIMIT stops counting at MANY_FANS, so fans can reach that number but not exceed it.
  const { fans } = service.database.get<{ fans: bigint }>(
    'SELECT count(*) AS fans FROM (SELECT 1 FROM follow WHERE target = ? AND NOT ended LIMIT ?)',
    [uid, MANY_FANS],
  )!;
  const { below = HIGH_RANKS, power } = standingIn(service, uid, RANKED_GAME);
  const gender = fans >= MANY_FANS ? Number(userInfoOf(service, uid).gender) : undefined;
  // Each review adds two scores: ten reviews with 9 and 9 make 180 points, and 180 / 10 / 4 is
  // 4.5, just enough for Star.
  const earned = {
    Star: reviews >= MANY_REVIEWS && Number(points) / Number(reviews) / 4 >= GREAT_STARS,
    Esport: power > 0 && below < HIGH_RANKS,
    Senior: games >= MANY_GAMES,
    Imut: friendly >= AGREEING,
    Ganteng: gender === Gender.MALE,
    'Cewe Cantik': gender === Gender.FEMALE,
    'Suara bagus': voice >= AGREEING,
  };
  return Object.entries(earned).flatMap(([name, isEarned]) => (isEarned ? name : []));
}
