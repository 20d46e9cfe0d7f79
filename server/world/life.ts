import { each } from '#server/base/failures';
import { createRandom, type Random } from '#server/base/random';
import type { Deed, Duty, Service, Visited } from '#server/base/service';
import { remark } from '#server/room/life/exchanges';
import { strangersIn } from '#server/room/life/visits';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { leaveSeat } from '#server/room/seats';
import { giveGift } from './gifts';
import { roomFor, sitDown, worldRooms } from './world';

const BEAT_MS = 2500;
/** In so many rooms the world's people turn to their guests at one beat. */
const MOST_VISITED = 20;

interface Person {
  uid: bigint;
  language: string;
  room_id: bigint | null;
  seat: bigint | null;
}

/** Lets one of the world's people do something: come, go, sit down, stand up, say a line or give something. */
export function liveMoment(service: Service, random = createRandom(Math.floor(Math.random() * 2 ** 31))): void {
  const { database } = service;
  const all = database.all<Person>(
    `SELECT uid, language, presence.room_id, seat.number AS seat
     FROM world_person LEFT JOIN presence USING (uid) LEFT JOIN seat USING (uid)`,
  );
  const { uid, language, room_id, seat } = random.pick(all);
  if (database.get('SELECT 1 FROM song_wish WHERE uid = ?', [uid])) return; // wants to sing, or does
  // Beside guests they have a life of their own.
  if (database.get('SELECT 1 FROM presence WHERE room_id = ? AND uid NOT IN (SELECT uid FROM world_person)', [room_id])) return;
  if (!room_id) {
    const rooms = worldRooms(service);
    enterRoom(service, rooms.find(({ owner_uid }) => owner_uid === uid) ?? roomFor(random, rooms, language), uid);
  } else if (random.chance(0.1)) {
    giveGift(service, random, room_id, uid);
  } else if (random.chance(0.55)) {
    remark(service, random, room_id);
  } else if (random.chance(0.4)) {
    // The owner stays, and as many as a room needs to be lively.
    const room = worldRooms(service).find(({ id }) => id === room_id);
    if (!room || (room.owner_uid !== uid && room.people > room.wanted)) leaveRoom(service, uid);
  } else if (seat) {
    if (random.chance(0.15)) leaveSeat(service, uid);
  } else {
    sitDown(service, room_id, uid);
  }
}

/** Rooms where somebody real is, in no order. */
function visitedRooms(service: Service): Visited[] {
  const rooms = service.database.all<{ room_id: bigint }>(
    'SELECT room_id FROM presence WHERE uid NOT IN (SELECT uid FROM world_person) GROUP BY room_id ORDER BY random() LIMIT ?',
    [MOST_VISITED],
  );
  return rooms.map(({ room_id }) => whoIsIn(service, room_id));
}

export function whoIsIn(service: Service, roomId: bigint): Visited {
  const present = service.database.all<{ uid: bigint; is_guest: bigint }>(
    'SELECT uid, uid NOT IN (SELECT uid FROM world_person) AS is_guest FROM presence WHERE room_id = ?',
    [roomId],
  );
  const those = (isGuest: boolean) => present.filter(({ is_guest }) => Boolean(is_guest) === isGuest).map(({ uid }) => uid);
  const guests = those(true);
  const strangers = strangersIn(service, roomId);
  return { roomId, guests, strangers, company: those(false).filter((uid) => !strangers.includes(uid)) };
}

/** Lets the world's people do this now, wherever it belongs. */
export function act(service: Service, deed: Deed, random: Random): void {
  if ('anywhere' in deed) deed.anywhere(service, random);
  else each(service, visitedRooms(service), (room) => deed.besideGuests(service, random, room));
}

/** Keeps the beat at which each deed has its turn, at a pace that people can follow. */
export function keepBeat({ now }: Service, deeds: readonly Deed[]): Duty[] {
  const random = createRandom(now() % 2 ** 31);
  return deeds.map((deed) => {
    let next = 0;
    return (service) => {
      if (now() < next) return;
      next = now() + BEAT_MS;
      if (random.chance(deed.chance ?? 1)) act(service, deed, random);
    };
  });
}
