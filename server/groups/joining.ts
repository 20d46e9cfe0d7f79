import { Code } from '@connectrpc/connect';
import { ApplicationAction } from '#proto/group/applications_pb';
import { GroupAttribute, JoinStatus, MemberRole, ValidationSetting } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { GroupAuditStatus, JoinGroupApplicationPushSchema, PushMessageSchema } from '#proto/group/pushes_pb';
import { GroupInviteMessageStatus } from '#proto/messenger/invitations_pb';
import { GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { callerOf } from '#server/caller';
import { sendMessage } from '#server/chat/messages';
import { blocks } from '#server/contacts/follows';
import { userInfoOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { unmetCondition } from './automaticApproval';
import { soundAvatar, soundLabels, soundName, soundTags } from './choices';
import {
  autoValidationBytes,
  type ChatGroup,
  changeGroup,
  groupInfoOf,
  groupOf,
  livingGroupOf,
  looksAfter,
  MOST_MEMBERS,
  memberOf,
  membersOf,
  needGroupManager,
  needGroupOwner,
  needMember,
  noteInGroup,
  placeMarkBytes,
  standsAbove,
} from './groups';

const MOST_GROUPS = 20;
const MOST_INVITED = 5;
const LONGEST_REASON = 200;
const OUT_MS = 3 * 86_400_000;

interface NewGroup extends Partial<Omit<ChatGroup, 'id' | 'owner' | 'name'>> {
  owner: bigint;
  name: string;
}

/** `companions` are there from the beginning. */
export function createGroup(service: Service, { owner, name, ...settings }: NewGroup, companions: readonly bigint[] = []): bigint {
  const { database, now } = service;
  return database.transaction(() => {
    const row = { name: soundName(name), owner, created_at: now(), ...settings };
    const columns = Object.keys(row);
    const { id } = database.get<{ id: bigint }>(
      `INSERT INTO chat_group (display_id, version, ${columns})
       SELECT coalesce(max(display_id), 800000) + 3, coalesce(max(version), 0) + 1, ${columns.map(() => '?')} FROM chat_group RETURNING id`,
      Object.values(row),
    )!;
    for (const uid of new Set([owner, ...companions])) {
      const role = uid === owner ? MemberRole.ROLE_OWNER : MemberRole.ROLE_NORMAL;
      database.run('INSERT INTO group_member (group_id, uid, role, joined_at) VALUES (?, ?, ?, ?)', [id, uid, role, now()]);
    }
    noteInGroup(service, id, { type: Notice.MESSAGE_CREATE, operator: owner, text: 'group_notice_created' });
    return id;
  });
}

/** Brings somebody into a group, whoever decided so. */
export function letIn(service: Service, groupId: bigint, uid: bigint): void {
  const { database, now } = service;
  database.transaction(() => {
    if (membersOf(service, groupId).length >= MOST_MEMBERS)
      throw refusal(Code.ResourceExhausted, 'GROUP_FULL', 'This group has no room for more people');
    database.run(
      `INSERT INTO group_member (group_id, uid, joined_at) VALUES (?1, ?2, ?3)
       ON CONFLICT DO UPDATE SET gone = 0, role = 0, joined_at = ?3 WHERE gone`,
      [groupId, uid, now()],
    );
    database.run('DELETE FROM group_invitation WHERE group_id = ? AND uid = ?', [groupId, uid]);
    database.run('UPDATE group_application SET status = ? WHERE group_id = ? AND uid = ? AND status = ?', [
      GroupAuditStatus.GROUP_AUDIT_PASS,
      groupId,
      uid,
      GroupAuditStatus.GROUP_AUDIT_WAITING,
    ]);
    changeGroup(service, groupId);
    noteInGroup(service, groupId, { type: Notice.MESSAGE_JOIN, operator: uid, text: 'group_notice_joined' });
  });
}

/** Takes people out of a group, and tells them and those who stay. */
function letGo(service: Service, groupId: bigint, uids: readonly bigint[], by: bigint): void {
  const { database, now } = service;
  database.transaction(() => {
    for (const uid of uids) {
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
      });
    }
    changeGroup(service, groupId, {}, uids);
    const group = groupOf(service, groupId);
    for (const uid of uids) {
      const value = { groupInfoUpdate: groupInfoOf(service, group, uid) };
      service.pushToUser(uid, PushMessageSchema, { event: { case: 'dropOutFromGroup', value } });
    }
  });
}

const waitingApplication = ({ database }: Service, groupId: bigint, uid: bigint) =>
  database.get<{ id: bigint }>('SELECT id FROM group_application WHERE group_id = ? AND uid = ? AND status = ?', [
    groupId,
    uid,
    GroupAuditStatus.GROUP_AUDIT_WAITING,
  ]);

const hasFamily = ({ database }: Service, uid: bigint): boolean =>
  Boolean(
    database.get(
      'SELECT 1 FROM group_member JOIN chat_group ON chat_group.id = group_id WHERE uid = ? AND NOT gone AND family AND NOT ended',
      [uid],
    ),
  );

function joinStatusOf(service: Service, groupId: bigint, uid: bigint): JoinStatus {
  const member = memberOf(service, groupId, uid);
  if (member && !member.gone) return JoinStatus.JOIN_PASS;
  return waitingApplication(service, groupId, uid) ? JoinStatus.JOIN_VALIDATION : JoinStatus.JOIN_UNDEFINED;
}

interface Application {
  id: bigint;
  group_id: bigint;
  uid: bigint;
  reason: string;
  applied_at: bigint;
  status: bigint;
}

function applicationInfoOf(service: Service, { id, group_id, uid, reason, applied_at, status }: Application) {
  const { nickname, gender } = userInfoOf(service, uid);
  return {
    applicationId: id,
    uid,
    applyAt: applied_at / 1000n,
    nickname,
    gender,
    groupId: group_id,
    groupName: groupOf(service, group_id).name,
    joinReason: reason,
    auditStatus: Number(status),
  };
}

const managersOf = ({ database }: Service, groupId: bigint) =>
  database.all<{ uid: bigint }>('SELECT uid FROM group_member WHERE group_id = ? AND role > 0 AND NOT gone', [groupId]);

function apply(service: Service, groupId: bigint, uid: bigint, reason: string): void {
  const { database, now } = service;
  const application = database.get<Application>(
    'INSERT INTO group_application (group_id, uid, reason, applied_at) VALUES (?, ?, ?, ?) RETURNING *',
    [groupId, uid, reason.slice(0, LONGEST_REASON), now()],
  )!;
  const info = applicationInfoOf(service, application);
  for (const manager of managersOf(service, groupId))
    service.pushToUser(manager.uid, JoinGroupApplicationPushSchema, { info, joinStatus: JoinStatus.JOIN_VALIDATION });
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  const inOneGo = database.transaction;

  router.rpc(Group.method.createGroup, (request, context) => {
    const owner = callerOf(context);
    const { owned } = database.get<{ owned: bigint }>('SELECT count(*) AS owned FROM chat_group WHERE owner = ? AND NOT ended', [owner])!;
    if (owned >= MOST_GROUPS) throw refusal(Code.ResourceExhausted, 'TOO_MANY_GROUPS', `You can have ${MOST_GROUPS} groups of your own`);
    return {
      groupId: createGroup(service, {
        owner,
        name: request.name,
        source_type: BigInt(request.source),
        source_id: request.sourceId,
        avatar_key: soundAvatar(service, request.avatarKey),
        tag_ids: soundTags(request.groupTagIds),
        labels: soundLabels(request.groupLabels),
        attribute: BigInt(request.attribute || GroupAttribute.PUBLIC),
        validation: BigInt(request.validationSetting || ValidationSetting.SETTING_OFF),
        auto_validation: autoValidationBytes(request.autoValidationSetting),
        place_id: request.placeId,
        place_mark: placeMarkBytes(request.placeMark),
      }),
    };
  });

  router.rpc(Group.method.joinGroupWithValidation, ({ groupId, joinReason, location }, context) => {
    const uid = callerOf(context);
    const group = livingGroupOf(service, groupId);
    return inOneGo(() => {
      const status = joinStatusOf(service, groupId, uid);
      if (status !== JoinStatus.JOIN_UNDEFINED) return { joinStatus: status };
      if (group.family && hasFamily(service, uid))
        throw refusal(Code.FailedPrecondition, 'HAS_FAMILY', 'You can only be in one family group');
      const invitation = database.get<{ inviter: bigint }>('SELECT inviter FROM group_invitation WHERE group_id = ? AND uid = ?', [
        groupId,
        uid,
      ]);
      if (!invitation && Number(group.attribute) === GroupAttribute.PRIVATE)
        throw refusal(Code.PermissionDenied, 'PRIVATE_GROUP', 'Private group, users can only join by invitation');
      const isVouchedFor = invitation && looksAfter(service, groupId, invitation.inviter);
      const removedAt = Number(memberOf(service, groupId, uid)?.removed_at ?? 0n);
      if (removedAt > service.now() - OUT_MS && !isVouchedFor)
        throw refusal(Code.PermissionDenied, 'REMOVED_MEMBER', 'Cannot join this group within 3 days after removal');
      const isChecked = !isVouchedFor && Number(group.validation) === ValidationSetting.SETTING_ON;
      const refuseReason = isChecked ? unmetCondition(service, group, uid, location) : undefined;
      if (refuseReason === undefined) {
        letIn(service, groupId, uid);
        return { joinStatus: JoinStatus.JOIN_PASS };
      }
      if (!joinReason) return { joinStatus: JoinStatus.JOIN_REFUSE, refuseReason };
      apply(service, groupId, uid, joinReason.trim());
      return { joinStatus: JoinStatus.JOIN_VALIDATION };
    });
  });

  router.rpc(Group.method.checkJoinGroupStatus, ({ target }, context) => {
    const uid = callerOf(context);
    if (target.case !== 'applicationId') return { joinStatus: joinStatusOf(service, target.value ?? 0n, uid) };
    const application = database.get<Application>('SELECT * FROM group_application WHERE id = ? AND uid = ?', [target.value, uid]);
    const statuses: Record<number, JoinStatus> = {
      [GroupAuditStatus.GROUP_AUDIT_WAITING]: JoinStatus.JOIN_VALIDATION,
      [GroupAuditStatus.GROUP_AUDIT_PASS]: JoinStatus.JOIN_PASS,
      [GroupAuditStatus.GROUP_AUDIT_REJECT]: JoinStatus.JOIN_REFUSE,
    };
    return { joinStatus: statuses[Number(application?.status ?? 0n)] ?? JoinStatus.JOIN_UNDEFINED };
  });

  router.rpc(Group.method.getApplicationList, ({ groupId, size, loadMore }, context) => {
    const uid = callerOf(context);
    if (groupId) needGroupManager(service, groupId, uid);
    const count = Math.min(size || 20, 100);
    // Without a group, those for all that the person looks after
    const rows = database.all<Application>(
      `SELECT application.* FROM group_application AS application JOIN chat_group ON chat_group.id = application.group_id AND NOT ended
       JOIN group_member AS manager ON manager.group_id = chat_group.id AND manager.uid = ?1 AND manager.role > 0 AND NOT manager.gone
       WHERE (?2 = 0 OR chat_group.id = ?2) AND application.status = ?3 AND (?4 = 0 OR application.id < ?4)
       ORDER BY application.id DESC LIMIT ?5`,
      [uid, groupId, GroupAuditStatus.GROUP_AUDIT_WAITING, loadMore, count + 1],
    );
    const shown = rows.slice(0, count);
    return {
      applicationList: shown.map((row) => applicationInfoOf(service, row)),
      loadMore: rows.length > count ? shown.at(-1)!.id : 0n,
    };
  });

  router.rpc(Group.method.replyApplication, ({ action, groupId, applicationId }, context) => {
    const uid = callerOf(context);
    needGroupManager(service, groupId, uid);
    const isAccepted = action === ApplicationAction.ACTION_ACCEPT;
    inOneGo(() => {
      const rows = database.all<Application>(
        'SELECT * FROM group_application WHERE group_id = ?1 AND status = ?2 AND (?3 = 0 OR id = ?3)',
        [groupId, GroupAuditStatus.GROUP_AUDIT_WAITING, applicationId],
      );
      for (const row of rows) {
        const status = isAccepted ? GroupAuditStatus.GROUP_AUDIT_PASS : GroupAuditStatus.GROUP_AUDIT_REJECT;
        database.run('UPDATE group_application SET status = ? WHERE id = ?', [status, row.id]);
        if (isAccepted) letIn(service, groupId, row.uid);
        const push = {
          info: applicationInfoOf(service, { ...row, status: BigInt(status) }),
          handler: { handler: uid, userName: userInfoOf(service, uid).nickname },
          joinStatus: isAccepted ? JoinStatus.JOIN_PASS : JoinStatus.JOIN_REFUSE,
        };
        for (const receiver of [row, ...managersOf(service, groupId)])
          service.pushToUser(receiver.uid, JoinGroupApplicationPushSchema, push);
      }
    });
    return {};
  });

  router.rpc(Group.method.inviteJoinGroup, ({ groupId, inviteUidList, inviteSource }, context) => {
    const uid = callerOf(context);
    const group = livingGroupOf(service, groupId);
    needMember(service, groupId, uid);
    if (inviteUidList.length > MOST_INVITED)
      throw refusal(Code.InvalidArgument, 'TOO_MANY_INVITED', 'You can only invite up to 5 users at a time');
    inOneGo(() => {
      for (const invited of inviteUidList) {
        userInfoOf(service, invited);
        if (joinStatusOf(service, groupId, invited) === JoinStatus.JOIN_PASS || blocks(service, invited, uid)) continue;
        database.run('INSERT OR REPLACE INTO group_invitation VALUES (?, ?, ?)', [groupId, invited, uid]);
        const { messageId } = sendMessage(service, {
          sender: { type: PeerType.USER, id: uid },
          receiver: { type: PeerType.USER, id: invited },
          payload: {
            content: {
              case: 'groupInviteMessage',
              value: {
                groupId,
                inviteId: uid,
                groupName: group.name,
                text: group.introduction,
                groupMemberNum: membersOf(service, groupId).length,
                avatarKey: group.avatar_key,
                sourceId: group.source_id,
                sourceType: Number(group.source_type),
                status: GroupInviteMessageStatus.STATUS_NORMAL,
              },
            },
          },
        });
        const value = { sender: uid, receiver: invited, groupId, messageId, inviteType: inviteSource };
        service.pushToUser(invited, PushMessageSchema, { event: { case: 'groupInviteUpdate', value } });
      }
    });
    return {};
  });

  router.rpc(Group.method.exitGroup, ({ groupId }, context) => {
    const uid = callerOf(context);
    needMember(service, groupId, uid);
    if (groupOf(service, groupId).owner === uid)
      throw refusal(Code.FailedPrecondition, 'OWNER_STAYS', 'The owner of a group can only disband it');
    letGo(service, groupId, [uid], uid);
    return {};
  });

  router.rpc(Group.method.dropOutGroup, ({ uid: uids, groupId }, context) => {
    const by = callerOf(context);
    needGroupManager(service, groupId, by);
    const present = uids.filter((uid) => membersOf(service, groupId).includes(uid));
    if (!present.every((uid) => standsAbove(service, groupId, by, uid)))
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'This person looks after the group as well');
    letGo(service, groupId, present, by);
    return {};
  });

  router.rpc(Group.method.deleteGroup, ({ groupId }, context) => {
    const uid = callerOf(context);
    needGroupOwner(service, groupId, uid);
    inOneGo(() => {
      noteInGroup(service, groupId, { type: Notice.MESSAGE_DELETE, operator: uid, text: 'group_notice_disbanded' });
      const members = membersOf(service, groupId);
      database.run('UPDATE group_member SET gone = 1 WHERE group_id = ?', [groupId]);
      changeGroup(service, groupId, { ended: 1n }, members);
    });
    return {};
  });
}
