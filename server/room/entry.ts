/*
 * Decides who may enter a room: needEntry returns for those who may and throws a refusal with a
 * reason for the others. It goes from the strongest grounds to the weakest, so a block outweighs
 * an invitation, an invitation lifts a ban, and the password comes last. Bans are rows in room_ban
 * that count for every account on the same phone.
 */
import { Code } from '@connectrpc/connect';
import type { QuickJoinChannelReq } from '#proto/channel/joining_pb';
import { ChannelType } from '#proto/core/enums_pb';
import type { Limit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { meetsIn } from '#server/championship/teams';
import { hasCalledInto } from '#server/chat/invitations';
import { isAwaitedIn } from '#server/companions/quickOrders';
import { blocks, needNoBlock } from '#server/contacts/follows';
import { mayFollowIntoRoom } from '#server/profile/privacy';
import { opensRoom } from './entryKeys';
import { isInRoom, isManager, isSamePhone } from './rights';
import type { Room } from './rooms';

/** So long somebody stays out who was put out. */
export const BAN_SECONDS = 3600;

/**
 * Stores the end, not the start: needEntry subtracts BAN_SECONDS to learn when the person was put
 * out, so both places must use the same length.
 */
export function ban({ database, now }: Service, roomId: bigint, uid: bigint): void {
  database.run('INSERT OR REPLACE INTO room_ban VALUES (?, ?, ?)', [roomId, uid, now() + BAN_SECONDS * 1000]);
}

const banOf = ({ database }: Service, roomId: bigint, uid: bigint) =>
  database.get<{ until: bigint }>(
    `SELECT until FROM room_ban WHERE room_id = ?1 AND ${isSamePhone('room_ban.uid')} ORDER BY until DESC LIMIT 1`,
    [roomId, uid],
  );

/** Who follows somebody into a room must be welcome to, unless that person has called them there. */
function needLeaveToFollow(service: Service, room: Room, uid: bigint, followed: bigint): void {
  // Following matters only while the followed person is in this very room; otherwise the request
  // is treated like any other entry.
  if (!followed || !isInRoom(service, followed, room.id) || hasCalledInto(service, room.id, followed, uid)) return;
  if (!mayFollowIntoRoom(service, followed, uid))
    throw refusal(Code.PermissionDenied, 'FOLLOW_REFUSED', 'This person doesn’t want to be followed into rooms');
}

function needPassword(room: Room, uid: bigint, password: string, guesses: Limit): void {
  if (!password) throw refusal(Code.FailedPrecondition, 'CHANNEL_LOCKED', 'This room needs a password');
  // Counted before the comparison, so that even the right password is refused after too many
  // tries. Success wipes the count.
  guesses.count(String(uid));
  if (password !== room.password) throw refusal(Code.FailedPrecondition, 'CHANNEL_LOCKED', 'The password is wrong');
  guesses.forget(String(uid));
}

/** Only who may come in goes on; all others learn why not. */
export function needEntry(service: Service, room: Room, uid: bigint, request: QuickJoinChannelReq, guesses: Limit): void {
  const { database, now } = service;
  const { password, shortLivedToken, inviterUid, followUid } = request;
  // Who is already inside may join again, say after a reload, without being asked for anything.
  if (room.owner_uid === uid || isInRoom(service, uid, room.id)) return;
  if (blocks(service, room.owner_uid, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'The owner of this room doesn’t let you in');
  if (inviterUid) needNoBlock(service, uid, inviterUid);
  const latestBan = banOf(service, room.id, uid);
  const isBanned = latestBan !== undefined && latestBan.until > now();
  // Team members who are banned skip this branch, as otherwise their team would let them straight
  // back in.
  if (Number(room.type) === ChannelType.COMPETITION && !isBanned) {
    if (meetsIn(service, uid, room.id)) return;
    throw refusal(Code.PermissionDenied, 'NOT_IN_TEAM', 'This room is only for its team');
  }
  needLeaveToFollow(service, room, uid, followUid);
  if (!isBanned && !room.password) return;

  // Who was put out may be invited again by those who look after the room. What was sent before, or before the latest
  // password, opens nothing any more.
  const after = Math.max(latestBan ? Number(latestBan.until) - BAN_SECONDS * 1000 : 0, Number(room.password_at));
  // Without a ban anybody's invitation will do; with one, only a manager's.
  const mayInvite = (by: bigint) => !isBanned || isManager(service, room, by);
  const isInvited =
    (shortLivedToken && opensRoom(service, room.id, shortLivedToken, after, mayInvite)) ||
    [inviterUid, room.owner_uid].some((by) => by && mayInvite(by) && hasCalledInto(service, room.id, by, uid, after));
  if (isInvited) {
    // Deletes by phone, as banOf searches by phone: a row left for another account would keep the
    // person out.
    if (isBanned) database.run(`DELETE FROM room_ban WHERE room_id = ?1 AND ${isSamePhone('room_ban.uid')}`, [room.id, uid]);
    return;
  }
  if (isBanned) throw refusal(Code.PermissionDenied, 'KICKED_OUT', 'You were put out of this room, please come back later');
  if (!isAwaitedIn(service, room.id, uid)) needPassword(room, uid, password, guesses);
}
