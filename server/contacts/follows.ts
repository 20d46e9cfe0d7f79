/*
 * Keeps who follows whom and who blocks whom, and lets devices catch up with changes to their
 * list. Each person's follows carry rising sequence numbers; a device sends the last one it knows
 * to sync and gets what lies above it. So a change that a follower should see has to move their
 * row to a new number, as setFollow does for both sides and renewContact for a new name. An ended
 * follow stays as a row, or sync would have nothing to report it with. Blocks live in a table of
 * their own and are checked in both directions.
 */
import { Code } from '@connectrpc/connect';
import { RelationBaseRelation, Relationship } from '#proto/friendship/follows_pb';
import { Friendship } from '#proto/friendship/friendship_pb';
import { FriendshipMessageAction, ImNotifyMessageSchema } from '#proto/messenger/notify_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { peopleByUid, userInfoOf, userInfosOf } from '#server/profile/people';

const CHANGES_PER_SYNC = 200;
const PEOPLE_PER_PAGE = 30;

/**
 * A row of follow, from uid to target. sequence is counted within the list of uid, since is the
 * time of the latest begin or end, and friends isn't stored but worked out by the query through
 * areFriends.
 */
interface Follow {
  uid: bigint;
  target: bigint;
  sequence: bigint;
  ended: bigint;
  since: bigint;
  friends: bigint;
}

/** In queries on `follow`: whether the two follow each other. */
export const areFriends =
  'EXISTS (SELECT 1 FROM follow AS back WHERE back.uid = follow.target AND back.target = follow.uid AND NOT back.ended)';

/**
 * One direction only, and an ended follow doesn't count although its row is still there.
 */
export const follows = ({ database }: Service, uid: bigint, target: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM follow WHERE uid = ? AND target = ? AND NOT ended', [uid, target]));

export const blocks = ({ database }: Service, uid: bigint, target: bigint): boolean =>
  Boolean(database.get('SELECT 1 FROM block WHERE uid = ? AND target = ?', [uid, target]));

/** Those who follow somebody and have the app open */
export const followersHere = ({ database, isConnected }: Service, uid: bigint): bigint[] =>
  database
    .all<{ uid: bigint }>('SELECT uid FROM follow WHERE target = ? AND NOT ended', [uid])
    .flatMap((follower) => (isConnected(follower.uid) ? follower.uid : []));

/** Whether one of the two wants nothing to do with the other. */
export const isBlockBetween = (service: Service, one: bigint, other: bigint): boolean =>
  blocks(service, one, other) || blocks(service, other, one);

/** Refuses what would reach somebody between whom and the caller there is a block. */
export function needNoBlock(service: Service, uid: bigint, to: bigint): void {
  // If both have blocked each other, the caller hears about the other's block first.
  if (blocks(service, to, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take messages from you');
  if (blocks(service, uid, to)) throw refusal(Code.FailedPrecondition, 'BLOCK', 'You have blocked this person');
}

/** The number of the latest change in somebody's list of follows. */
export const latestChange = ({ database }: Service, uid: bigint): bigint =>
  database.get<{ latest: bigint }>('SELECT coalesce(max(sequence), 0) AS latest FROM follow WHERE uid = ?', [uid])!.latest;

/** Begins or ends a follow and tells both people. Returns the number of the change in uid's list. */
export function setFollow(service: Service, uid: bigint, target: bigint, ended = false): bigint {
  const { database, now } = service;
  return database.transaction(() => {
    // Stops when there is nothing to change: a follow that already runs, or an end where no follow
    // runs. Following twice thus uses up no number and pushes nothing, and the caller still gets
    // the latest number of the list.
    if (follows(service, uid, target) !== ended) return latestChange(service, uid);
    const sequence = latestChange(service, uid) + 1n;
    // Following again after an end takes up the old row with a new number and time, so there is
    // one row for a pair in each direction.
    database.run(
      `INSERT INTO follow (uid, target, sequence, ended, since) VALUES (?1, ?2, ?3, ?4, ?5)
       ON CONFLICT DO UPDATE SET sequence = ?3, ended = ?4, since = ?5`,
      [uid, target, sequence, ended, now()],
    );
    // Whether the two are friends has changed in the other's list as well.
    const others = latestChange(service, target) + 1n;
    // Touches a row only if the target follows back. If Cleo follows Ben, who already follows her,
    // his row moves from 4 to 5, say, and his next sync after 4 brings it with isFriends set.
    // Otherwise no row matches and the number stays free.
    database.run('UPDATE follow SET sequence = ? WHERE uid = ? AND target = ? AND NOT ended', [others, target, uid]);
    const action = ended ? FriendshipMessageAction.UNFOLLOW : FriendshipMessageAction.FOLLOW;
    for (const person of [uid, target]) {
      // Read after both updates, and for each person from their own list, as the numbers of two
      // lists have nothing to do with each other.
      const value = { lastSequence: latestChange(service, person), fromUid: uid, toUid: target, action };
      service.pushToUser(person, ImNotifyMessageSchema, { notice: { case: 'syncContent', value } });
    }
    return sequence;
  });
}

/** Who follows somebody has their name on the device, and takes the new one with the next changes to the list. */
export function renewContact({ database }: Service, uid: bigint): void {
  // Moves the row about this person to the end of each follower's list. The subquery looks at the
  // follower whose row is being updated, so one whose list has reached 12 gets 13 and another at 3
  // gets 4. Ended follows are left alone.
  database.run(
    `UPDATE follow SET sequence = 1 + (SELECT max(sequence) FROM follow AS own WHERE own.uid = follow.uid)
     WHERE target = ? AND NOT ended`,
    [uid],
  );
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  /** Follow records with the person at their other end. */
  function withPeople(rows: readonly Follow[], end: 'uid' | 'target') {
    // Looks everybody up at once and puts them back by uid, so the rows keep their order. A row
    // whose person isn't in the map stays in the result without userInfo.
    const people = peopleByUid(service, rows, (row) => row[end]);
    return rows.map((row) => ({
      userInfo: people.get(row[end]),
      avatarKey: people.get(row[end])?.avatarObjectKey,
      isFriends: Boolean(row.friends),
      isDropped: Boolean(row.ended),
      createAt: row.since,
    }));
  }

  router.rpc(Friendship.method.unFollow, ({ toUid }, context) => ({
    lastFromSequence: setFollow(service, callerOf(context), toUid, true),
  }));

  router.rpc(Friendship.method.sync, ({ sequenceId }, context) => {
    // Ended follows are included on purpose of isDropped: the device learns from them whom to
    // remove. The rising order matters with the limit, because the last number returned is where
    // the next call goes on, and nothing below it may be left out.
    const changes = database.all<Follow>(
      `SELECT *, ${areFriends} AS friends FROM follow WHERE uid = ? AND sequence > ? ORDER BY sequence LIMIT ?`,
      [callerOf(context), sequenceId, CHANGES_PER_SYNC],
    );
    // With changes 6 and 7 after 5 the device gets 7 to go on from; without changes it gets its
    // own number back. A full batch of 200 sets continue, also if nothing follows, and then the
    // next call comes back empty.
    return {
      followings: withPeople(changes, 'target'),
      lastSequenceId: changes.at(-1)?.sequence ?? sequenceId,
      continue: changes.length === CHANGES_PER_SYNC,
    };
  });

  router.rpc(Friendship.method.getFollowUserList, ({ list, loadMore, count }) => {
    // The first name is the column to search by, the second the end to show. For followers the
    // given uid is the target and those at uid are shown. Both go into the query as text, which
    // works because they come from these two fixed pairs and not from the request.
    const [own, other] = list.case === 'followerListByUid' ? (['target', 'uid'] as const) : (['uid', 'target'] as const);
    // Zero means that no count was given and becomes 30; 500 is cut to 100.
    const size = Math.min(count || PEOPLE_PER_PAGE, 100);
    // Despite its name, lastId is an offset here: after a page of 30 from the start it is 30, then
    // 60.
    const start = loadMore?.lastId ?? 0n;
    // One row beyond the page is read and not shown; if it is there, this isn't the last page.
    const rows = database.all<Follow>(
      `SELECT *, ${areFriends} AS friends FROM follow WHERE ${own} = ? AND NOT ended ORDER BY since DESC LIMIT ? OFFSET ?`,
      [list.value ?? 0n, size + 1, start],
    );
    return {
      followUserList: withPeople(rows.slice(0, size), other),
      loadMore: { lastId: start + BigInt(size), isLastPage: rows.length <= size },
    };
  });

  router.rpc(Friendship.method.quickCheckFriendRelation, ({ toUid }, context) => {
    const uid = callerOf(context);
    // The two values are added like flags, so people who follow each other get the sum of both,
    // and 0 means that neither follows.
    const relation =
      (follows(service, uid, toUid) ? RelationBaseRelation.FOLLOWING : 0) +
      (follows(service, toUid, uid) ? RelationBaseRelation.FOLLOWED_BY : 0);
    return { friendRelation: { [`${toUid}`]: { relation, userInfo: userInfoOf(service, toUid) } } };
  });

  router.rpc(Friendship.method.getUserCounts, ({ uid }) => {
    // Friends need a running follow in both directions, so the table is joined with itself and
    // ended is checked on each side. Of the people played with, those noted in apart for this
    // person are left out.
    const counts = database.get<{ followings: bigint; followers: bigint; friends: bigint; players: bigint }>(
      `SELECT (SELECT count(*) FROM follow WHERE uid = ?1 AND NOT ended) AS followings,
              (SELECT count(*) FROM follow WHERE target = ?1 AND NOT ended) AS followers,
              (SELECT count(*) FROM follow AS f JOIN follow AS back ON back.uid = f.target AND back.target = f.uid
               WHERE f.uid = ?1 AND NOT f.ended AND NOT back.ended) AS friends,
              (SELECT count(*) FROM played_with WHERE uid = ?1 AND other NOT IN (SELECT other FROM apart WHERE uid = ?1)) AS players`,
      [uid],
    )!;
    return {
      followingCount: Number(counts.followings),
      followerCount: Number(counts.followers),
      friendsCount: Number(counts.friends),
      recentPlayCount: Number(counts.players),
    };
  });

  router.rpc(Friendship.method.block, ({ uid: target }, context) => {
    const uid = callerOf(context);
    userInfoOf(service, target);
    return database.transaction(() => {
      // Blocking somebody again keeps the first row with its time and reports isAffected as false;
      // parted is called all the same.
      const isAffected = database.run('INSERT OR IGNORE INTO block VALUES (?, ?, ?)', [uid, target, now()]) > 0;
      service.parted(uid, target);
      return { isAffected };
    });
  });
  router.rpc(Friendship.method.unBlock, ({ uid: target }, context) => ({
    isAffected: database.run('DELETE FROM block WHERE uid = ? AND target = ?', [callerOf(context), target]) > 0,
  }));
  router.rpc(Friendship.method.getBlocklist, (_request, context) => {
    const blocked = database.all<{ target: bigint }>('SELECT target FROM block WHERE uid = ? ORDER BY since DESC', [callerOf(context)]);
    return {
      userInfoList: userInfosOf(
        service,
        blocked.map(({ target }) => target),
      ),
    };
  });
  router.rpc(Friendship.method.checkBlockRelationship, ({ uid: other }, context) => {
    const uid = callerOf(context);
    // Added like flags, as both can have blocked each other. A sum of 0 isn't sent as such but
    // becomes the value for no block.
    const sum = (blocks(service, uid, other) ? Relationship.BLOCK : 0) + (blocks(service, other, uid) ? Relationship.BLOCKED : 0);
    return { relationship: sum || Relationship.NO_BLOCK_RELATIONSHIP };
  });
}
