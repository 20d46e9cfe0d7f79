/*
 * Ranks people by the companion games they finished within a week and pays the first three once
 * that week is over. Both the page and the payout read the same query, so what is shown during the
 * week follows the order used for paying. The page looks at the running week, the payout at the
 * one before it.
 */
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { WEEK_MS, weekOf } from '#server/base/weeks';
import { textsIn } from '#server/configuration/names';
import { peopleByUid } from '#server/profile/people';
import { moveCoins } from '#server/wallet/wallet';
import { isServed } from './orders';

/** The crystals for those who play most with companions within a week: 2010 in all */
const prizes = [1000, 600, 410];
const SHOWN = 50;

interface Standing {
  uid: bigint;
  games: bigint;
}

/**
 * The end is exclusive, so an order on the boundary belongs to the next week alone. With equal
 * games, whoever finished their last order earlier comes first, then the lower uid.
 */
const standingsIn = ({ database }: Service, start: number, most: number): Standing[] =>
  database.all<Standing>(
    `SELECT uid, sum(times) AS games FROM companion_order WHERE ended_at >= ? AND ended_at < ? AND ${isServed}
     GROUP BY uid ORDER BY games DESC, max(ended_at), uid LIMIT ?`,
    [start, start + WEEK_MS, most],
  );

const texts = [
  'Playmates of the week',
  'Who plays most with playmates from Monday to Sunday shares 2010 crystals.',
  'Nobody has played yet. Be the first!',
  'Find a playmate',
] as const;

/** Who has played how much with companions this week, and what the best will get. */
export function describePlaymateWeek(service: Service, _uid: bigint, { language }: { language: string }) {
  const standings = standingsIn(service, weekOf(service.now()), SHOWN);
  const people = peopleByUid(service, standings, ({ uid }) => uid);
  return {
    texts: textsIn(language, texts),
    list: standings.flatMap(({ uid, games }, place) => {
      const name = people.get(uid)?.nickname;
      const link = `ombrel://myHome?uid=${uid}`;
      // Somebody without a nickname is left out, but places are counted before that: if the second
      // is missing, the third still shows 410.
      return name ? { name, picture: `/avatar/user/${uid}`, link, games: Number(games), prize: prizes[place] ?? 0 } : [];
    }),
  };
}

/** Once a week is over, those who have played most get their prize. */
export function payBestPlaymates(service: Service): void {
  const { database, now } = service;
  const week = weekOf(now()) - WEEK_MS;
  // A row marks a week as settled, even one in which nobody played, which makes repeated calls
  // harmless.
  if (database.get('SELECT 1 FROM companion_week WHERE begins_at = ?', [week])) return;
  database.transaction(() => {
    // The mark and the payments share one transaction, so a rollback takes back both.
    database.run('INSERT INTO companion_week VALUES (?, ?)', [week, now()]);
    each(service, standingsIn(service, week, prizes.length).entries(), ([place, { uid }]) => {
      const reason = `playmates ${week}`;
      moveCoins(service, { requestId: `${reason} ${uid}`, to: uid, amount: prizes[place]!, currency: 'amethyst', reason });
    });
  });
}
