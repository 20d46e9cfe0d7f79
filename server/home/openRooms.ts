import type { Database } from '#server/base/database';
import type { Service } from '#server/base/service';
import { hidingOwners } from '#server/profile/privacy';

export interface OpenRoom {
  id: bigint;
  owner_uid: bigint;
  tab_id: bigint;
  secondary_tab_ids: string;
  country: string;
  created_at: bigint;
  people: bigint;
  /** The owner's */
  language: string;
  /** Its owner looks for company at this moment. */
  is_published: bigint;
}

/** With so many rooms, everybody may see a list that is a second old: it takes longer to gather than to read. */
const MANY = 200;
const KEPT_MS = 1000;
const kept = new WeakMap<Database, { at: number; rooms: readonly OpenRoom[] }>();

/** The rooms that anybody can find, and what all readers see alike of them. */
export function openRooms({ database, now }: Service): readonly OpenRoom[] {
  const known = kept.get(database);
  if (known && Math.abs(now() - known.at) < KEPT_MS) return known.rooms;
  const rooms = database.all<OpenRoom>(
    `SELECT id, owner_uid, tab_id, secondary_tab_ids, country, created_at, people,
       (SELECT language FROM profile WHERE uid = owner_uid) AS language,
       EXISTS (SELECT 1 FROM room_publication WHERE room_id = id AND until > unixepoch() * 1000) AS is_published
     FROM (SELECT room_id, count(*) AS people FROM presence GROUP BY room_id) CROSS JOIN room ON id = room_id
     WHERE password = '' AND id NOT IN (SELECT room_id FROM room_unlisted) AND owner_uid NOT IN ${hidingOwners}
     ORDER BY id`,
  );
  if (rooms.length > MANY) kept.set(database, { at: now(), rooms });
  return rooms;
}
