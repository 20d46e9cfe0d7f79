import type { Service } from '#server/service';

/** Makes somebody a companion at once, as if their application had been accepted long ago. */
export function hire({ database }: Service, uid: bigint, collection = 'mobile_legends', price = 60): void {
  database.run('INSERT INTO companion_skill (uid, collection, price) VALUES (?, ?, ?)', [uid, collection, price]);
}
