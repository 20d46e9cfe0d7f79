import type { Service } from '#server/base/service';
import { dayOf } from '#server/base/weeks';

const HOUR_MS = 3_600_000;
/** The first day of all was a Thursday. */
const FIRST_MONDAY = 4;

export const hourOf = (at: number): number => Math.floor(at / HOUR_MS);
/** The day on which the week began */
export const mondayOf = (at: number): number => dayOf(at) - ((dayOf(at) - FIRST_MONDAY) % 7);

/** Adds up what is given as it is given: rankings are asked for all the time, however many gifts there are. */
export function addUp({ database, now }: Service, roomId: bigint | undefined, sender: bigint, receiver: bigint, coins: number): void {
  const [hour, day] = [hourOf(now()), dayOf(now())];
  const more = 'ON CONFLICT DO UPDATE SET given = given + excluded.given, received = received + excluded.received';
  if (roomId)
    database.run('INSERT INTO room_hour VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET coins = coins + excluded.coins', [hour, roomId, coins]);
  for (const [uid, given, received] of [
    [sender, coins, 0],
    [receiver, 0, coins],
  ] as const) {
    database.run(`INSERT INTO person_day VALUES (?, ?, ?, ?) ${more}`, [day, uid, given, received]);
    if (roomId) database.run(`INSERT INTO room_day VALUES (?, ?, ?, ?, ?) ${more}`, [roomId, day, uid, given, received]);
  }
}

type Side = 'given' | 'received';

/** Those who gave in a room since a day, or who were given something there: the most first. */
export const roomRanking = ({ database }: Service, roomId: bigint, sinceDay: number, by: Side, most: number) =>
  database.all<{ uid: bigint; nickname: string; gender: bigint; coins: bigint }>(
    `SELECT uid, nickname, gender, sum(${by}) AS coins FROM room_day JOIN profile USING (uid)
     WHERE room_id = ? AND day >= ? AND nickname <> '' GROUP BY uid HAVING coins > 0 ORDER BY coins DESC, uid LIMIT ?`,
    [roomId, sinceDay, most],
  );

/** All that was given in a room since a day, in coins */
export const roomTotal = ({ database }: Service, roomId: bigint, sinceDay: number): bigint =>
  database.get<{ total: bigint }>('SELECT coalesce(sum(given), 0) AS total FROM room_day WHERE room_id = ? AND day >= ?', [
    roomId,
    sinceDay,
  ])!.total;

/** What one person gave in a room since a day, or was given there */
export const personTotal = ({ database }: Service, roomId: bigint, sinceDay: number, by: Side, uid: bigint): bigint =>
  database.get<{ total: bigint }>(`SELECT coalesce(sum(${by}), 0) AS total FROM room_day WHERE room_id = ? AND day >= ? AND uid = ?`, [
    roomId,
    sinceDay,
    uid,
  ])!.total;
