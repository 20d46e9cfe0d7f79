/*
 * Lets the owner of a group name administrators and take the role away again. The request is
 * narrowed to those whose role really changes, and the limit is checked against that list before
 * anything is written. Then one transaction updates the rows, writes a note and a notice for each
 * person, and pushes a single event with all of them to the members.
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
import { changeGroup } from './groupInfo';
import { MOST_MANAGERS, memberOf, membersOf, needGroupOwner } from './groups';
import { noteInGroup, tellDecision } from './notes';

/** The owner of a group names its administrators. */
export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Group.method.setMemberRole, ({ groupId, uidList, role }, context) => {
    const opUid = callerOf(context);
    needGroupOwner(service, groupId, opUid);
    // The owner's role can't be handed on this way, or a group could end up with two.
    if (role === MemberRole.ROLE_OWNER) throw refusal(Code.InvalidArgument, 'ONE_OWNER', 'A group has one owner');
    const isNamed = role === MemberRole.ROLE_MANAGER;
    // The role that somebody must hold now for the change to apply to them.
    const oldRole = isNamed ? MemberRole.ROLE_NORMAL : MemberRole.ROLE_MANAGER;
    // Read once before the writing, this map serves three ends: it filters the request, counts the
    // administrators and names those who get the push.
    const roles = new Map(membersOf(service, groupId).map((uid) => [uid, Number(memberOf(service, groupId, uid)!.role)]));
    // Outsiders have no entry and drop out, as do the owner and those who already have the wanted
    // role. They are passed over without an error.
    const changed = uidList.filter((uid) => roles.get(uid) === oldRole);
    const managers = [...roles.values()].filter((one) => one === MemberRole.ROLE_MANAGER);
    // With 3 administrators and 2 to be named, 5 is held against the limit. If that is too many,
    // none of them is named. Taking the role away is never refused for this reason.
    if (isNamed && managers.length + changed.length > MOST_MANAGERS)
      throw refusal(Code.ResourceExhausted, 'TOO_MANY_MANAGERS', `The group supports up to ${MOST_MANAGERS} administrators`);

    database.transaction(() => {
      for (const target of changed) {
        database.run('UPDATE group_member SET role = ? WHERE group_id = ? AND uid = ?', [role, groupId, target]);
        noteInGroup(service, groupId, {
          type: isNamed ? Notice.MESSAGE_GROUP_SET_MANAGER : Notice.MESSAGE_GROUP_UNSET_MANAGER,
          operator: opUid,
          target,
          text: isNamed ? 'group_notice_administrator' : 'group_notice_no_administrator',
        });
        tellDecision(service, groupId, target, {
          type: PushType.PUSH_TYPE_GROUP_BECOME_ADMIN,
          by: opUid,
          text: isNamed ? 'You are an administrator now' : 'You are no longer an administrator',
        });
      }
      // Once after the loop, so several new administrators make one change of the group.
      changeGroup(service, groupId);
      const value = { opUid, targetUidList: changed, oldRole, newRole: role };
      // Goes to everybody in the map, the owner and the changed members included.
      for (const uid of roles.keys()) service.pushToUser(uid, PushMessageSchema, { event: { case: 'changeRoleEvent', value } });
    });
    return {};
  });
}
