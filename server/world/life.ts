import { PeerType } from '#proto/messenger/peer_pb';
import { markRead, sendMessage } from '#server/chat/messages';
import { answerOrders } from '#server/companions/life';
import { sayInRoom } from '#server/room/chat';
import { enterRoom, leaveRoom } from '#server/room/presence';
import { leaveSeat } from '#server/room/seats';
import type { Service } from '#server/service';
import { lines } from './lines';
import { createRandom, type Random } from './random';
import { roomFor, sitDown, worldRooms } from './world';

const MOMENT_MS = 2500;

/** Answers one private message that somebody wrote to a person of the world. */
function answerLetter(service: Service, random: Random): void {
  const letter = service.database.get<{ id: bigint; sender: bigint; receiver: bigint; language: string }>(
    `SELECT id, sender, receiver, language FROM message JOIN world_person ON world_person.uid = receiver
     WHERE receiver_kind = ?1 AND sender_kind = ?1 AND NOT read AND sender NOT IN (SELECT uid FROM world_person) ORDER BY id LIMIT 1`,
    [PeerType.USER],
  );
  if (!letter) return;
  const { id, sender, receiver, language } = letter;
  markRead(service, receiver, sender, id);
  sendMessage(service, {
    sender: { type: PeerType.USER, id: receiver },
    receiver: { type: PeerType.USER, id: sender },
    payload: { content: { case: 'textMessage', value: { content: random.pick(lines[language] ?? lines.en!) } } },
  });
}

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
      answerLetter(service, random);
      answerOrders(service);
    } catch (error) {
      service.log(`The world stumbled: ${error}`);
    }
  }, MOMENT_MS);
  return () => clearInterval(timer);
}
