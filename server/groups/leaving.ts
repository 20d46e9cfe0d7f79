/*
 * Ends memberships, when people leave, are put out or lose their account, or when a whole group is
 * disbanded. The row stays with gone = 1 instead of being deleted. The first three ways pass
 * through letGo, which checks no rights, so a route has to do that before calling it; disbanding
 * marks all rows at once.
 */
import { Code } from '@connectrpc/connect';
import { MemberRole } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import { GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { changeGroup, groupInfoOf } from './groupInfo';
import { groupOf, membersOf, needGroupManager, needGroupOwner, needMember, standsAbove } from './groups';
import { noteInGroup, tellDecision } from './notes';

/** Takes people out of a group, and tells them and those who stay. */
export function letGo(service: Service, groupId: bigint, uids: readonly bigint[], by: bigint): void {
  const { database, now } = service;
  database.transaction(() => {
    for (const uid of uids) {
      // Whoever acts on themselves leaves; anybody else in the list is put out. This decides the
      // notice, the push and removed_at, which is 0 after leaving and the time after a removal.
      const left = uid === by;
      database.run('UPDATE group_member SET gone = 1, role = 0, removed_at = ? WHERE group_id = ? AND uid = ?', [
        left ? 0 : now(),
        groupId,
        uid,
      ]);
      noteInGroup(service, groupId, {
        type: left ? Notice.MESSAGE_EXIT : Notice.MESSAGE_KICKED_OUT,
        operator: by,
        target: uid,
        text: left ? 'group_notice_left' : 'group_notice_removed',
        targetText: left ? undefined : 'group_notice_removed_you',
        gone: left ? [] : [uid],
      });
      if (!left) tellDecision(service, groupId, uid, { type: PushType.PUSH_TYPE_SYSTEM, by, text: 'You were removed from the group' });
    }
    // Comes once, after all rows are marked, and changes no field such as the owner. The group is
    // read again after it, so that the pushes below carry the new state.
    changeGroup(service, groupId, {}, uids);
    const group = groupOf(service, groupId);
    for (const uid of uids) {
      const value = { groupInfoUpdate: groupInfoOf(service, group, uid) };
      service.pushToUser(uid, PushMessageSchema, { event: { case: 'dropOutFromGroup', value } });
    }
  });
}

/** Who takes over from an owner: the administrator or member who has been there longest, before people of the world. */
const heirOf = ({ database }: Service, groupId: bigint) =>
  database.get<{ uid: bigint }>(
    `SELECT uid FROM group_member WHERE group_id = ? AND NOT gone
     ORDER BY uid IN (SELECT uid FROM world_person), role <> ?, joined_at LIMIT 1`,
    [groupId, MemberRole.ROLE_MANAGER],
  );

/** A group goes on without its owner, as long as there is anybody else. */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  for (const table of ['group_application', 'group_invitation', 'group_link', 'group_check_in'])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
  database.run('DELETE FROM group_invitation WHERE inviter = ?', [uid]);
  // Has to be read before anybody is let go: letGo sets gone, and the query would then miss these
  // groups.
  const joined = database.all<{ id: bigint; owner: bigint }>(
    'SELECT id, owner FROM group_member JOIN chat_group ON id = group_id WHERE uid = ? AND NOT gone AND NOT ended',
    [uid],
  );
  for (const { id, owner } of joined) {
    letGo(service, id, [uid], uid);
    if (owner !== uid) continue;
    // Has to follow letGo, so that the owner is gone and can't inherit from themselves. Conditions
    // sort as 0 before 1: a real member who is no administrator has (0, 1) and comes before an
    // administrator of the world with (1, 0), even one who joined earlier.
    const heir = heirOf(service, id);
    if (heir) {
      database.run('UPDATE group_member SET role = ?, muted = 0 WHERE group_id = ? AND uid = ?', [MemberRole.ROLE_OWNER, id, heir.uid]);
      noteInGroup(service, id, { type: Notice.MESSAGE_GROUP_SET_MANAGER, operator: uid, target: heir.uid, text: 'group_notice_owner' });
    }
    changeGroup(service, id, heir ? { owner: heir.uid } : { ended: 1n });
  }
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Group.method.exitGroup, ({ groupId }, context) => {
    const uid = callerOf(context);
    needMember(service, groupId, uid);
    // letGo names no new owner, only forgetPerson does. An owner who left here would stay on
    // record as the owner of a group they are gone from.
    if (groupOf(service, groupId).owner === uid)
      throw refusal(Code.FailedPrecondition, 'OWNER_STAYS', 'The owner of a group can only disband it');
    letGo(service, groupId, [uid], uid);
    return {};
  });

  router.rpc(Group.method.dropOutGroup, ({ uid: uids, groupId }, context) => {
    const by = callerOf(context);
    needGroupManager(service, groupId, by);
    const members = new Set(membersOf(service, groupId));
    const present = uids.filter((uid) => members.has(uid));
    // One person whom the caller doesn't stand above stops the whole request before anything is
    // written, so the others stay too. Uids that aren't members were dropped above without an
    // error.
    if (!present.every((uid) => standsAbove(service, groupId, by, uid)))
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'This person looks after the group as well');
    letGo(service, groupId, present, by);
    return {};
  });

  router.rpc(Group.method.deleteGroup, ({ groupId }, context) => {
    const uid = callerOf(context);
    needGroupOwner(service, groupId, uid);
    database.transaction(() => {
      // Has to be read before the update, after which nobody would count as a member and the
      // notice would have no one to name.
      const members = membersOf(service, groupId);
      database.run('UPDATE group_member SET gone = 1 WHERE group_id = ?', [groupId]);
      noteInGroup(service, groupId, { type: Notice.MESSAGE_DELETE, operator: uid, text: 'group_notice_disbanded', gone: members });
      changeGroup(service, groupId, { ended: 1n }, members);
    });
    return {};
  });
}
