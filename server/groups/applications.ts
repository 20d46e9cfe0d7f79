/*
 * Takes requests to join a group from the asking to the decision. apply stores a waiting row and
 * tells the managers; answerApplications accepts or declines one row or all that wait, and tells
 * the applicant and the managers. joinStatusOf and the calls at the end read the same rows for the
 * app. A row is answered only while it waits, so a second decision never overwrites the first. Who
 * may decide is checked by the callers here, not by answerApplications itself.
 */
import { Code } from '@connectrpc/connect';
import { ApplicationAction } from '#proto/group/applications_pb';
import { JoinStatus } from '#proto/group/enums_pb';
import { Group } from '#proto/group/group_pb';
import { GroupAuditStatus, JoinGroupApplicationPushSchema } from '#proto/group/pushes_pb';
import { GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { groupOf, looksAfter, memberOf, needGroupManager } from './groups';
import { hasOtherFamily, letIn, roomLeft } from './membership';
import { noteInGroup, tellDecision } from './notes';

/**
 * In UTF-16 units, as slice counts; what is longer is cut and not refused.
 */
const LONGEST_REASON = 200;

/**
 * Answered applications stay in the table, so without the status an old refusal would look like a
 * request still open.
 */
const waitingApplication = ({ database }: Service, groupId: bigint, uid: bigint) =>
  database.get<{ id: bigint }>('SELECT id FROM group_application WHERE group_id = ? AND uid = ? AND status = ?', [
    groupId,
    uid,
    GroupAuditStatus.GROUP_AUDIT_WAITING,
  ]);

/** Whether somebody is in a group, or waits to be let in. */
export function joinStatusOf(service: Service, groupId: bigint, uid: bigint): JoinStatus {
  // The row of somebody who has left can remain, marked as gone, and must not count as membership.
  const member = memberOf(service, groupId, uid);
  if (member && !member.gone) return JoinStatus.JOIN_PASS;
  return waitingApplication(service, groupId, uid) ? JoinStatus.JOIN_VALIDATION : JoinStatus.JOIN_UNDEFINED;
}

/**
 * A row of group_application, with the names of its columns; whole numbers come as bigint.
 */
interface Application {
  id: bigint;
  group_id: bigint;
  uid: bigint;
  reason: string;
  applied_at: bigint;
  status: bigint;
}

/**
 * Times are stored in milliseconds and go out in seconds: 1,700,000,000,000 becomes 1,700,000,000.
 * The status is taken from the object passed in and not read again, so that tellAnswer can put in
 * the new one.
 */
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

/**
 * Ordinary members have role 0, and managers who have left don't count.
 */
const managersOf = ({ database }: Service, groupId: bigint) =>
  database.all<{ uid: bigint }>('SELECT uid FROM group_member WHERE group_id = ? AND role > 0 AND NOT gone', [groupId]);

/** Asks those who look after the group to let somebody in. */
export function apply(service: Service, groupId: bigint, uid: bigint, reason: string): void {
  const { database, now } = service;
  // RETURNING gives back the whole row, with the id and the status that the database has filled
  // in, which the push needs.
  const application = database.get<Application>(
    'INSERT INTO group_application (group_id, uid, reason, applied_at) VALUES (?, ?, ?, ?) RETURNING *',
    [groupId, uid, reason.slice(0, LONGEST_REASON), now()],
  )!;
  const info = applicationInfoOf(service, application);
  const link = `ombrel://group_applications_page?groupId=${groupId}`;
  for (const manager of managersOf(service, groupId)) {
    service.pushToUser(manager.uid, JoinGroupApplicationPushSchema, { info, joinStatus: JoinStatus.JOIN_VALIDATION });
    tellDecision(service, groupId, manager.uid, { type: PushType.PUSH_TYPE_SYSTEM, by: uid, text: 'Would like to join your group', link });
  }
}

/** Whoever comes second to an application reads what the first has decided, unless they meant the same. */
function needSameAnswer({ database }: Service, groupId: bigint, applicationId: bigint, status: GroupAuditStatus): void {
  // Asks for the group as well, so that the id of another group's application counts as not found.
  const answered = database.get<{ status: bigint }>('SELECT status FROM group_application WHERE id = ? AND group_id = ?', [
    applicationId,
    groupId,
  ]);
  if (!answered) throw refusal(Code.NotFound, 'APPLICATION_NOT_FOUND', 'This application isn’t there any more');
  // The same decision twice is no error: the caller goes on with an empty list and changes
  // nothing.
  if (Number(answered.status) === status) return;
  throw Number(answered.status) === GroupAuditStatus.GROUP_AUDIT_PASS
    ? refusal(Code.FailedPrecondition, 'APPLICATION_ACCEPTED', 'Somebody else has let this person in already')
    : refusal(Code.FailedPrecondition, 'APPLICATION_DECLINED', 'Somebody else has turned this person down already');
}

/** Tells who has asked, and all who look after the group, how it was decided. */
function tellAnswer(service: Service, application: Application, by: bigint, status: GroupAuditStatus): void {
  const { group_id: groupId, uid } = application;
  const isAccepted = status === GroupAuditStatus.GROUP_AUDIT_PASS;
  // The application was read before the decision and still says that it waits, so the new status
  // is laid over it.
  const push = {
    info: applicationInfoOf(service, { ...application, status: BigInt(status) }),
    handler: { handler: by, userName: userInfoOf(service, by).nickname },
    joinStatus: isAccepted ? JoinStatus.JOIN_PASS : JoinStatus.JOIN_REFUSE,
  };
  // The applicant's row can stand among the managers because only uid is read from each.
  for (const receiver of [application, ...managersOf(service, groupId)])
    service.pushToUser(receiver.uid, JoinGroupApplicationPushSchema, push);
  // Only a refusal leaves this note, and it is marked as private.
  if (!isAccepted)
    noteInGroup(service, groupId, {
      type: Notice.MESSAGE_KICKED_OUT,
      operator: by,
      target: uid,
      text: 'group_notice_declined',
      isPrivate: true,
    });
  tellDecision(service, groupId, uid, {
    type: isAccepted ? PushType.PUSH_TYPE_GROUP_APPLICATION_PASS : PushType.PUSH_TYPE_SYSTEM,
    by,
    text: isAccepted ? 'You have been let into the group' : 'Your request to join was declined',
  });
}

/** Decides about one application, or about all that wait, as long as there is room. */
export function answerApplications(service: Service, groupId: bigint, by: bigint, isAccepted: boolean, applicationId = 0n): void {
  const { database } = service;
  const status = isAccepted ? GroupAuditStatus.GROUP_AUDIT_PASS : GroupAuditStatus.GROUP_AUDIT_REJECT;
  // Reading who waits and answering them belong together, so that the room and the statuses fit
  // the list.
  database.transaction(() => {
    // An id of 0 stands for all that wait. The oldest come first, which decides who gets the last
    // places.
    const waiting = database.all<Application>(
      'SELECT * FROM group_application WHERE group_id = ?1 AND status = ?2 AND (?3 = 0 OR id = ?3) ORDER BY id',
      [groupId, GroupAuditStatus.GROUP_AUDIT_WAITING, applicationId],
    );
    // A named application that doesn't wait is either unknown or already answered. With no id, an
    // empty list is simply nothing to do.
    if (applicationId && !waiting.length) needSameAnswer(service, groupId, applicationId, status);
    // When all are accepted at once, those with another family are passed over and keep waiting,
    // so that one of them doesn't hold up the rest. A single named one goes on to letIn in any
    // case.
    const answered = isAccepted && !applicationId ? waiting.filter(({ uid }) => !hasOtherFamily(service, groupId, uid)) : waiting;
    // With 5 waiting and room for 3, the three oldest get in and two keep waiting. With no room
    // one is still handed to letIn, so that a full group isn't passed over in silence. Refusals
    // need no room and go to all.
    for (const application of isAccepted ? answered.slice(0, Math.max(roomLeft(service, groupId), 1)) : answered) {
      // Comes before the status is written, so that nobody is marked as accepted whom letIn has
      // thrown out with an error.
      if (isAccepted) letIn(service, groupId, application.uid);
      database.run('UPDATE group_application SET status = ? WHERE id = ?', [status, application.id]);
      tellAnswer(service, application, by, status);
    }
  });
}

/** Lets somebody in at once who waits for it, when one of those who decide wants them there. Gives whether they did. */
export function letInWaiting(service: Service, groupId: bigint, uid: bigint, by: bigint): boolean {
  // Checks beforehand whatever would speak against it, as the caller expects false here and not a
  // refusal.
  const application = waitingApplication(service, groupId, uid);
  if (!application || !looksAfter(service, groupId, by) || roomLeft(service, groupId) < 1 || hasOtherFamily(service, groupId, uid))
    return false;
  answerApplications(service, groupId, by, true, application.id);
  return true;
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(Group.method.checkJoinGroupStatus, ({ target }, context) => {
    const uid = callerOf(context);
    // Everything but an application's id is taken as the id of a group.
    if (target.case !== 'applicationId') return { joinStatus: joinStatusOf(service, target.value ?? 0n, uid) };
    // Asks for the caller's uid too, so that people learn only about their own applications.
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
    // Without a group there is nothing to check here: the join with group_member below leaves only
    // groups where the caller has a role.
    if (groupId) needGroupManager(service, groupId, uid);
    // A size of 0 means 20, and 500 is cut to 100.
    const count = Math.min(size || 20, 100);
    // Without a group, those for all that the person looks after
    const rows = database.all<Application>(
      `SELECT application.* FROM group_application AS application JOIN chat_group ON chat_group.id = application.group_id AND NOT ended
       JOIN group_member AS manager ON manager.group_id = chat_group.id AND manager.uid = ?1 AND manager.role > 0 AND NOT manager.gone
       WHERE (?2 = 0 OR chat_group.id = ?2) AND application.status = ?3 AND (?4 = 0 OR application.id < ?4)
       ORDER BY application.id DESC LIMIT ?5`,
      [uid, groupId, GroupAuditStatus.GROUP_AUDIT_WAITING, loadMore, count + 1],
    );
    // One row more than asked for was read, just to see whether there are more. Of 21 rows 20 are
    // shown, and the id of the 20th goes out as the mark below which the next page begins.
    const shown = rows.slice(0, count);
    return {
      applicationList: shown.map((row) => applicationInfoOf(service, row)),
      loadMore: rows.length > count ? shown.at(-1)!.id : 0n,
    };
  });

  // Without an application it answers all of the group.
  router.rpc(Group.method.replyApplication, ({ action, groupId, applicationId }, context) => {
    const uid = callerOf(context);
    // Must come first, since the next step decides without asking who does so.
    needGroupManager(service, groupId, uid);
    answerApplications(service, groupId, uid, action === ApplicationAction.ACTION_ACCEPT, applicationId);
    return {};
  });
}
