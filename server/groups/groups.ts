import { Code } from '@connectrpc/connect';
import { GroupAttribute, MemberRole } from '#proto/group/enums_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';

/** That somebody owns */
export const MOST_GROUPS = 20;
export const MOST_MEMBERS = 500;
export const MOST_MANAGERS = 5;

export interface ChatGroup {
  id: bigint;
  display_id: bigint;
  owner: bigint;
  name: string;
  introduction: string;
  avatar_key: string;
  new_picture_at: bigint;
  attribute: bigint;
  validation: bigint;
  auto_validation: Uint8Array | null;
  remove_member: bigint;
  source_type: bigint;
  source_id: bigint;
  tag_ids: string;
  labels: string;
  place_id: bigint;
  place_mark: Uint8Array | null;
  muted: bigint;
  family: bigint;
  ended: bigint;
  version: bigint;
  created_at: bigint;
}

export interface Member {
  group_id: bigint;
  uid: bigint;
  role: bigint;
  joined_at: bigint;
  muted: bigint;
  notification: bigint;
  gone: bigint;
  removed_at: bigint;
}

export function groupOf({ database }: Service, groupId: bigint): ChatGroup {
  const group = database.get<ChatGroup>('SELECT * FROM chat_group WHERE id = ?', [groupId]);
  if (!group) throw refusal(Code.NotFound, 'GROUP_NOT_FOUND', 'This group doesn’t exist');
  return group;
}

/** A group that nobody has disbanded */
export function livingGroupOf(service: Service, groupId: bigint): ChatGroup {
  const group = groupOf(service, groupId);
  if (group.ended) throw refusal(Code.FailedPrecondition, 'GROUP_DELETED', 'The group is already disbanded');
  return group;
}

/** What stands about a person in a group, also of who has left. */
export const memberOf = ({ database }: Service, groupId: bigint, uid: bigint): Member | undefined =>
  database.get<Member>('SELECT * FROM group_member WHERE group_id = ? AND uid = ?', [groupId, uid]);

/** Who is in a group, and so gets its messages. */
export const membersOf = ({ database }: Service, groupId: bigint): bigint[] =>
  database
    .all<{ uid: bigint }>('SELECT uid FROM group_member WHERE group_id = ? AND NOT gone ORDER BY joined_at', [groupId])
    .map(({ uid }) => uid);

export const groupNames = ({ database }: Service, groupIds: readonly bigint[]): ReadonlyMap<bigint, string> =>
  new Map(
    database
      .all<{ id: bigint; name: string }>('SELECT id, name FROM chat_group WHERE id IN (SELECT value FROM json_each(?))', [
        `[${groupIds.join()}]`,
      ])
      .map(({ id, name }) => [id, name]),
  );

export const isPresent = (member: Member | undefined): member is Member => member !== undefined && !member.gone;

/** A private group shows itself to who is or was there, to who is invited, and in the room that leads to it. */
export const isKnownTo = ({ database }: Service, { id, attribute }: Pick<ChatGroup, 'id' | 'attribute'>, viewer: bigint): boolean =>
  Number(attribute) !== GroupAttribute.PRIVATE ||
  database.get(
    `SELECT 1 FROM group_member WHERE group_id = ?1 AND uid = ?2
     UNION ALL SELECT 1 FROM group_invitation WHERE group_id = ?1 AND uid = ?2
     UNION ALL SELECT 1 FROM presence JOIN room ON room.id = room_id WHERE uid = ?2 AND fan_group = ?1 AND shows_fan_group`,
    [id, viewer],
  ) !== undefined;

/** Refuses who is not in the group. */
export function needMember(service: Service, groupId: bigint, uid: bigint): Member {
  const member = memberOf(service, groupId, uid);
  if (!isPresent(member)) throw refusal(Code.PermissionDenied, 'NOT_IN_GROUP', 'You are not in this group');
  return member;
}

/** Refuses who may not write there now. */
export function needVoice(service: Service, groupId: bigint, uid: bigint): void {
  const group = livingGroupOf(service, groupId);
  const { muted, role } = needMember(service, groupId, uid);
  if (muted || (group.muted && Number(role) === MemberRole.ROLE_NORMAL))
    throw refusal(Code.PermissionDenied, 'GROUP_MUTED', 'You are muted in this group');
}

const rank = (role: bigint | undefined) =>
  [MemberRole.ROLE_NORMAL, MemberRole.ROLE_MANAGER, MemberRole.ROLE_OWNER].indexOf(Number(role ?? 0n));

/** Whether somebody is the group's owner or one of its administrators. */
export function looksAfter(service: Service, groupId: bigint, uid: bigint): boolean {
  const member = memberOf(service, groupId, uid);
  return isPresent(member) && rank(member.role) > 0;
}

/** Refuses who doesn't look after a group that still exists. */
export function needGroupManager(service: Service, groupId: bigint, uid: bigint): ChatGroup {
  const group = livingGroupOf(service, groupId);
  if (!looksAfter(service, groupId, uid))
    throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner and administrators of the group can do this');
  return group;
}

export function needGroupOwner(service: Service, groupId: bigint, uid: bigint): ChatGroup {
  const group = livingGroupOf(service, groupId);
  if (group.owner !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner of the group can do this');
  return group;
}

/** Whether somebody stands above another in the group: the owner, then administrators, then members. */
export const standsAbove = (service: Service, groupId: bigint, uid: bigint, other: bigint): boolean => {
  const member = memberOf(service, groupId, uid);
  return isPresent(member) && rank(member.role) > rank(memberOf(service, groupId, other)?.role);
};

/** Who of a group is there now, as one person may know it: across a block nobody is. */
export const membersThere = (service: Service, groupId: bigint, viewer: bigint): ReadonlySet<bigint> =>
  new Set(
    service.database
      .all<{ uid: bigint; present: bigint }>(
        `SELECT uid, uid IN (SELECT uid FROM presence) AS present FROM group_member
         WHERE group_id = ?1 AND NOT gone AND uid NOT IN (SELECT other FROM apart WHERE uid = ?2)`,
        [groupId, viewer],
      )
      .filter(({ uid, present }) => present || service.isConnected(uid))
      .map(({ uid }) => uid),
  );
