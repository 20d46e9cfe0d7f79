import type { Service } from '#server/service';
import type { Random } from '#server/world/random';
import { bounds, openPacket, throwPacket } from './packets';

/** A bag now and then, while there is somebody to find it. */
const PAUSE_MS = 8 * 60_000;

/** Somebody of the world who is in this room. */
const companyIn = ({ database }: Service, roomId: bigint): bigint[] =>
  database.all<{ uid: bigint }>('SELECT uid FROM presence JOIN world_person USING (uid) WHERE room_id = ?', [roomId]).map(({ uid }) => uid);

/** The world's people leave lucky bags where guests are, and reach for those that lie there. The house pays for theirs. */
export function shareLuckyBags(service: Service, random: Random): void {
  const { database, now } = service;
  const visited = database.all<{ room_id: bigint }>(
    'SELECT DISTINCT room_id FROM presence WHERE uid NOT IN (SELECT uid FROM world_person)',
  );
  for (const { room_id: roomId } of visited) {
    const company = companyIn(service, roomId);
    if (!company.length) continue;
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
  if (visited.length && random.chance(0.005)) leaveLargeBag(service, random);
}

/** Everybody hears of this one, in whichever room they are. */
function leaveLargeBag(service: Service, random: Random): void {
  const rooms = service.database.all<{ id: bigint }>(
    "SELECT id FROM room WHERE password = '' AND owner_uid IN (SELECT uid FROM world_person)",
  );
  if (!rooms.length) return;
  const { id: roomId } = random.pick(rooms);
  const company = companyIn(service, roomId);
  if (company.length) throwPacket(service, { roomId, sender: random.pick(company), amount: bounds.broadcast, count: 50 });
}
