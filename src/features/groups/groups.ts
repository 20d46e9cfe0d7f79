import { fromBinary, type MessageInitShape, toBinary } from '@bufbuild/protobuf';
import { computed, type ReadonlySignal, signal } from '@preact/signals';
import { database, insertRow, type Row, runDbSafely, whenCompared } from '#core/database/database';
import { logInfo, logWarn } from '#core/log';
import { subscribePush, whenHeard } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import { chats, groupPeer, keepGroupMessages, leaveGroupMessages, removeChat, sessionIdOf, tellsOfRemoval } from '#features/chat';
import { GroupAttribute, GroupNotificationSetting } from '#proto/group/enums_pb';
import { type GroupInfo, GroupInfoSchema, GroupStatus } from '#proto/group/group_info_pb';
import { type CreateGroupReqSchema, Group } from '#proto/group/group_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import { forgetRoles, renewRoles } from './members/roles';

const tag = 'ChatGroupListModel';
const GROUPS_PER_SYNC = 200;

const known = signal<ReadonlyMap<bigint, GroupInfo>>(new Map());
/** The groups that the signed-in user is in, by id. Whoever has left one finds it here no more. */
export const groups: ReadonlySignal<ReadonlyMap<bigint, GroupInfo>> = known;

const byJoining = (a: GroupInfo, b: GroupInfo) => Number(b.joinAt - a.joinAt);
export const ownGroups = computed(() => [...known.value.values()].filter(({ owner }) => owner === currentUserId.value).sort(byJoining));
export const joinedGroups = computed(() => [...known.value.values()].filter(({ owner }) => owner !== currentUserId.value).sort(byJoining));

/** The person wants to hear nothing from this group. */
export const isNotificationOff = (groupId: bigint): boolean =>
  known.value.get(groupId)?.notificationSetting === GroupNotificationSetting.NOTIFICATION_OFF;

function showGroups(infos: readonly GroupInfo[]): void {
  const session = sessionScope();
  const next = new Map(known.peek());
  for (const info of infos) {
    if (info.isInGroup) {
      next.set(info.groupId, info);
      keepGroupMessages(info.groupId, session);
    } else {
      next.delete(info.groupId);
      leaveGroupMessages(info.groupId);
    }
  }
  known.value = next;
}

/** Takes over what the service tells about groups, unless something newer is known. */
async function updateGroups(infos: readonly GroupInfo[]): Promise<void> {
  const before = known.peek();
  const news = infos.filter(({ groupId, version }) => version >= (before.get(groupId)?.version ?? 0n));
  if (!news.length) return;
  showGroups(news);
  const rows = news.map((info) => insertRow('my_group_contacts', { group_id: `${info.groupId}`, buffer: toBinary(GroupInfoSchema, info) }));
  await runDbSafely(tag, () => database.transaction(rows));
  // The conversation stays when it tells that the group was disbanded, or the person put out of it.
  const left = news.filter(
    ({ groupId, isInGroup, groupStatus }) => !isInGroup && before.has(groupId) && groupStatus !== GroupStatus.GROUP_STATUS_DELETED,
  );
  for (const { groupId } of left) {
    const chat = chats.peek().get(sessionIdOf(groupPeer(groupId)));
    if (chat && !(chat.payload && tellsOfRemoval(chat.payload))) await removeChat(chat.sessionId);
  }
}

async function loadGroupsFromDb(session: Scope): Promise<void> {
  const rows = await runDbSafely(tag, () => database.all<Row>('SELECT buffer FROM my_group_contacts WHERE buffer IS NOT NULL'), []);
  if (session.ended) return;
  const stored = rows.map(({ buffer }) => fromBinary(GroupInfoSchema, buffer as Uint8Array));
  showGroups(stored.filter(({ groupId }) => !known.peek().has(groupId)));
}

/** How far this device has followed the list of groups. A single group that was asked for may be newer. */
const openPlaces = () => openBox<bigint>('user_seq_box');
const placeKey = () => `group_list_${currentUserId.peek()}`;

/** Fetches what has changed about the person's groups since the last time, 200 at a time. */
async function syncGroupList(latestVersion: bigint, session: Scope): Promise<void> {
  if (session.ended) return;
  const request = { count: GROUPS_PER_SYNC, syncLoadMore: { latestVersion } };
  const { groupInfo, syncLoadMore } = await unaryCall(Group.method.syncJoinedGroupInfo, request, { silent: true });
  if (session.ended) return;
  logInfo(tag, `syncGroupList get ${groupInfo.length} groups from server`);
  await updateGroups(groupInfo);
  const last = groupInfo.at(-1);
  if (last && !session.ended) await (await openPlaces()).set(placeKey(), last.version);
  if (syncLoadMore?.latestVersion) await syncGroupList(syncLoadMore.latestVersion, session);
}

/** Which groups the person has silenced, also on other devices: that is no news about the group itself. */
async function syncSilence(session: Scope): Promise<void> {
  const { settingMap } = await unaryCall(Group.method.getGroupNotificationSetting, {}, { silent: true });
  if (session.ended) return;
  const changed = [...known.peek().values()].flatMap((info) => {
    const notificationSetting = settingMap[String(info.groupId)];
    return notificationSetting === undefined || notificationSetting === info.notificationSetting ? [] : { ...info, notificationSetting };
  });
  await updateGroups(changed);
}

/** Keeps the groups of whoever is signed in on this device, until they sign out. */
export function keepGroups(session: Scope): void {
  session.own(() => {
    known.value = new Map();
    forgetRoles();
  });
  subscribePush(
    PushMessageSchema,
    ({ event }) => {
      if (event.case === 'groupInfoUpdate') void updateGroups([event.value]);
      else if (event.case === 'dropOutFromGroup' && event.value.groupInfoUpdate) void updateGroups([event.value.groupInfoUpdate]);
      else if (event.case === 'changeRoleEvent') renewRoles(event.value.targetUidList);
    },
    session,
  );
  // Those that this device knows show at once, also without a network.
  const stored = loadGroupsFromDb(session);
  whenHeard(async () => {
    await stored;
    await whenCompared();
    const place = (await openPlaces()).get(placeKey()) ?? 0n;
    await loadGroupsFromDb(session); // another tab may have gone on from there
    await syncGroupList(place, session);
    await syncSilence(session);
  }, session);
}

/**
 * Reads a group afresh; it also shows groups that the person is not in. A private one has a name only for who is
 * invited, also by a link with an `invitation`.
 */
export async function fetchGroupInfo(groupId: bigint, invitation?: bigint): Promise<GroupInfo> {
  const { groupInfo } = await unaryCall(Group.method.getGroupInfo, { groupId, withOnlineNumber: true, invitation });
  if (groupInfo!.isInGroup || known.peek().has(groupId)) await updateGroups([groupInfo!]);
  return groupInfo!;
}

/**
 * Shows at once what has just changed about a group. When nobody answers, it has changed all the same: a push or the next
 * sign-in tells.
 */
export const refreshGroup = (groupId: bigint): Promise<unknown> =>
  fetchGroupInfo(groupId).catch((error) => logWarn(tag, 'the change shows later', error));

/** The same request, asked again after its answer got lost, makes no second group. */
export async function createGroup(request: MessageInitShape<typeof CreateGroupReqSchema>): Promise<NewGroup> {
  const { groupId } = await unaryCall(Group.method.createGroup, request, { once: true });
  await refreshGroup(groupId);
  return { groupId, name: request.name ?? '', attribute: request.attribute ?? GroupAttribute.PUBLIC };
}
export type NewGroup = Pick<GroupInfo, 'groupId' | 'name' | 'attribute'>;

export async function exitGroup(groupId: bigint): Promise<void> {
  await unaryCall(Group.method.exitGroup, { groupId });
  await refreshGroup(groupId);
}

export async function disbandGroup(groupId: bigint): Promise<void> {
  await unaryCall(Group.method.deleteGroup, { groupId });
  await refreshGroup(groupId);
}

/** Silences a group for this person, or lets it be heard again. */
export async function setNotification(info: GroupInfo, isOn: boolean): Promise<void> {
  const setting = isOn ? GroupNotificationSetting.NOTIFICATION_DEFAULT_ON : GroupNotificationSetting.NOTIFICATION_OFF;
  await unaryCall(Group.method.notificationSetting, { groupId: info.groupId, uid: currentUserId.peek(), setting });
  // The group may have changed while the person was asked.
  await updateGroups([{ ...(known.peek().get(info.groupId) ?? info), notificationSetting: setting }]);
}
