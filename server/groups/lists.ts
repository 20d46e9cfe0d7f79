/*
 * Answers which groups there are and how much of them a caller may see. The lists share one query
 * helper that returns whole group rows, and groupInfoOf turns each row into what this viewer gets.
 * Lists keep private groups out within the SQL, while a single group is looked up first and then
 * cut down to its cover if need be.
 */
import { GroupAttribute } from '#proto/group/enums_pb';
import { type GetGroupListReq, Group } from '#proto/group/group_pb';
import { callerOf } from '#server/base/caller';
import type { Router, Service } from '#server/base/service';
import { coverOf, groupInfoOf } from './groupInfo';
import { type ChatGroup, groupOf, isKnownTo, MOST_GROUPS, memberOf } from './groups';
import { opensGroup } from './links';

const GROUPS_PER_SYNC = 200;
const MOST_PER_PAGE = 100;

/** Which groups there are, for one person */
export function routes(router: Router, service: Service) {
  // The condition becomes part of the SQL as it stands, so only fixed text belongs there; whatever
  // comes from a request goes into values.
  const groupsWhere = (condition: string, values: readonly (bigint | number)[]) =>
    service.database.all<ChatGroup>(`SELECT chat_group.* FROM chat_group ${condition}`, values);
  const isPublic = `attribute = ${GroupAttribute.PUBLIC}`;

  router.rpc(Group.method.getGroupInfo, ({ groupId, withOnlineNumber, invitation }, context) => {
    const viewer = callerOf(context);
    const group = groupOf(service, groupId);
    const info = groupInfoOf(service, group, viewer, { withOnline: withOnlineNumber });
    // Strangers get only the cover, unless their invitation code opens the group. A code stops
    // working once who shared it has left, because letGo clears their role and sets gone.
    return { groupInfo: isKnownTo(service, group, viewer) || opensGroup(service, groupId, invitation) ? info : coverOf(info) };
  });

  // What changed about the caller's groups, also that they are in one no more.
  router.rpc(Group.method.syncJoinedGroupInfo, ({ count, syncLoadMore }, context) => {
    const uid = callerOf(context);
    const size = Math.min(count || GROUPS_PER_SYNC, GROUPS_PER_SYNC);
    // Rows with gone = 1 are included on purpose, or clients would never hear that they are out.
    // The order by version has to stay, as the last version is where the next page starts.
    const groups = groupsWhere('JOIN group_member ON group_id = id WHERE uid = ? AND version > ? ORDER BY version LIMIT ?', [
      uid,
      syncLoadMore?.latestVersion ?? 0n,
      size,
    ]);
    // A full page may have more behind it and returns a cursor; a shorter one, say 137 of 200, is
    // the last. If exactly 200 are left, one more call comes back empty.
    return {
      groupInfo: groups.map((group) => groupInfoOf(service, group, uid)),
      syncLoadMore: groups.length === size ? { latestVersion: groups.at(-1)!.version } : undefined,
    };
  });

  /** Those that somebody runs, those that belong to a room or topic, or those that the caller has joined */
  function selected({ case: kind, value }: GetGroupListReq['selection'], caller: bigint, size: number): ChatGroup[] {
    switch (kind) {
      case 'ownerGroup':
        // Without an owner, the caller's own groups are meant. Private ones show up only if the
        // owner asked for is the caller.
        return groupsWhere(`WHERE owner = ?1 AND (${isPublic} OR owner = ?2) AND NOT ended ORDER BY id DESC LIMIT ?3`, [
          value.owner || caller,
          caller,
          size,
        ]);
      case 'sourceGroup':
        return groupsWhere(`WHERE source_id = ? AND source_type = ? AND ${isPublic} AND NOT ended ORDER BY id DESC LIMIT ?`, [
          value.sourceId,
          value.sourceType,
          size,
        ]);
      case 'joinGroup':
        return groupsWhere(
          'JOIN group_member ON group_id = id WHERE uid = ? AND owner <> uid AND NOT gone AND NOT ended ORDER BY joined_at DESC LIMIT ?',
          [caller, size],
        );
      default:
        return [];
    }
  }
  router.rpc(Group.method.getGroupList, ({ selection, count }, context) => {
    const uid = callerOf(context);
    const groups = selected(selection, uid, Math.min(count || 20, MOST_PER_PAGE));
    return {
      groupInfo: groups.map((group) => groupInfoOf(service, group, uid)),
      remainPlace: selection.case === 'ownerGroup' ? MOST_GROUPS : 0,
    };
  });

  // The public groups of somebody, for their profile; one's own all.
  router.rpc(Group.method.getGroupListByUser, ({ uid, count }, context) => {
    const viewer = callerOf(context);
    const groups = groupsWhere(
      `JOIN group_member ON group_id = id WHERE uid = ? AND NOT gone AND NOT ended AND (${isPublic} OR uid = ?)
       ORDER BY role = 1 DESC, joined_at DESC LIMIT ?`,
      [uid, viewer, Math.min(count || 20, MOST_PER_PAGE)],
    );
    // The role is that of the person whose profile it is, while the group info is made for the
    // viewer.
    return {
      groups: groups.map((group) => ({
        groupInfo: groupInfoOf(service, group, viewer),
        role: Number(memberOf(service, group.id, uid)?.role ?? 0n),
      })),
    };
  });
}
