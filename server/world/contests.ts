import { canHoldPk } from '#core/pkSides';
import { MicMode } from '#proto/core/enums_pb';
import type { Random } from '#server/base/random';
import type { Service } from '#server/base/service';
import { begin, isFree } from '#server/room/battles/battles';
import { startPk } from '#server/room/pk';
import { giveGift, SMALL_GIFT } from './gifts';

const LENGTH_SECONDS = 300;
const PAUSE_MS = 120_000;

interface Party {
  id: bigint;
  owner_uid: bigint;
  seats: bigint;
}

/** The open parties of the world's people that play no PK, the liveliest first. */
const idleParties = ({ database }: Service): Party[] =>
  database.all<Party>(
    `SELECT room.id, owner_uid, (SELECT count(*) FROM seat WHERE room_id = room.id) AS seats
     FROM room JOIN presence ON presence.room_id = room.id AND presence.uid = owner_uid
     WHERE owner_uid IN (SELECT uid FROM world_person) AND password = '' AND mic_mode = ? AND ${isFree('room.id')}
     ORDER BY (SELECT count(uid) FROM seat WHERE room_id = room.id) DESC, room.id LIMIT 8`,
    [MicMode.ENTERTAINMENT_MODE],
  );

/** Where two play against each other, those of the world's people who are there take part; in rooms of real people these decide. */
function giveForContests(service: Service, random: Random): void {
  const giver = service.database.get<{ uid: bigint; room_id: bigint; is_of_world: bigint }>(
    `SELECT uid, presence.room_id, NOT EXISTS (SELECT 1 FROM room WHERE room.id IN (room_pk.room_id, other_room_id)
       AND owner_uid NOT IN (SELECT uid FROM world_person)) AS is_of_world
     FROM room_pk JOIN presence ON presence.room_id IN (room_pk.room_id, other_room_id)
     WHERE NOT is_over AND uid IN (SELECT uid FROM world_person) ORDER BY random() LIMIT 1`,
  );
  if (giver && random.chance(0.3)) giveGift(service, random, giver.room_id, giver.uid, giver.is_of_world ? undefined : SMALL_GIFT);
}

/** There is nearly always a PK of the world's people to look at: between seats and between rooms in turn. */
export function playContests(service: Service, random: Random): void {
  const { database, now } = service;
  giveForContests(service, random);
  const last = database.get<{ ends_at: bigint; other_room_id: bigint | null }>(
    'SELECT ends_at, other_room_id FROM room_pk WHERE started_by IN (SELECT uid FROM world_person) ORDER BY id DESC LIMIT 1',
  );
  if (last && Number(last.ends_at) + PAUSE_MS > now()) return;
  const parties = idleParties(service);
  const party = parties.find(({ seats }) => canHoldPk(Number(seats)));
  const [one, other] = parties;
  if (last && !last.other_room_id && one && other) {
    begin(service, { room_id: one.id, other_room_id: other.id, by_uid: one.owner_uid });
  } else if (party) {
    startPk(service, party.id, party.owner_uid, LENGTH_SECONDS);
  }
}
