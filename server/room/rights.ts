import { Code } from '@connectrpc/connect';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { limitPerService } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { needPerson } from '#server/profile/people';
import type { Room } from './rooms';

export function roleOf({ database }: Service, room: Room, uid: bigint): ChannelAdminRole {
  if (room.owner_uid === uid) return ChannelAdminRole.OWNER;
  const given = database.get<{ role: bigint }>('SELECT role FROM room_role WHERE room_id = ? AND uid = ?', [room.id, uid]);
  return given ? (Number(given.role) as ChannelAdminRole) : ChannelAdminRole.NONE;
}

const managing = [ChannelAdminRole.OWNER, ChannelAdminRole.SUPER_ADMIN, ChannelAdminRole.ADMIN];

export const isManager = (service: Service, room: Room, uid: bigint): boolean => managing.includes(roleOf(service, room, uid));

/** For queries: whether somebody is the person ?2, or on the same phone. Nobody evades a ban by another account. */
export const isSamePhone = (uid: string) => `(${uid} = ?2 OR EXISTS (
  SELECT 1 FROM known_device AS own JOIN known_device AS theirs USING (device_id)
  WHERE own.uid = ?2 AND theirs.uid = ${uid} AND device_id <> ''))`;

/** Whoever is banned from the chat may neither write nor talk, unless they have come to look after the room since. */
export const isSilenced = (service: Service, room: Room, uid: bigint): boolean =>
  Boolean(service.database.get(`SELECT 1 FROM room_silence WHERE room_id = ?1 AND ${isSamePhone('room_silence.uid')}`, [room.id, uid])) &&
  !isManager(service, room, uid);

export function needVoice(service: Service, room: Room, uid: bigint): void {
  if (isSilenced(service, room, uid))
    throw refusal(Code.PermissionDenied, 'SILENCED', 'Who is banned from the chat can’t talk in this room either');
}

/** Only the owner and administrators may go on. */
export function needManager(service: Service, room: Room, uid: bigint): void {
  if (!isManager(service, room, uid)) {
    throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner and administrators of the room can do this');
  }
}

/** Whether somebody stands above the other in the room: the owner, then super administrators, then administrators. */
export function ranksOver(service: Service, room: Room, uid: bigint, otherUid: bigint): boolean {
  const rank = (of: bigint) => [...managing, ChannelAdminRole.NONE].indexOf(roleOf(service, room, of));
  return rank(uid) < rank(otherUid);
}

/** Nobody does to others what only those above them may. */
export function needRankOver(service: Service, room: Room, uid: bigint, otherUid: bigint): void {
  needPerson(service, otherUid);
  if (uid !== otherUid && !ranksOver(service, room, uid, otherUid)) {
    throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'This person looks after the room as well');
  }
}

export const isInRoom = ({ database }: Service, uid: bigint, roomId: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM presence WHERE uid = ? AND room_id = ?', [uid, roomId]));

/** Only who is in the room may go on. */
export function needPresence(service: Service, roomId: bigint, uid: bigint): void {
  if (!isInRoom(service, uid, roomId)) throw refusal(Code.FailedPrecondition, 'NOT_IN_CHANNEL', 'Please enter the room first');
}

/** Who has left meanwhile can't be brought onto a seat or a stage. */
export function needGuest(service: Service, roomId: bigint, uid: bigint): void {
  if (!isInRoom(service, uid, roomId)) throw refusal(Code.FailedPrecondition, 'NOT_IN_CHANNEL', 'This person is not here any more');
}

/** Nothing that the two teams stand on may change while they play. */
export function needNoPk({ database }: Service, roomId: bigint, text: string): void {
  if (database.get('SELECT 1 FROM room_pk WHERE ? IN (room_id, other_room_id) AND NOT is_over', [roomId])) {
    throw refusal(Code.FailedPrecondition, 'PK_IN_PROGRESS', text);
  }
}

/** All in a room are told of what somebody does there: more than fingers can do in a minute is refused. */
const deedsAMinute = limitPerService(100, 1);

/** Asked by whatever any guest can do again and again, and everybody hears of. */
export const countDeed = (service: Service, uid: bigint): void => deedsAMinute(service).count(`${uid}`);
