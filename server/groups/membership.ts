/*
 * Creates groups, brings people into them, and describes a group to a room in which a member shows
 * it. Creating and letting in each run in one transaction, which covers the member rows, the call
 * of changeGroup and the note in the group, so a refusal on the way leaves no half-made
 * membership. The limits on families and on size are kept in letIn, through hasOtherFamily and
 * roomLeft; createGroup doesn't ask them.
 */
import { Code } from '@connectrpc/connect';
import { GroupAttribute, MemberRole } from '#proto/group/enums_pb';
import { GroupAuditStatus } from '#proto/group/pushes_pb';
import { GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { soundName } from './choices';
import { changeGroup, shownAvatarOf } from './groupInfo';
import { type ChatGroup, groupOf, livingGroupOf, MOST_MEMBERS, membersOf, needMember } from './groups';
import { noteInGroup } from './notes';

/**
 * The keys of such an object become column names in the INSERT, so each has to be a column of
 * chat_group.
 */
interface NewGroup extends Partial<Omit<ChatGroup, 'id' | 'owner' | 'name'>> {
  owner: bigint;
  name: string;
}

/** `companions` are there from the beginning. */
export function createGroup(service: Service, { owner, name, ...settings }: NewGroup, companions: readonly bigint[] = []): bigint {
  const { database, now } = service;
  return database.transaction(() => {
    // The settings come last, so a created_at among them takes the place of the current time.
    const row = { name: soundName(name), owner, created_at: now(), ...settings };
    const columns = Object.keys(row);
    // The SELECT has only aggregates, so it gives one row even while the table is empty. The first
    // group gets display_id 800003 and version 1, the next 800006 and a version above all others.
    const { id } = database.get<{ id: bigint }>(
      `INSERT INTO chat_group (display_id, version, ${columns})
       SELECT coalesce(max(display_id), 800000) + 3, coalesce(max(version), 0) + 1, ${columns.map(() => '?')} FROM chat_group RETURNING id`,
      Object.values(row),
    )!;
    // The Set drops repeated uids, also an owner named among the companions; a second row for the
    // same person would break the primary key.
    for (const uid of new Set([owner, ...companions])) {
      const role = uid === owner ? MemberRole.ROLE_OWNER : MemberRole.ROLE_NORMAL;
      database.run('INSERT INTO group_member (group_id, uid, role, joined_at) VALUES (?, ?, ?, ?)', [id, uid, role, now()]);
    }
    changeGroup(service, id); // their other devices show it at once
    noteInGroup(service, id, { type: Notice.MESSAGE_CREATE, operator: owner, text: 'group_notice_created' });
    return id;
  });
}

export const roomLeft = (service: Service, groupId: bigint): number => MOST_MEMBERS - membersOf(service, groupId).length;

/** Whether a group is a family, and somebody is in another one already. */
export const hasOtherFamily = (service: Service, groupId: bigint, uid: bigint): boolean =>
  Boolean(groupOf(service, groupId).family) &&
  service.database.get(
    'SELECT 1 FROM group_member JOIN chat_group ON chat_group.id = group_id WHERE uid = ? AND group_id <> ? AND NOT gone AND family AND NOT ended',
    [uid, groupId],
  ) !== undefined;

/** Brings somebody into a group, whoever decided so, and tells the others who has called them. */
export function letIn(service: Service, groupId: bigint, uid: bigint, invitedBy?: bigint): void {
  const { database, now } = service;
  database.transaction(() => {
    // Both checks stand inside the transaction with the insert, so the count they rely on is the
    // one the new member is added to.
    if (hasOtherFamily(service, groupId, uid))
      throw refusal(Code.FailedPrecondition, 'HAS_FAMILY', 'Nobody can be in more than one family group');
    if (roomLeft(service, groupId) < 1) throw refusal(Code.ResourceExhausted, 'GROUP_FULL', 'This group has no room for more people');
    // Who has left still has a row, which is revived with a plain role and a new joined_at.
    // Because of WHERE gone, somebody who is already in keeps their role and date.
    database.run(
      `INSERT INTO group_member (group_id, uid, joined_at) VALUES (?1, ?2, ?3)
       ON CONFLICT DO UPDATE SET gone = 0, role = 0, joined_at = ?3 WHERE gone`,
      [groupId, uid, now()],
    );
    // However somebody got in, their invitation is used up and a waiting application counts as
    // passed, so neither stays open for a member.
    database.run('DELETE FROM group_invitation WHERE group_id = ? AND uid = ?', [groupId, uid]);
    database.run('UPDATE group_application SET status = ? WHERE group_id = ? AND uid = ? AND status = ?', [
      GroupAuditStatus.GROUP_AUDIT_PASS,
      groupId,
      uid,
      GroupAuditStatus.GROUP_AUDIT_WAITING,
    ]);
    changeGroup(service, groupId);
    const type = invitedBy ? Notice.MESSAGE_INVITE : Notice.MESSAGE_JOIN;
    noteInGroup(service, groupId, { type, operator: invitedBy ?? uid, target: uid, text: 'group_notice_joined' });
  });
}

/** What a room sees of a group that one of its members shows there. */
export function invitationTo(service: Service, groupId: bigint, uid: bigint) {
  // The group has to be a living one and uid a member of it before the private attribute is looked
  // at, so an outsider isn't told that the group is private.
  const group = livingGroupOf(service, groupId);
  needMember(service, groupId, uid);
  if (Number(group.attribute) === GroupAttribute.PRIVATE)
    throw refusal(Code.PermissionDenied, 'PRIVATE_GROUP', 'Private group, users can only join by invitation');
  return {
    groupId,
    inviteId: uid,
    groupName: group.name,
    avatarKey: shownAvatarOf(group),
    groupMemberNum: membersOf(service, groupId).length,
    isFamily: Boolean(group.family),
  };
}
