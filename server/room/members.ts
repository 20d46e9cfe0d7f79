/*
 * Answers who is in a room, as pages of members and as the audience list that apps keep in step.
 * Member lists come from SQL fragments that listOf completes with paging and counts, and membersOf
 * then turns the uids into people with badges, role and seat details. The audience works by
 * presence revisions instead: each listener carries the revision of the one before, so an app can
 * place a newcomer or notice a gap. The routes ask for presence in the room before they read a
 * list.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Channel } from '#proto/channel/channel_pb';
import {
  type ChannelAudienceSchema,
  type ChannelMemberSchema,
  type GetChannelMemberListReq,
  GetChannelOnlineMemberListFilter,
} from '#proto/channel/members_pb';
import { callerOf } from '#server/base/caller';
import { pageOfOthers, shownIn } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { badgesOf, familyInfoOf } from '#server/profile/badges';
import { userInfosOf } from '#server/profile/people';
import { standingsOf } from '#server/profile/standing';
import { vipRanks } from '#server/profile/vipRanks';
import { needManager, needPresence, roleOf } from './rights';
import { type Room, roomOf } from './rooms';
import { playerDetails } from './seats';

/**
 * The shape for building a message leaves its fields optional; uid is made certain here.
 */
type Member = MessageInitShape<typeof ChannelMemberSchema> & { uid: bigint };
type Audience = MessageInitShape<typeof ChannelAudienceSchema>;

const PER_PAGE = 30;
/**
 * A request without a limit gets 30 people, one for 500 gets 100.
 */
const LONGEST_PAGE = 100;
/** So many listeners each app keeps in step. */
const AUDIENCE_WINDOW = 100;

/** People as the lists of a room show them. */
export function membersOf(service: Service, room: Room, uids: readonly bigint[], kind: Member['member'] = { case: undefined }): Member[] {
  // Looked up for all uids in one call, before the loop over people. Somebody without a standing
  // still gets an entry, with no medals and no badges.
  const standings = standingsOf(service, uids);
  return userInfosOf(service, uids).map(({ uid, nickname, gender }) => {
    const standing = standings.get(uid);
    const { medals: decorationList = [], ...badges } = standing ? { ...badgesOf(standing), familyInfo: familyInfoOf(standing) } : {};
    const person = { uid, nickname, gender, adminRole: roleOf(service, room, uid), decorationList, ...badges, member: kind };
    // The details of the player are spread last, so they win over a field of the same name in
    // person.
    return { ...person, ...playerDetails(service, room, uid) } as Member;
  });
}

/**
 * Both fragments end inside their WHERE clause, because listOf appends another AND condition to
 * them. The column place is what it sorts by.
 */
const present = 'SELECT uid, presence.revision AS place FROM presence WHERE room_id = ?1';
const looksAfter = 'SELECT uid, role AS place FROM room_role WHERE room_id = ?1';

/** Which people each list of a room holds, and in which order. */
type ListName = NonNullable<GetChannelMemberListReq['selection']['case']> | 'vipReq';
/**
 * Each sql must select uid and place, take the room as ?1 and end where " AND ..." can follow.
 * That is why the OR of onlineOwnerReq stands in brackets: AND binds tighter, and without them the
 * room condition and the paging would each apply to one half only. Its place is 0 for everybody,
 * so that list has no order of its own.
 */
const lists: { readonly [Name in ListName]: { sql: string; member: Member['member'] } } = {
  onlineReq: { sql: present, member: { case: 'onlineMember', value: {} } },
  underMicReq: {
    sql: `${present} AND uid IN (SELECT uid FROM seat WHERE room_id = ?1)`,
    member: { case: 'underMicMember', value: {} },
  },
  adminReq: { sql: looksAfter, member: { case: 'adminMember', value: {} } },
  onlineOwnerReq: {
    sql: `SELECT uid, 0 AS place FROM presence WHERE room_id = ?1 AND (uid = (SELECT owner_uid FROM room WHERE id = ?1)
          OR uid IN (SELECT uid FROM room_role WHERE room_id = ?1))`,
    member: { case: 'onlineMember', value: {} },
  },
  vipReq: {
    sql: `${present} AND uid IN (SELECT uid FROM earned WHERE vip >= ${vipRanks[0]!.threshold})`,
    member: { case: 'onlineMember', value: {} },
  },
  blockReq: { sql: 'SELECT uid, since AS place FROM room_silence WHERE room_id = ?1', member: { case: 'blockMember', value: {} } },
};

interface Listener {
  uid: bigint;
  revision: bigint;
  /**
   * Null for the first person of the room, who has nobody before them.
   */
  left_revision: bigint | null;
}

/** The people of a room in the order of their coming, each linked to the one before. */
function listenersOf({ database }: Service, roomId: bigint, after: bigint, until: bigint, limit: number): Listener[] {
  // The inner query links everybody of the room before the outer one cuts out the range. With
  // revisions 3, 7 and 9 and after = 3, the rows are 7 (left 3) and 9 (left 7). Filtered inside, 7
  // would seem to be the first of the room. The range leaves out "after" and includes "until".
  return database.all<Listener>(
    `SELECT * FROM (SELECT uid, revision, lag(revision) OVER (ORDER BY revision) AS left_revision FROM presence WHERE room_id = ?)
     WHERE revision > ? AND revision <= ? ORDER BY revision LIMIT ?`,
    [roomId, after, until, limit],
  );
}

function audiencesOf(service: Service, roomId: bigint, listeners: readonly Listener[]): Audience[] {
  const room = roomOf(service, roomId);
  const people = membersOf(
    service,
    room,
    listeners.map(({ uid }) => uid),
  );
  // People are matched to listeners by index, so membersOf has to return one entry for each uid,
  // in the order given. A leftRevision of 0 means that nobody came before.
  return listeners.map(({ revision, left_revision }, index) => ({
    member: people[index],
    revision,
    leftRevision: left_revision ?? 0n,
  }));
}

/**
 * Stands for "no upper end". It still fits the signed 64-bit integers of SQLite, whose largest is
 * 2^63 - 1.
 */
const LAST = 2n ** 62n;

/** Who has just come in, for the lists of those who are there. */
export const newcomer = (service: Service, roomId: bigint, revision: bigint): Audience | undefined =>
  audiencesOf(service, roomId, listenersOf(service, roomId, revision - 1n, revision, 1))[0];

/** Who moves up into the part of the list that apps keep, once somebody has left it. */
export function movedUp(service: Service, roomId: bigint): Audience | undefined {
  // Has to be read after the person who left is gone from presence, or the last of the window is
  // somebody the apps have already.
  const window = listenersOf(service, roomId, 0n, LAST, AUDIENCE_WINDOW);
  // With 99 or fewer left, everybody was within the window before, so nobody moves up. With 100 or
  // more, the hundredth is the one who was number 101.
  return window.length < AUDIENCE_WINDOW ? undefined : audiencesOf(service, roomId, window.slice(-1))[0];
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  // The cursor carries the uids already shown rather than an offset, so people who come or go
  // between two pages don't shift the rest. One row more than the page is fetched to learn whether
  // another page follows. The total is counted without leaving out those shown, so it covers the
  // whole list on each page.
  function listOf(roomId: bigint, name: keyof typeof lists, size: number, cursor: Uint8Array) {
    const { sql, member } = lists[name];
    const shown = shownIn(cursor);
    const others = `${sql} AND uid NOT IN (SELECT value FROM json_each(?3)) ORDER BY place LIMIT ?2`;
    const found = database.all<{ uid: bigint }>(others, [roomId, size + 1, shown]);
    const { rows, loadMore } = pageOfOthers(found, size, shown, ({ uid }) => uid);
    const uids = rows.map(({ uid }) => uid);
    const { people } = database.get<{ people: bigint }>(`SELECT count(*) AS people FROM (${sql})`, [roomId])!;
    return { rows: membersOf(service, roomOf(service, roomId), uids, member), total: Number(people), next: loadMore };
  }

  // Without a selection this is the list of who is online. The list of silenced people takes a
  // manager, in addition to being in the room.
  router.rpc(Channel.method.getChannelMemberList, ({ channelId, selection, limit, loadMore }, context) => {
    needPresence(service, channelId, callerOf(context));
    if (selection.case === 'blockReq') needManager(service, roomOf(service, channelId), callerOf(context));
    const size = Math.min(limit || PER_PAGE, LONGEST_PAGE);
    const { rows, total, next } = listOf(channelId, selection.case ?? 'onlineReq', size, loadMore);
    return { channelMemberList: rows, totalCount: total, loadMore: next };
  });

  router.rpc(Channel.method.getChannelOnlineMemberList, ({ channelId, loadMore, filter }, context) => {
    needPresence(service, channelId, callerOf(context));
    const list = filter === GetChannelOnlineMemberListFilter.VIP_USER ? 'vipReq' : 'onlineReq';
    const { rows, total, next } = listOf(channelId, list, PER_PAGE, loadMore);
    return { channelMemberList: rows, totalCount: total, loadMore: next };
  });

  // An offset reads from lastRev to the end, "between" reads the given range, and no position at
  // all starts from revision 0. The start is excluded, so an app passes the last revision it has.
  // A limit of 0 or above the window becomes 100, and the extra row asked for only decides
  // loadMore.
  router.rpc(Channel.method.getChannelAudienceList, ({ channelId, position }, context) => {
    needPresence(service, channelId, callerOf(context));
    const { lastRev = 0n, limit = 0 } = position.case === 'offset' ? position.value : {};
    const { startRev = lastRev, endRev = LAST } = position.case === 'between' ? position.value : {};
    const size = Math.min(limit || AUDIENCE_WINDOW, AUDIENCE_WINDOW);
    const listeners = listenersOf(service, channelId, startRev, endRev, size + 1);
    const audiences = audiencesOf(service, channelId, listeners.slice(0, size));
    const total = database.get<{ people: bigint }>('SELECT count(*) AS people FROM presence WHERE room_id = ?', [channelId])!;
    return { audiences, total: Number(total.people), headLen: audiences.length, loadMore: listeners.length > size };
  });
}
