/*
 * Gives and takes roles in a room, and silences people there or lets them speak again. Both calls
 * find out who is asking, load the room and check that person's right and rank before they write
 * to room_role or room_silence, and then tell the room. The checks for roles are made in the
 * route: setRole itself makes none, so whoever calls it has to have made them. Silencing somebody
 * also takes them out of the queues and off their seat.
 */
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import { OperateAdminOp } from '#proto/channel/settings_pb';
import { ChannelAdminRole } from '#proto/core/enums_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { quitSongQueue } from './media/songQueue';
import { tellRoom } from './news';
import { needManager, needRankOver, roleOf } from './rights';
import { type Room, roomOf } from './rooms';
import { removeFromSeat, seatsOf } from './seats';
import { quitWaiting } from './waitList';

/** Only the owner names super administrators; they name administrators. */
function needRightToName(service: Service, room: Room, uid: bigint, role: ChannelAdminRole): void {
  const own = roleOf(service, room, uid);
  // An administrator may name nobody, and a super administrator who wants to name another super
  // administrator is refused.
  const may = own === ChannelAdminRole.OWNER || (own === ChannelAdminRole.SUPER_ADMIN && role === ChannelAdminRole.ADMIN);
  if (!may) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner of the room can do this');
}

/**
 * Replaces the role and tells the room once. From administrator to super administrator the old row
 * goes, a new one comes, and the room hears addSuperAdmin without a removal before it.
 */
export function setRole(service: Service, room: Room, opUid: bigint, targetUid: bigint, role: ChannelAdminRole): void {
  // Has to be read before the row is deleted: afterwards it could not be told which role was taken
  // away.
  const before = roleOf(service, room, targetUid);
  // Naming somebody again what they already are writes nothing and tells nobody.
  if (before === role) return;
  service.database.run('DELETE FROM room_role WHERE room_id = ? AND uid = ?', [room.id, targetUid]);
  const wasSuper = before === ChannelAdminRole.SUPER_ADMIN;
  // Having no role is kept as having no row, which roleOf reads as NONE.
  if (role === ChannelAdminRole.NONE) {
    const operation = { case: wasSuper ? 'removeSuperAdmin' : 'removeAdmin', value: { opUid, targetUid } } as const;
    tellRoom(service, room.id, { case: 'channelOperateAdmin', value: { channelId: room.id, operation } });
    return;
  }
  service.database.run('INSERT INTO room_role VALUES (?, ?, ?)', [room.id, targetUid, role]);
  const value = { opUid, targetUid, targetName: userInfoOf(service, targetUid).nickname };
  const operation = { case: role === ChannelAdminRole.SUPER_ADMIN ? 'addSuperAdmin' : 'addAdmin', value } as const;
  tellRoom(service, room.id, { case: 'channelOperateAdmin', value: { channelId: room.id, operation } });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Channel.method.operateAdmin, ({ channelId, targetUid, op, role }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    // Whatever else is asked for, even OWNER, becomes ADMIN, so a room can't get a second owner
    // this way.
    const given = role === ChannelAdminRole.SUPER_ADMIN ? role : ChannelAdminRole.ADMIN;
    // For a removal the role in the request doesn't count: the person loses whichever they have.
    const wanted = op === OperateAdminOp.REMOVE ? ChannelAdminRole.NONE : given;
    // Whoever may name administrators may dismiss them; those who rank as high as the caller are refused below.
    needRightToName(service, room, uid, wanted === ChannelAdminRole.NONE ? ChannelAdminRole.ADMIN : wanted);
    // Two super administrators can't dismiss each other, as 1 < 1 fails. People pass this check
    // for themselves, so a super administrator can step down, while an administrator has already
    // been stopped above.
    needRankOver(service, room, uid, targetUid);
    // Only owners who name themselves get this far, since nobody else ranks over an owner.
    if (targetUid === room.owner_uid) throw refusal(Code.InvalidArgument, 'NO_PERMISSION', 'The owner keeps the room');
    setRole(service, room, uid, targetUid, wanted);
    return {};
  });

  router.rpc(Channel.method.operateSpeakingPermission, ({ channelId, operation }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needManager(service, room, uid);
    // A request without an operation has no list, and then nobody is changed.
    const targetUids = operation.value?.targetUidList ?? [];
    for (const target of targetUids) {
      needRankOver(service, room, uid, target);
      // For a permission this is all there is to do. For a ban it makes way for a row with the
      // present time, so that silencing somebody twice leaves one row.
      database.run('DELETE FROM room_silence WHERE room_id = ? AND uid = ?', [channelId, target]);
      if (operation.case !== 'forbidUser') continue;
      database.run('INSERT INTO room_silence VALUES (?, ?, ?)', [channelId, target, now()]);
      quitWaiting(service, channelId, target);
      quitSongQueue(service, channelId, target);
      // Looked for by person, because removeFromSeat wants the number of the seat. Who isn't
      // sitting has none, and the step is left out.
      const seat = seatsOf(service, channelId).find(({ micUid }) => micUid === target);
      if (seat) removeFromSeat(service, room, uid, seat.micId);
    }
    // The room is told once, with the whole list, after all of them have been dealt with.
    const value = { opUid: uid, targetUids };
    const told = operation.case === 'forbidUser' ? ({ case: 'forbidUser', value } as const) : ({ case: 'permitUser', value } as const);
    tellRoom(service, channelId, { case: 'channelForbidUser', value: { uid, operation: told } });
    return {};
  });
}
