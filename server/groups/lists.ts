import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { hasText, spellings } from '#core/spellings';
import type { ChannelOnlineSchema } from '#proto/friendship/online_pb';
import { GroupAttribute, MemberRole, OnlineStatus } from '#proto/group/enums_pb';
import { MemberSortDirection, MemberSortField } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { GroupOnlineStatus } from '#proto/group/members_pb';
import { PushMessageSchema } from '#proto/group/pushes_pb';
import { GroupSystemMessageGroupMessageType as Notice } from '#proto/messenger/notices_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { callerOf } from '#server/caller';
import { onlineInfosOf } from '#server/contacts/online';
import { peopleByUid } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { changeGroup, coverOf, groupInfoOf } from './groupInfo';
import {
  type ChatGroup,
  groupOf,
  isKnownTo,
  type Member,
  MOST_GROUPS,
  MOST_MANAGERS,
  memberOf,
  membersOf,
  membersThere,
  needGroupOwner,
  needMember,
} from './groups';
import { opensGroup } from './links';
import { memberTagsOf } from './memberTags';
import { noteInGroup, tellDecision } from './notes';

const GROUPS_PER_SYNC = 200;
const MOST_PER_PAGE = 100;
const ONLINE_EACH_SECONDS = 30;

/** Who is in an open room of their own looks for company. */
function statusIn(uid: bigint, room: MessageInitShape<typeof ChannelOnlineSchema> | undefined): GroupOnlineStatus {
  if (!room) return GroupOnlineStatus.GROUP_ONLINE_STATUS_ONLINE;
  return room.ownerUserInfo?.uid === uid ? GroupOnlineStatus.GROUP_ONLINE_STATUS_TEAM_UP : GroupOnlineStatus.GROUP_ONLINE_STATUS_ROOM;
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  /** Who is in a private group is told to its members alone. */
  function needSight(groupId: bigint, viewer: bigint): void {
    if (Number(groupOf(service, groupId).attribute) === GroupAttribute.PRIVATE) needMember(service, groupId, viewer);
  }

  const groupsWhere = (condition: string, values: readonly (bigint | number)[]) =>
    database.all<ChatGroup>(`SELECT chat_group.* FROM chat_group ${condition}`, values);
  /** When somebody last wrote there; who never has, when they came. */
  const activeAt = `coalesce((SELECT sent_at FROM message WHERE receiver = group_id AND sender = group_member.uid AND receiver_kind = 3
    ORDER BY id DESC LIMIT 1), joined_at) AS active_at`;
  const memberInfosOf = (rows: readonly (Member & { active_at: bigint })[], there: ReadonlySet<bigint>) => {
    const people = peopleByUid(service, rows, ({ uid }) => uid);
    return rows.map(({ uid, role, joined_at, active_at }) => ({
      userInfo: people.get(uid),
      role: Number(role),
      onlineStatus: there.has(uid) ? OnlineStatus.ONLINE : OnlineStatus.OFFLINE,
      joinAt: joined_at,
      lastActivityAt: active_at / 1000n,
      tag: memberTagsOf(service, uid),
    }));
  };

  function countsIn(roomId: bigint) {
    const { people, seats, taken } = database.get<{ people: bigint; seats: bigint; taken: bigint }>(
      `SELECT (SELECT count(*) FROM presence WHERE room_id = ?1) AS people, count(*) AS seats, count(uid) AS taken
       FROM seat WHERE room_id = ?1`,
      [roomId],
    )!;
    return { memberCount: Number(people), micCount: Number(seats), onMicCount: Number(taken) };
  }

  router.rpc(Group.method.getGroupInfo, ({ groupId, withOnlineNumber, invitation }, context) => {
    const viewer = callerOf(context);
    const group = groupOf(service, groupId);
    const info = groupInfoOf(service, group, viewer, { withOnline: withOnlineNumber });
    return { groupInfo: isKnownTo(service, group, viewer) || opensGroup(service, groupId, invitation) ? info : coverOf(info) };
  });

  // What changed about the caller's groups, also that they are in one no more.
  router.rpc(Group.method.syncJoinedGroupInfo, ({ count, syncLoadMore }, context) => {
    const uid = callerOf(context);
    const size = Math.min(count || GROUPS_PER_SYNC, GROUPS_PER_SYNC);
    const groups = groupsWhere('JOIN group_member ON group_id = id WHERE uid = ? AND version > ? ORDER BY version LIMIT ?', [
      uid,
      syncLoadMore?.latestVersion ?? 0n,
      size,
    ]);
    return {
      groupInfo: groups.map((group) => groupInfoOf(service, group, uid)),
      syncLoadMore: groups.length === size ? { latestVersion: groups.at(-1)!.version } : undefined,
    };
  });

  router.rpc(Group.method.getGroupList, ({ selection, count }, context) => {
    const uid = callerOf(context);
    const size = Math.min(count || 20, MOST_PER_PAGE);
    const { groups, remainPlace = 0 } = ((): { groups: ChatGroup[]; remainPlace?: number } => {
      switch (selection.case) {
        case 'ownerGroup':
          return {
            groups: groupsWhere('WHERE owner = ? AND attribute = 1 AND NOT ended ORDER BY id DESC LIMIT ?', [
              selection.value.owner || uid,
              size,
            ]),
            remainPlace: MOST_GROUPS,
          };
        case 'sourceGroup':
          return {
            groups: groupsWhere('WHERE source_id = ? AND source_type = ? AND attribute = 1 AND NOT ended ORDER BY id DESC LIMIT ?', [
              selection.value.sourceId,
              selection.value.sourceType,
              size,
            ]),
          };
        case 'joinGroup':
          return {
            groups: groupsWhere(
              'JOIN group_member ON group_id = id WHERE uid = ? AND owner != uid AND NOT gone AND NOT ended ORDER BY joined_at DESC LIMIT ?',
              [uid, size],
            ),
          };
        default:
          return { groups: [] };
      }
    })();
    return { groupInfo: groups.map((group) => groupInfoOf(service, group, uid)), remainPlace };
  });

  // The public groups of somebody, for their profile; one's own all.
  router.rpc(Group.method.getGroupListByUser, ({ uid, count }, context) => {
    const viewer = callerOf(context);
    const groups = groupsWhere(
      'JOIN group_member ON group_id = id WHERE uid = ? AND NOT gone AND NOT ended AND (attribute = 1 OR uid = ?) ORDER BY role = 1 DESC, joined_at DESC LIMIT ?',
      [uid, viewer, Math.min(count || 20, MOST_PER_PAGE)],
    );
    return {
      groups: groups.map((group) => ({
        groupInfo: groupInfoOf(service, group, viewer),
        role: Number(memberOf(service, group.id, uid)?.role ?? 0n),
      })),
    };
  });

  router.rpc(Group.method.getGroupMemberList, ({ groupId, count, loadMore, uidList, sortBy, onlineFirst }, context) => {
    needSight(groupId, callerOf(context));
    const there = membersThere(service, groupId, callerOf(context));
    const order = sortBy?.sortField === MemberSortField.MEMBER_SORT_LAST_ACTIVITY_AT ? 'active_at' : 'joined_at';
    const direction = sortBy?.sortDirection === MemberSortDirection.MEMBER_SORT_DESC ? 'DESC' : 'ASC';
    const size = Math.min(count || 50, MOST_PER_PAGE);
    const start = Number(loadMore?.cacheId ?? 0n);
    const all = database.all<Member & { active_at: bigint }>(
      `SELECT group_member.*, ${activeAt}
       FROM group_member WHERE group_id = ?1 AND NOT gone AND (?2 = '[]' OR uid IN (SELECT value FROM json_each(?2)))
       ORDER BY ${order} ${direction}, joined_at`,
      [groupId, `[${uidList.join()}]`],
    );
    const place = ({ uid, role }: Member) => {
      if (role) return Number(role) === MemberRole.ROLE_OWNER ? 0 : 1;
      return onlineFirst && !there.has(uid) ? 3 : 2;
    };
    const places = new Map(all.map((member) => [member, place(member)]));
    const rows = all.sort((a, b) => places.get(a)! - places.get(b)!).slice(start, start + size);
    const hasMore = all.length > start + size;
    return { groupMember: memberInfosOf(rows, there), loadMore: hasMore ? { cacheId: BigInt(start + size) } : undefined };
  });

  router.rpc(Group.method.searchGroupMember, ({ groupId, keyword, limit, offset }, context) => {
    needSight(groupId, callerOf(context));
    const found = database.all<Member & { active_at: bigint }>(
      `SELECT group_member.*, ${activeAt} FROM group_member JOIN profile USING (uid)
       WHERE group_id = ?1 AND NOT gone AND (${hasText('nickname', '?3')} OR username = ?2) ORDER BY role = 0, joined_at`,
      [groupId, keyword.trim(), spellings(keyword.trim())],
    );
    const shown = found.slice(offset, offset + Math.min(limit || 20, MOST_PER_PAGE));
    return { members: memberInfosOf(shown, membersThere(service, groupId, callerOf(context))), total: found.length };
  });

  router.rpc(Group.method.getGroupOnlineNumber, ({ groupId }, context) => {
    const viewer = callerOf(context);
    needSight(groupId, viewer);
    return { onlineMemberNum: membersThere(service, groupId, viewer).size, memberNumber: membersOf(service, groupId).length };
  });

  router.rpc(Group.method.getGroupOnlineMembers, ({ groupId, number }, context) => {
    const viewer = callerOf(context);
    needMember(service, groupId, viewer);
    const there = membersThere(service, groupId, viewer);
    const uids = membersOf(service, groupId)
      .filter((uid) => uid !== viewer && there.has(uid))
      .slice(0, Math.min(number || 20, MOST_PER_PAGE));
    const people = peopleByUid(service, uids, (uid) => uid);
    const members = onlineInfosOf(service, uids, viewer).map(({ uid, channelOnline }) => ({
      userInfo: people.get(uid!),
      status: OnlineStatus.ONLINE,
      channelInfo: channelOnline && {
        channelId: channelOnline.channel?.channelId,
        msg: channelOnline.channel?.name,
        tabType: channelOnline.channelTabInfo?.tabType,
      },
      channelStatistics: channelOnline && countsIn(channelOnline.channel!.channelId!),
      groupOnlineStatus: statusIn(uid!, channelOnline),
    }));
    return { members, refreshInterval: ONLINE_EACH_SECONDS };
  });

  router.rpc(Group.method.getGroupRole, ({ groupId, uid }, context) => {
    if (uid !== callerOf(context)) needSight(groupId, callerOf(context));
    return { role: Number(memberOf(service, groupId, uid)?.role ?? 0n) };
  });

  router.rpc(Group.method.setMemberRole, ({ groupId, uidList, role }, context) => {
    const opUid = callerOf(context);
    needGroupOwner(service, groupId, opUid);
    if (role === MemberRole.ROLE_OWNER) throw refusal(Code.InvalidArgument, 'ONE_OWNER', 'A group has one owner');
    const oldRole = role === MemberRole.ROLE_MANAGER ? MemberRole.ROLE_NORMAL : MemberRole.ROLE_MANAGER;
    const members = membersOf(service, groupId);
    const changed = uidList.filter((uid) => members.includes(uid) && Number(memberOf(service, groupId, uid)!.role) === oldRole);
    const managers = members.filter((uid) => Number(memberOf(service, groupId, uid)!.role) === MemberRole.ROLE_MANAGER);
    if (role === MemberRole.ROLE_MANAGER && managers.length + changed.length > MOST_MANAGERS)
      throw refusal(Code.ResourceExhausted, 'TOO_MANY_MANAGERS', `The group supports up to ${MOST_MANAGERS} administrators`);

    database.transaction(() => {
      for (const target of changed) {
        database.run('UPDATE group_member SET role = ? WHERE group_id = ? AND uid = ?', [role, groupId, target]);
        const isNamed = role === MemberRole.ROLE_MANAGER;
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
      changeGroup(service, groupId);
      for (const uid of members) {
        const value = { opUid, targetUidList: changed, oldRole, newRole: role };
        service.pushToUser(uid, PushMessageSchema, { event: { case: 'changeRoleEvent', value } });
      }
    });
    return {};
  });
}
