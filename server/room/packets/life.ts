import type { Random } from '#server/base/random';
import type { Service, Visited } from '#server/base/service';
import { bounds, openPacket, throwPacket } from './packets';

/** A bag now and then, while there is somebody to find it. */
const PAUSE_MS = 8 * 60_000;

/** The world's people leave lucky bags where guests are, and reach for those that lie there. The house pays for theirs. */
export function shareLuckyBag(service: Service, random: Random, { roomId, company }: Visited): void {
  const { database, now } = service;
  if (!company.length) return;
  const sender = random.pick(company);
  const latest = database.get<{ id: bigint; created_at: bigint; is_over: bigint }>(
    'SELECT id, created_at, is_over FROM packet WHERE room_id = ? ORDER BY id DESC LIMIT 1',
    [roomId],
  );
  if (latest && !latest.is_over) {
    if (random.chance(0.15)) database.transaction(() => openPacket(service, latest.id, roomId, sender));
  } else if ((!latest || Number(latest.created_at) < now() - PAUSE_MS) && random.chance(0.04)) {
    throwPacket(service, { roomId, sender, amount: random.pick([66, 88, 188]), count: 3 + random.below(6) });
  }
}

/** Everybody hears of this one, in whichever room they are. */
export function leaveLargeBag(service: Service, random: Random): void {
  const { database } = service;
  if (!database.get('SELECT 1 FROM presence WHERE uid NOT IN (SELECT uid FROM world_person)')) return; // nobody to find it
  const company = database.all<{ uid: bigint; room_id: bigint }>(
    `SELECT presence.uid, room_id FROM room JOIN presence ON room_id = room.id JOIN world_person ON world_person.uid = presence.uid
     WHERE password = '' AND owner_uid IN (SELECT uid FROM world_person)`,
  );
  if (!company.length) return;
  const { uid: sender, room_id: roomId } = random.pick(company);
  throwPacket(service, { roomId, sender, amount: bounds.broadcast, count: 50 });
}
