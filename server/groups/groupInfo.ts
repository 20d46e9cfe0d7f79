import { create, fromBinary, type MessageInitShape } from '@bufbuild/protobuf';
import { type PlaceMark, PlaceMarkSchema } from '#proto/core/place_pb';
import { MuteStatus } from '#proto/group/enums_pb';
import { AutoValidationSettingSchema, type GroupInfoSchema, GroupStatus } from '#proto/group/group_info_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import { packed } from '#server/base/records';
import type { Service } from '#server/base/service';
import { groupTags, placeNameOf } from './choices';
import { type ChatGroup, groupOf, isPresent, MOST_MANAGERS, MOST_MEMBERS, memberOf, membersOf, membersThere } from './groups';

/** In bytes. Every change of a group brings it to all members. */
const LONGEST_RULE = 2000;

/** From so many members on, the app offers to silence the group. */
const MANY_MEMBERS = 100;

/** Stands for a picture that others than its owner don't see yet. */
const UNDER_REVIEW = 'audit/replace2.png';

/** The key of a group's picture, as everybody may know it. */
export const shownAvatarOf = (group: ChatGroup): string => (group.new_picture_at ? UNDER_REVIEW : group.avatar_key);

type GroupInfo = MessageInitShape<typeof GroupInfoSchema>;

/** Where a group is at home, as everybody may know it: the city, and not the house from which its owner has told. */
function publicPlaceOf({ locale, isoCountryCode, country, locality, cityName, latitude, longitude, source }: PlaceMark) {
  const roughly = (degrees: number) => Math.round(degrees * 10) / 10;
  return { locale, isoCountryCode, country, locality, cityName, latitude: roughly(latitude), longitude: roughly(longitude), source };
}

/** Who may join without being looked at, as everybody may know it */
function publicRuleOf(bytes: Uint8Array) {
  const setting = fromBinary(AutoValidationSettingSchema, bytes);
  const { validation } = setting;
  if (validation.case === 'position' && validation.value.placeMark)
    validation.value.placeMark = create(PlaceMarkSchema, publicPlaceOf(validation.value.placeMark));
  return setting;
}

/** What everybody in a group sees of it alike. In a large one it is worked out once for all. */
function sharedInfoOf(service: Service, group: ChatGroup) {
  const { database } = service;
  const { waiting } = database.get<{ waiting: bigint }>(
    'SELECT count(*) AS waiting FROM group_application WHERE group_id = ? AND status = 1',
    [group.id],
  )!;
  const announcements = database.all<{ id: bigint; text: string; created_at: bigint; updated_at: bigint; editor: bigint }>(
    'SELECT * FROM group_announcement WHERE group_id = ? ORDER BY updated_at DESC',
    [group.id],
  );
  const info: GroupInfo = {
    groupId: group.id,
    groupDisplayId: `${group.display_id}`,
    name: group.name,
    owner: group.owner,
    introduction: group.introduction,
    avatarKey: shownAvatarOf(group),
    memberNumber: membersOf(service, group.id).length,
    maxMemberNum: MOST_MEMBERS,
    isFamily: Boolean(group.family),
    maxGroupManager: MOST_MANAGERS,
    remindThreshold: MANY_MEMBERS,
    sourceType: Number(group.source_type),
    sourceId: group.source_id,
    version: group.version,
    createTime: group.created_at,
    attribute: Number(group.attribute),
    validationSetting: Number(group.validation),
    autoValidationSetting: group.auto_validation ? publicRuleOf(group.auto_validation) : undefined,
    removeMemberSetting: Number(group.remove_member),
    groupTags: groupTags.filter(({ tagId }) => (JSON.parse(group.tag_ids) as string[]).includes(`${tagId}`)),
    groupLabels: (JSON.parse(group.labels) as string[]).map((text) => ({ text })),
    placeId: group.place_id,
    placeName: placeNameOf(group.place_id),
    placeMark: group.place_mark ? publicPlaceOf(fromBinary(PlaceMarkSchema, group.place_mark)) : undefined,
    groupStatus: group.ended ? GroupStatus.GROUP_STATUS_DELETED : GroupStatus.GROUP_STATUS_NORMAL,
  };
  return {
    info,
    waiting: Number(waiting),
    announcements: announcements.map((row) => ({
      id: row.id,
      text: row.text,
      createAt: row.created_at,
      updateAt: row.updated_at,
      editorId: row.editor,
    })),
  };
}

interface Sight {
  withOnline?: boolean;
  shared?: ReturnType<typeof sharedInfoOf>;
}

/** A group as one person sees it. */
export function groupInfoOf(service: Service, group: ChatGroup, viewer: bigint, { withOnline = false, shared }: Sight = {}): GroupInfo {
  const { info, waiting, announcements } = shared ?? sharedInfoOf(service, group);
  const member = memberOf(service, group.id, viewer);
  const isInGroup = isPresent(member) && !group.ended;
  return {
    ...info,
    onlineMemberNum: withOnline ? membersThere(service, group.id, viewer).size : undefined,
    announcements: isInGroup ? announcements : [],
    isInGroup,
    joinAt: isInGroup ? member.joined_at : undefined,
    unreadApplicationCount: isPresent(member) && member.role ? waiting : 0,
    notificationSetting: Number(member?.notification ?? 0n),
    muteStatus: group.muted ? MuteStatus.GROUP_BANNING : member?.muted ? MuteStatus.BANNING : MuteStatus.UNBANNING,
  };
}

/** What is told of a private group to whom nobody has called there. */
export const coverOf = ({ groupId, attribute, groupStatus, memberNumber, maxMemberNum, version }: GroupInfo): GroupInfo => ({
  groupId,
  attribute,
  groupStatus,
  memberNumber,
  maxMemberNum,
  version,
});

/** Stores what has changed about a group and tells everybody in it, and who has just left. */
export function changeGroup(service: Service, groupId: bigint, change: Partial<ChatGroup> = {}, alsoTell: readonly bigint[] = []): void {
  const { database } = service;
  const columns = Object.keys(change);
  database.run(
    `UPDATE chat_group SET ${columns.map((column) => `${column} = ?, `).join('')} version = (SELECT max(version) + 1 FROM chat_group) WHERE id = ?`,
    [...Object.values(change), groupId],
  );
  const group = groupOf(service, groupId);
  const shared = sharedInfoOf(service, group);
  for (const uid of new Set([...membersOf(service, groupId), ...alsoTell])) {
    const value = groupInfoOf(service, group, uid, { shared });
    service.pushToUser(uid, PushMessageSchema, { event: { case: 'groupInfoUpdate', value } });
  }
}

export const placeMarkBytes = (mark: MessageInitShape<typeof PlaceMarkSchema> | undefined) =>
  mark ? packed(PlaceMarkSchema, mark, LONGEST_RULE) : null;
export const autoValidationBytes = (setting: MessageInitShape<typeof AutoValidationSettingSchema> | undefined) =>
  setting ? packed(AutoValidationSettingSchema, setting, LONGEST_RULE) : null;
