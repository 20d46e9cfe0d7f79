import { sayInRoom } from '#server/room/chat';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { leaveSeat } from '#server/room/seats';
import type { Service } from '#server/service';
import { lines } from './lines';
import { createRandom } from './random';
import { roomFor, sitDown, worldRooms } from './world';

const MOMENT_MS = 2500;

interface Person {
  uid: bigint;
  country: string;
  language: string;
  room_id: bigint | null;
  seat: bigint | null;
}

/** Lets one of the world's people do something: come, go, sit down, stand up or say a line. */
export function liveMoment(service: Service, random = createRandom(Math.floor(Math.random() * 2 ** 31))): void {
  const { database } = service;
  const all = database.all<Person>(
    `SELECT uid, country, world_person.language, presence.room_id, seat.number AS seat
     FROM world_person JOIN profile USING (uid) LEFT JOIN presence USING (uid) LEFT JOIN seat USING (uid)`,
  );
  const { uid, country, language, room_id, seat } = random.pick(all);
  if (!room_id) {
    enterRoom(service, roomFor(random, worldRooms(service), country), uid);
  } else if (random.chance(0.55)) {
    sayInRoom(service, room_id, uid, { content: { case: 'text', value: { message: random.pick(lines[language] ?? lines.en!) } } });
  } else if (random.chance(0.4)) {
    // The owner stays, so that no room stands empty for long.
    if (!database.get('SELECT 1 FROM room WHERE owner_uid = ?', [uid])) leaveRoom(service, uid);
  } else if (seat) {
    if (random.chance(0.5)) leaveSeat(service, uid);
  } else {
    sitDown(service, room_id, uid);
  }
}

/** Keeps the world alive until the returned function is called. */
export function startLife(service: Service): () => void {
  const random = createRandom(service.now() % 2 ** 31);
  const timer = setInterval(() => {
    try {
      liveMoment(service, random);
    } catch (error) {
      service.log(`The world stumbled: ${error}`);
    }
  }, MOMENT_MS);
  return () => clearInterval(timer);
}
