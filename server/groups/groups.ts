import { create, fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { PlaceMarkSchema } from '#proto/core/place_pb';
import { MemberRole, MuteStatus } from '#proto/group/enums_pb';
import { AutoValidationSettingSchema, type GroupInfoSchema, GroupStatus } from '#proto/group/group_info_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import type { GroupSystemMessageGroupMessageType } from '#proto/messenger/notices_pb';
import { PeerType } from '#proto/messenger/peer_pb';
import { sendMessage } from '#server/chat/messages';
import { userInfoOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Service } from '#server/service';
import { groupTags, placeNameOf } from './choices';

export const MOST_MEMBERS = 500;
export const MOST_MANAGERS = 5;
/** From so many members on, the app offers to silence the group. */
const MANY_MEMBERS = 100;

export interface ChatGroup {
  id: bigint;
  display_id: bigint;
  owner: bigint;
  name: string;
  introduction: string;
  avatar_key: string;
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
  if (group.ended) throw refusal(Code.FailedPrecondition, 'GROUP_DELETED', 'Group is already disband');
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

const isPresent = (member: Member | undefined): member is Member => member !== undefined && !member.gone;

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
  if (group.owner !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only group owner can perform this operation!');
  return group;
}

/** Whether somebody stands above another in the group: the owner, then administrators, then members. */
export const standsAbove = (service: Service, groupId: bigint, uid: bigint, other: bigint): boolean => {
  const member = memberOf(service, groupId, uid);
  return isPresent(member) && rank(member.role) > rank(memberOf(service, groupId, other)?.role);
};

/** Whether somebody may take back what another member wrote. */
export const mayWithdraw = standsAbove;

export const isThere = (service: Service, uid: bigint) =>
  service.isConnected(uid) || Boolean(service.database.get('SELECT 1 FROM presence WHERE uid = ?', [uid]));

export const onlineCount = (service: Service, groupId: bigint): number =>
  membersOf(service, groupId).filter((uid) => isThere(service, uid)).length;

type GroupInfo = MessageInitShape<typeof GroupInfoSchema>;

/** A group as one person sees it. */
export function groupInfoOf(service: Service, group: ChatGroup, viewer: bigint, { withOnline = false } = {}): GroupInfo {
  const { database } = service;
  const member = memberOf(service, group.id, viewer);
  const isInGroup = isPresent(member) && !group.ended;
  const { waiting } = database.get<{ waiting: bigint }>(
    'SELECT count(*) AS waiting FROM group_application WHERE group_id = ? AND status = 1',
    [group.id],
  )!;
  const announcements = isInGroup
    ? database.all<{ id: bigint; text: string; created_at: bigint; updated_at: bigint; editor: bigint }>(
        'SELECT * FROM group_announcement WHERE group_id = ? ORDER BY updated_at DESC',
        [group.id],
      )
    : [];
  return {
    groupId: group.id,
    groupDisplayId: `${group.display_id}`,
    name: group.name,
    owner: group.owner,
    introduction: group.introduction,
    avatarKey: group.avatar_key,
    memberNumber: membersOf(service, group.id).length,
    onlineMemberNum: withOnline ? onlineCount(service, group.id) : undefined,
    maxMemberNum: MOST_MEMBERS,
    isFamily: Boolean(group.family),
    maxGroupManager: MOST_MANAGERS,
    remindThreshold: MANY_MEMBERS,
    sourceType: Number(group.source_type),
    sourceId: group.source_id,
    announcements: announcements.map((row) => ({
      id: row.id,
      text: row.text,
      createAt: row.created_at,
      updateAt: row.updated_at,
      editorId: row.editor,
    })),
    version: group.version,
    createTime: group.created_at,
    isInGroup,
    joinAt: isInGroup ? member.joined_at : undefined,
    unreadApplicationCount: looksAfter(service, group.id, viewer) ? Number(waiting) : 0,
    notificationSetting: Number(member?.notification ?? 0n),
    muteStatus: group.muted ? MuteStatus.GROUP_BANNING : member?.muted ? MuteStatus.BANNING : MuteStatus.UNBANNING,
    attribute: Number(group.attribute),
    validationSetting: Number(group.validation),
    autoValidationSetting: group.auto_validation ? fromBinary(AutoValidationSettingSchema, group.auto_validation) : undefined,
    removeMemberSetting: Number(group.remove_member),
    groupTags: groupTags.filter(({ tagId }) => (JSON.parse(group.tag_ids) as string[]).includes(`${tagId}`)),
    groupLabels: (JSON.parse(group.labels) as string[]).map((text) => ({ text })),
    placeId: group.place_id,
    placeName: placeNameOf(group.place_id),
    placeMark: group.place_mark ? fromBinary(PlaceMarkSchema, group.place_mark) : undefined,
    groupStatus: group.ended ? GroupStatus.GROUP_STATUS_DELETED : GroupStatus.GROUP_STATUS_NORMAL,
  };
}

/** Stores what has changed about a group and tells everybody in it, and who has just left. */
export function changeGroup(service: Service, groupId: bigint, change: Partial<ChatGroup> = {}, alsoTell: readonly bigint[] = []): void {
  const { database } = service;
  const columns = Object.keys(change);
  database.run(
    `UPDATE chat_group SET ${columns.map((column) => `${column} = ?, `).join('')} version = (SELECT max(version) + 1 FROM chat_group) WHERE id = ?`,
    [...Object.values(change), groupId],
  );
  const group = groupOf(service, groupId);
  for (const uid of new Set([...membersOf(service, groupId), ...alsoTell])) {
    service.pushToUser(uid, PushMessageSchema, { event: { case: 'groupInfoUpdate', value: groupInfoOf(service, group, uid) } });
  }
}

/** What is told in a group, by the key under which the app has it in the reader's language. */
const notices = {
  group_notice_created: '{name} created the group',
  group_notice_joined: '{name} joined the group',
  group_notice_disbanded: '{name} disbanded the group',
  group_notice_left: '{name} left the group',
  group_notice_removed: '{name} was removed from the group',
  group_notice_muted_all: 'Only administrators can write now',
  group_notice_unmuted_all: 'Everybody can write again',
  group_notice_muted: 'You have been muted',
  group_notice_unmuted: 'You can write again',
  group_notice_administrator: '{name} is now an administrator',
  group_notice_no_administrator: '{name} is no longer an administrator',
};

interface GroupNote {
  type: GroupSystemMessageGroupMessageType;
  /** Who did it */
  operator: bigint;
  /** To whom, when it is about somebody else */
  target?: bigint;
  text: keyof typeof notices;
}

/** Writes a line about what happened between the group's messages. */
export function noteInGroup(service: Service, groupId: bigint, { type, operator, target = 0n, text }: GroupNote): void {
  const operatorUserInfo = userInfoOf(service, operator);
  const targetUserInfo = target ? userInfoOf(service, target) : undefined;
  const args = { name: (targetUserInfo ?? operatorUserInfo).nickname ?? '' };
  const told = { id: text, defaultValue: notices[text], arguments: { case: 'namedArguments', value: { args } } } as const;
  const value = {
    groupId,
    operator,
    target,
    groupMessageType: type,
    operatorPerspective: told,
    targetPerspective: told,
    otherMembersPerspective: told,
    otherManagerPerspective: told,
    operatorUserInfo,
    targetUserInfo,
  };
  sendMessage(service, {
    sender: { type: PeerType.USER, id: operator },
    receiver: { type: PeerType.GROUP, id: groupId },
    payload: { content: { case: 'groupSystemMessage', value } },
  });
}

export const placeMarkBytes = (mark: MessageInitShape<typeof PlaceMarkSchema> | undefined) =>
  mark ? toBinary(PlaceMarkSchema, create(PlaceMarkSchema, mark)) : null;
export const autoValidationBytes = (setting: MessageInitShape<typeof AutoValidationSettingSchema> | undefined) =>
  setting ? toBinary(AutoValidationSettingSchema, create(AutoValidationSettingSchema, setting)) : null;
