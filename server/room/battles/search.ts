import { timestampFromMs } from '@bufbuild/protobuf/wkt';
import { MicMode } from '#proto/core/enums_pb';
import { PkEventSchema } from '#proto/topic_channel/pk_pb';
import { each } from '#server/base/failures';
import type { Service } from '#server/base/service';
import { needManager, needNoPk } from '../rights';
import { needFeature } from '../rooms';
import { type BattleEvent, begin, isFree, presentRoomOf } from './battles';

interface Search {
  room_id: bigint;
  by_uid: bigint;
  since: bigint;
}

const SEARCH_MS = 60_000;
/** So long another room that looks for an opponent is waited for; then one of the world's rooms comes forward. */
const ALONE_MS = 5_000;

const tell = (service: Service, roomId: bigint, event: BattleEvent) =>
  service.pushToRoom(roomId, PkEventSchema, { ts: timestampFromMs(service.now()), event });

const endOf = ({ since }: Search) => ({ expireAt: timestampFromMs(Number(since) + SEARCH_MS) });

const searchOf = ({ database }: Service, roomId: bigint) => database.get<Search>('SELECT * FROM battle_search WHERE room_id = ?', [roomId]);

/** What somebody who comes in has to know of the search that goes on. */
export function searchInfoOf(service: Service, roomId: bigint) {
  const search = searchOf(service, roomId);
  return { isMatchingPk: search !== undefined, pkMatchInfo: search && endOf(search) };
}

/** Looks for a room that wants to play against the caller's. */
export function searchOpponent(service: Service, uid: bigint) {
  const room = presentRoomOf(service, uid);
  needManager(service, room, uid);
  needFeature(room, 'pk');
  needNoPk(service, room.id, 'Another PK is in progress');
  service.database.run('INSERT INTO battle_search VALUES (?, ?, ?) ON CONFLICT DO NOTHING', [room.id, uid, service.now()]);
  tell(service, room.id, { case: 'pkStartMatching', value: endOf(searchOf(service, room.id)!) });
  return {};
}

export function stopSearching(service: Service, uid: bigint) {
  const room = presentRoomOf(service, uid);
  needManager(service, room, uid);
  end(service, room.id);
  return {};
}

function end(service: Service, roomId: bigint): void {
  service.database.run('DELETE FROM battle_search WHERE room_id = ?', [roomId]);
  tell(service, roomId, { case: 'pkStopMatching', value: {} });
}

/** Brings together who looks for an opponent. */
export function matchRooms(service: Service): void {
  const { database, now } = service;
  const vain = database.all<Search>(
    `SELECT * FROM battle_search WHERE since < ? OR NOT ${isFree('battle_search.room_id')}
       OR NOT EXISTS (SELECT 1 FROM presence JOIN room ON room.id = room_id WHERE room_id = battle_search.room_id AND mic_mode = ?)`,
    [now() - SEARCH_MS, MicMode.ENTERTAINMENT_MODE],
  );
  each(service, vain, ({ room_id }) => end(service, room_id));

  const [first, second] = database.all<Search>('SELECT * FROM battle_search ORDER BY since LIMIT 2');
  if (!first) return;
  const other = second ?? (Number(first.since) <= now() - ALONE_MS ? roomOfWorld(service) : undefined);
  if (other) begin(service, { ...first, other_room_id: other.room_id, isRanked: true });
}

/** An open party of the world's people that has nothing else to do. */
const roomOfWorld = ({ database }: Service) =>
  database.get<{ room_id: bigint }>(
    `SELECT room.id AS room_id FROM room JOIN presence ON presence.room_id = room.id AND uid = owner_uid
     WHERE owner_uid IN (SELECT uid FROM world_person) AND password = '' AND mic_mode = ? AND ${isFree('room.id')} ORDER BY random() LIMIT 1`,
    [MicMode.ENTERTAINMENT_MODE],
  );
