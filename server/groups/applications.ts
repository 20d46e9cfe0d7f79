import { ApplicationAction } from '#proto/group/applications_pb';
import { JoinStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { GroupAuditStatus, JoinGroupApplicationPushSchema } from '#proto/group/pushes_pb';
import { callerOf } from '#server/caller';
import { userInfoOf } from '#server/profile/people';
import type { Router, Service } from '#server/service';
import { groupOf, memberOf, needGroupManager } from './groups';
import { letIn } from './membership';

const LONGEST_REASON = 200;

const waitingApplication = ({ database }: Service, groupId: bigint, uid: bigint) =>
  database.get<{ id: bigint }>('SELECT id FROM group_application WHERE group_id = ? AND uid = ? AND status = ?', [
    groupId,
    uid,
    GroupAuditStatus.GROUP_AUDIT_WAITING,
  ]);

/** Whether somebody is in a group, or waits to be let in. */
export function joinStatusOf(service: Service, groupId: bigint, uid: bigint): JoinStatus {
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

/** Asks those who look after the group to let somebody in. */
export function apply(service: Service, groupId: bigint, uid: bigint, reason: string): void {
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
    database.transaction(() => {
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
}
