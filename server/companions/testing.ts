import type { Service } from '#server/base/service';
import { weekOf } from '#server/base/weeks';

/** Makes somebody a companion at once, as if their application had been accepted long ago. */
export function hire({ database }: Service, uid: bigint, collection = 'mobile_legends', price = 60): void {
  database.run('INSERT INTO companion_skill (uid, collection, price) VALUES (?, ?, ?)', [uid, collection, price]);
}

/** Gives a companion this score for the week. */
export function rate({ database, now }: Service, uid: bigint, score: number): void {
  database.run('INSERT INTO companion_standing VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET week = ?2, score = ?3', [
    uid,
    weekOf(now()),
    score,
  ]);
}
