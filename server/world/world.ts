import { ConnectError } from '@connectrpc/connect';
import { MicMode } from '#proto/core/enums_pb';
import type { Tables } from '#server/base/database';
import { createRandom, type Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { enterRoom } from '#server/room/presence';
import { type Room, roomOf } from '#server/room/rooms';
import { takeSeat } from '#server/room/seats';
import { offerRoomGames } from './companions';
import { joinGame } from './gameCards';
import { activities } from './rooms';

export const worldTables: Tables = {
  area: 'world',
  steps: { 1: 'CREATE TABLE world_person (uid INTEGER PRIMARY KEY REFERENCES account, language TEXT NOT NULL) STRICT' },
};

/** A room of the world with how many are there, and how many should be. */
export interface WorldRoom extends Room {
  language: string;
  people: bigint;
  wanted: bigint;
}

const FULL = 7n;

/** The one that home shows first is to be the liveliest. */
export const worldRooms = ({ database }: Service): WorldRoom[] =>
  database.all<WorldRoom>(
    `SELECT room.*, language, (SELECT count(*) FROM presence WHERE room_id = room.id) AS people,
       iif(id IN (SELECT room_id FROM room_activity), 6, 3) AS wanted
     FROM room JOIN world_person ON owner_uid = uid ORDER BY id`,
  );

/** Where somebody of the world goes: to their own language as a rule, and to the fewest people there. */
export function roomFor(random: Random, rooms: readonly WorldRoom[], language: string): WorldRoom {
  const open = rooms.filter(({ people }) => people < FULL);
  const near = open.filter((room) => room.language === language);
  const short = open.filter(({ people, wanted }) => people < wanted);
  const choice = [random.chance(0.3) ? short : near, near, open, rooms].find(({ length }) => length)!;
  const missing = ({ people, wanted }: WorldRoom) => Number(wanted - people);
  const most = Math.max(...choice.map(missing));
  return random.pick(choice.filter((room) => missing(room) === most));
}

/** Tells what is on tonight, also in a world that was made when there was less. */
function announceActivities({ database }: Service): void {
  for (const [host, theme, time, colours] of activities)
    database.run(
      `INSERT OR IGNORE INTO room_activity SELECT room.id, ?2, ?3, ?4 FROM room
         JOIN profile ON profile.uid = owner_uid JOIN world_person ON world_person.uid = owner_uid
       WHERE nickname = ?1 ORDER BY room.id LIMIT 1`,
      [host, theme, time, JSON.stringify(colours)],
    );
}

/** Brings the world's people into the rooms. Whoever was in one when the service stopped is still there. */
export function fillRooms(service: Service): void {
  const { database } = service;
  const random = createRandom(2);
  database.transaction(() => {
    announceActivities(service);
    offerRoomGames(service);
    const rooms = worldRooms(service);
    const comeIn = (room: WorldRoom, uid: bigint) => {
      enterRoom(service, room, uid);
      room.people++;
    };
    const isSomewhere = new Set(database.all<{ uid: bigint }>('SELECT uid FROM presence').map(({ uid }) => uid));
    for (const room of rooms) {
      if (isSomewhere.has(room.owner_uid)) continue;
      comeIn(room, room.owner_uid);
      sitDown(service, room.id, room.owner_uid);
    }
    const others = database.all<{ uid: bigint; language: string }>(
      'SELECT uid, language FROM world_person WHERE uid NOT IN (SELECT owner_uid FROM room UNION SELECT uid FROM presence) ORDER BY uid',
    );
    for (const { uid, language } of others) {
      if (random.chance(0.1)) continue;
      const room = roomFor(random, rooms, language);
      comeIn(room, uid);
      if (random.chance(0.9)) sitDown(service, room.id, uid);
    }
  });
}

/** Takes a free seat if there is one. Where seats are given, the owner gives it; where people sing, only who sings sits. */
export function sitDown(service: Service, roomId: bigint, uid: bigint): void {
  try {
    const room = roomOf(service, roomId);
    const { owner_uid, mic_mode } = room;
    if (Number(mic_mode) === MicMode.KTV_MODE) return;
    joinGame(service, room, uid);
    takeSeat(service, roomId, uid, Number(mic_mode) === MicMode.LOBBY_MODE ? { byUid: owner_uid } : {});
  } catch (error) {
    if (!(error instanceof ConnectError)) throw error;
  }
}
