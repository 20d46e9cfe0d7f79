import type { Service } from '#server/base/service';
import { spokenIn } from '#server/configuration/names';
import { fits } from '#server/configuration/secondaryTabs';
import { type OpenRoom, openRooms } from './openRooms';

export const LONGEST_LIST = 1000;

/** Which rooms belong to a list, and in what order. */
export interface Choice {
  /** The caller's own lists also hold rooms that are empty, locked or off the public lists. */
  own?: 'favourite' | 'visited';
  tabs?: readonly number[];
  secondaryTabs?: readonly number[];
  country?: string;
  newestFirst?: boolean;
  /** The reader's, such as "pt-BR": rooms where it is spoken come first. */
  language?: string;
}

/** The ids of the chosen rooms: where friends are, where company is looked for, then the reader's language, then where people are. */
export function chooseRooms(service: Service, uid: bigint, choice: Choice): bigint[] {
  const { tabs = [], secondaryTabs = [], country } = choice;
  const rooms = choice.own ? ownRooms(service, uid, choice.own) : publicRooms(service, uid, choice);
  return rooms
    .filter((room) => (!tabs.length || tabs.includes(Number(room.tab_id))) && (!country || room.country === country))
    .filter((room) => fits(JSON.parse(room.secondary_tab_ids), secondaryTabs))
    .slice(0, LONGEST_LIST)
    .map((room) => room.id);
}

/** Those of the reader's own lists */
function ownRooms({ database }: Service, uid: bigint, own: 'favourite' | 'visited') {
  const { table, order } = {
    favourite: { table: 'room_favourite', order: 'EXISTS (SELECT 1 FROM presence WHERE room_id = id) DESC, added_at DESC' },
    visited: { table: 'room_visit', order: 'visited_at DESC' },
  }[own];
  return database.all<Pick<OpenRoom, 'id' | 'tab_id' | 'secondary_tab_ids' | 'country'>>(
    `SELECT id, tab_id, secondary_tab_ids, country FROM ${table} JOIN room ON id = room_id
     WHERE uid = ?1 AND owner_uid NOT IN (SELECT other FROM apart WHERE apart.uid = ?1) ORDER BY ${order}, id LIMIT ${LONGEST_LIST}`,
    [uid],
  );
}

function publicRooms(service: Service, uid: bigint, { newestFirst, language }: Choice): OpenRoom[] {
  const { database, now } = service;
  const idsIn = (sql: string, ...values: readonly number[]) =>
    new Set(database.all<{ id: bigint }>(sql, [uid, ...values]).map(({ id }) => id));
  const apart = idsIn('SELECT other AS id FROM apart WHERE uid = ?');
  const closed = idsIn('SELECT room_id AS id FROM room_ban WHERE uid = ? AND until > ?', now());
  const rooms = openRooms(service).filter((room) => !apart.has(room.owner_uid) && !closed.has(room.id));
  if (newestFirst) return rooms.sort((one, other) => Number(other.created_at - one.created_at));

  const withFriends = idsIn(
    `SELECT room_id AS id FROM follow AS mine JOIN presence ON presence.uid = mine.target
     JOIN follow AS theirs ON theirs.uid = mine.target AND theirs.target = mine.uid
     WHERE mine.uid = ? AND NOT mine.ended AND NOT theirs.ended`,
  );
  const home = database.get<{ country: string }>('SELECT country FROM profile WHERE uid = ?', [uid])?.country;
  const spoken = language && spokenIn(language);
  /** What counts more outweighs all that counts less. */
  const weightOf = (room: OpenRoom) =>
    (withFriends.has(room.id) ? 4e9 : 0) +
    (room.is_published ? 2e9 : 0) +
    (room.language === spoken ? 1e9 : 0) +
    Number(room.people) +
    (room.country === home ? 2 : 0);
  const weights = new Map(rooms.map((room) => [room, weightOf(room)]));
  return rooms.sort((one, other) => weights.get(other)! - weights.get(one)!);
}
