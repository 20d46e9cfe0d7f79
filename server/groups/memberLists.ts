/*
 * Answers what is asked about the people of a group: the sorted list, the search by name, the
 * counts, who is online, and the role of one person. Except when somebody asks for their own role,
 * needSight or needMember decides first whether the caller may know. Presence comes from
 * membersThere as a set of uids, which the list also needs for its sorting. The list and the
 * search read all matching rows, cut out one page, and hand only that to memberInfosOf, so
 * profiles and tags are looked up for the shown rows alone.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { hasText, spellings } from '#core/spellings';
import type { ChannelOnlineSchema } from '#proto/friendship/online_pb';
import { GroupAttribute, MemberRole, OnlineStatus } from '#proto/group/enums_pb';
import { MemberSortDirection, MemberSortField } from '#proto/group/group_info_pb';
import { Group } from '#proto/group/group_pb';
import { GroupOnlineStatus } from '#proto/group/members_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { onlineInfosOf } from '#server/contacts/online';
import { peopleByUid } from '#server/profile/people';
import { groupOf, type Member, memberOf, membersOf, membersThere, needMember } from './groups';
import { memberTagsOf } from './memberTags';

/**
 * Limits what a client can ask for: 500 becomes 100, while 0 takes the default of the request,
 * which is 50 or 20.
 */
const MOST_PER_PAGE = 100;
const ONLINE_EACH_SECONDS = 30;

/** Who is in an open room of their own looks for company. */
function statusIn(uid: bigint, room: MessageInitShape<typeof ChannelOnlineSchema> | undefined): GroupOnlineStatus {
  // A room without ownerUserInfo compares undefined with the uid, so it counts as somebody else's
  // room.
  if (!room) return GroupOnlineStatus.GROUP_ONLINE_STATUS_ONLINE;
  return room.ownerUserInfo?.uid === uid ? GroupOnlineStatus.GROUP_ONLINE_STATUS_TEAM_UP : GroupOnlineStatus.GROUP_ONLINE_STATUS_ROOM;
}

/** Who is in a group. Of a private one that is told to its members alone. */
export function routes(router: Router, service: Service) {
  const { database } = service;

  // Members are checked for private groups only. The stored attribute is a bigint and has to
  // become a number before it can equal the enum.
  function needSight(groupId: bigint, viewer: bigint): void {
    if (Number(groupOf(service, groupId).attribute) === GroupAttribute.PRIVATE) needMember(service, groupId, viewer);
  }

  /** When somebody last wrote there; who never has, when they came. */
  const activeAt = `coalesce((SELECT sent_at FROM message WHERE receiver = group_id AND sender = group_member.uid AND receiver_kind = 3
    ORDER BY id DESC LIMIT 1), joined_at) AS active_at`;
  // Fetches the profiles of all rows in one call and keeps the order of the rows. The division is
  // one of bigints and drops the remainder, so 1999n gives 1n.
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

  // The owner first, then administrators, then all others.
  router.rpc(Group.method.getGroupMemberList, ({ groupId, count, loadMore, uidList, sortBy, onlineFirst }, context) => {
    const viewer = callerOf(context);
    needSight(groupId, viewer);
    const there = membersThere(service, groupId, viewer);
    // Both words go into the SQL text itself, so they are chosen from fixed ones and never copied
    // from the request. Without sortBy it is joined_at ASC, the earliest member first.
    const order = sortBy?.sortField === MemberSortField.MEMBER_SORT_LAST_ACTIVITY_AT ? 'active_at' : 'joined_at';
    const direction = sortBy?.sortDirection === MemberSortDirection.MEMBER_SORT_DESC ? 'DESC' : 'ASC';
    const size = Math.min(count || 50, MOST_PER_PAGE);
    const start = Number(loadMore?.cacheId ?? 0n);
    // An empty uidList gives '[]', which the query takes as no filter; 5n and 7n give '[5,7]'. The
    // query has no LIMIT, because the final order also depends on who is online, and that is known
    // only outside of it.
    const all = database.all<Member & { active_at: bigint }>(
      `SELECT group_member.*, ${activeAt}
       FROM group_member WHERE group_id = ?1 AND NOT gone AND (?2 = '[]' OR uid IN (SELECT value FROM json_each(?2)))
       ORDER BY ${order} ${direction}, joined_at`,
      [groupId, `[${uidList.join()}]`],
    );
    // The owner gets 0, others with a role 1, and everybody else 2, or 3 if they are away and
    // onlineFirst is set. Being away never moves somebody who has a role.
    const place = ({ uid, role }: Member) => {
      if (role) return Number(role) === MemberRole.ROLE_OWNER ? 0 : 1;
      return onlineFirst && !there.has(uid) ? 3 : 2;
    };
    const places = new Map(all.map((member) => [member, place(member)]));
    // The sort is stable, so people with the same place keep the order that the query gave them.
    const rows = all.sort((a, b) => places.get(a)! - places.get(b)!).slice(start, start + size);
    // The cacheId is simply the offset of the next page. With 120 members and a size of 50 the
    // pages start at 0, 50 and 100; the last would reach 150, so it brings no loadMore.
    const hasMore = all.length > start + size;
    return { groupMember: memberInfosOf(rows, there), loadMore: hasMore ? { cacheId: BigInt(start + size) } : undefined };
  });

  router.rpc(Group.method.searchGroupMember, ({ groupId, keyword, limit, offset }, context) => {
    const viewer = callerOf(context);
    needSight(groupId, viewer);
    // In SQL role = 0 is 0 for those who hold a role and 1 for the others, so role holders come
    // first.
    const found = database.all<Member & { active_at: bigint }>(
      `SELECT group_member.*, ${activeAt} FROM group_member JOIN profile USING (uid)
       WHERE group_id = ?1 AND NOT gone AND (${hasText('nickname', '?3')} OR username = ?2) ORDER BY role = 0, joined_at`,
      [groupId, keyword.trim(), spellings(keyword.trim())],
    );
    // The page is cut here and not in the query, so that found.length still gives the total of all
    // matches.
    const shown = found.slice(offset, offset + Math.min(limit || 20, MOST_PER_PAGE));
    return { members: memberInfosOf(shown, membersThere(service, groupId, viewer)), total: found.length };
  });

  router.rpc(Group.method.getGroupOnlineNumber, ({ groupId }, context) => {
    const viewer = callerOf(context);
    needSight(groupId, viewer);
    return { onlineMemberNum: membersThere(service, groupId, viewer).size, memberNumber: membersOf(service, groupId).length };
  });

  /** How many are in a room, and how many of its seats are taken */
  function countsIn(roomId: bigint) {
    // count(uid) passes over seats whose uid is null, which makes it the number of taken ones. An
    // aggregate without GROUP BY gives one row even for a room without seats, so the result is
    // there to be taken apart.
    const { people, seats, taken } = database.get<{ people: bigint; seats: bigint; taken: bigint }>(
      `SELECT (SELECT count(*) FROM presence WHERE room_id = ?1) AS people, count(*) AS seats, count(uid) AS taken
       FROM seat WHERE room_id = ?1`,
      [roomId],
    )!;
    return { memberCount: Number(people), micCount: Number(seats), onMicCount: Number(taken) };
  }
  router.rpc(Group.method.getGroupOnlineMembers, ({ groupId, number }, context) => {
    const viewer = callerOf(context);
    // Stricter than needSight: also in a group that isn't private, only members get this list.
    needMember(service, groupId, viewer);
    const there = membersThere(service, groupId, viewer);
    // Cut before anything else is looked up, since countsIn runs a query for each person who is in
    // a room.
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
    // Everybody may ask for their own role, even in a private group they aren't in; without a row
    // the answer is 0.
    if (uid !== callerOf(context)) needSight(groupId, callerOf(context));
    return { role: Number(memberOf(service, groupId, uid)?.role ?? 0n) };
  });
}
