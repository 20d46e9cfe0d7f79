/*
 * Runs timed contests in which gifts are points, and answers the requests about them. Nothing
 * keeps a running score: gifts to seated people become rows, and each description sums those rows
 * anew. A contest begins with a checked request, takes points while the clock is before its end,
 * and is closed by a periodic sweep that tells the room the result. The same table also holds
 * contests between two rooms, which are recognised by their second room; their givers are read
 * from the general gift records, and their end is handed on to the battles.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { canHoldPk, type PkSide, pkSideOf } from '#core/pkSides';
import { Channel } from '#proto/channel/channel_pb';
import { type ChannelPkInfoSchema, ChannelPkStatus, type PkUserInfoSchema, TeamIndex } from '#proto/channel/pk_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import type { RoomGift } from '#server/gifts/giving';
import { peopleByUid } from '#server/profile/people';
import { type Battle, endBattle } from './battles/battles';
import { COINS_A_POINT } from './charm';
import { tellRoom } from './news';
import { isInRoom, needManager, needNoPk, needPresence } from './rights';
import { hasFeature, roomOf } from './rooms';
import { announceSeats, seatsOf } from './seats';

/** Two teams of seats, whose points are the gifts that they get until the time is up. */
interface Pk {
  id: bigint;
  room_id: bigint;
  /** Another room, when it isn't the room's own seats that play. */
  other_room_id: bigint | null;
  started_by: bigint;
  started_at: bigint;
  /**
   * In milliseconds and exclusive: a gift at this very moment no longer counts, and the sweep may
   * end the PK from then on.
   */
  ends_at: bigint;
  is_over: bigint;
  is_ranked: bigint;
}

/**
 * In seconds, as the apps send them. Anything that isn't in this list is refused.
 */
const DURATIONS = [300, 600, 900, 1800];
const RULES = [
  'Gifts for people on the blue or the red seats are points for their team.',
  'When the time is up, the team with more points has won.',
];
const GIVERS_SHOWN = 30;
/** So many stand beside the points of a team. Everybody hears of them with each gift. */
const GIVERS_TOLD = 3;
const indexes: Record<PkSide, TeamIndex> = { left: TeamIndex.TeamIndex_LEFT, right: TeamIndex.TeamIndex_RIGHT };

/**
 * Leaves out contests with another room. A row found here may have outlived its time until the
 * sweep marks it, so whoever adds points has to compare the clock as well.
 */
const runningPk = ({ database }: Service, roomId: bigint) =>
  database.get<Pk>('SELECT * FROM room_pk WHERE room_id = ? AND other_room_id IS NULL AND NOT is_over', [roomId]);

function pkOf({ database }: Service, roomId: bigint, id: bigint): Pk {
  // Either of two rooms may ask for a contest they share, but an id from an unrelated room is
  // treated as not found. Finished ones are found too, so results stay readable.
  const pk = database.get<Pk>('SELECT * FROM room_pk WHERE ? IN (room_id, other_room_id) AND id = ?', [roomId, id]);
  if (!pk) throw refusal(Code.NotFound, 'PK_NOT_FOUND', 'This PK isn’t there any more');
  return pk;
}

interface Rank {
  uid: bigint;
  points: bigint;
}

function describeRanks(service: Service, ranks: readonly Rank[], roomId: bigint): MessageInitShape<typeof PkUserInfoSchema>[] {
  const uids = ranks.map(({ uid }) => uid);
  // Looks everybody up in one go, while presence is asked for each person. The room given here
  // only decides who is shown as present, not whose gifts were counted.
  const people = peopleByUid(service, uids, (uid) => uid);
  return ranks.map(({ uid, points }) => ({
    pkNum: Number(points),
    userInfo: people.get(uid),
    inRoom: isInRoom(service, uid, roomId),
  }));
}

/** Those who gave to a team, or those who got something in it, the highest first. */
function rankingOf(service: Service, pk: Pk, side: PkSide, by: 'sender' | 'receiver', most: number) {
  // The column name goes straight into the SQL, which is fine only because its type allows just
  // two fixed words; everything else is bound. Sorting uses the coins themselves rather than the
  // points derived from them. Somebody who gave to both teams stands in both rankings, each time
  // with that side's part.
  const ranks = service.database.all<Rank>(
    `SELECT ${by} AS uid, sum(price) / ? AS points FROM room_pk_gift WHERE pk_id = ? AND side = ?
     GROUP BY ${by} HAVING points > 0 ORDER BY sum(price) DESC LIMIT ?`,
    [COINS_A_POINT, pk.id, side, most],
  );
  return describeRanks(service, ranks, pk.room_id);
}

/** Those who gave in one of two rooms that play against each other. */
function roomRankingOf(service: Service, { started_at, ends_at }: Pk, roomId: bigint, viewedFrom: bigint) {
  // Takes the half-open span from start to end, the same limit that applies to points within a
  // room. The points here are plain coins, not divided as they are for teams of seats.
  const ranks = service.database.all<Rank>(
    `SELECT sender AS uid, sum(price) AS points FROM gift_record WHERE room_id = ? AND at >= ? AND at < ?
     GROUP BY sender ORDER BY points DESC LIMIT ?`,
    [roomId, started_at, ends_at, GIVERS_SHOWN],
  );
  return describeRanks(service, ranks, viewedFrom);
}

function teamOf(service: Service, pk: Pk, side: PkSide) {
  // A sum over no rows is null, so a team without gifts needs the coalesce to get 0. Without
  // grouping the query yields exactly one row, which is why the result can be asserted.
  const { points } = service.database.get<{ points: bigint }>(
    'SELECT coalesce(sum(price), 0) / ? AS points FROM room_pk_gift WHERE pk_id = ? AND side = ?',
    [COINS_A_POINT, pk.id, side],
  )!;
  return {
    teamIndex: indexes[side],
    pkNum: Number(points),
    guardList: rankingOf(service, pk, side, 'sender', GIVERS_TOLD),
    mvp: rankingOf(service, pk, side, 'receiver', 1)[0],
  };
}
const teamsOf = (service: Service, pk: Pk) => [teamOf(service, pk, 'left'), teamOf(service, pk, 'right')];

/**
 * The status comes from the row as passed in, while the teams' points are read afresh. Pass a row
 * read after the last change, or a finished PK is still told as running.
 */
const describe = (service: Service, pk: Pk): MessageInitShape<typeof ChannelPkInfoSchema> => ({
  pkId: pk.id,
  pkStartTime: pk.started_at,
  pkEndTime: pk.ends_at,
  duration: (pk.ends_at - pk.started_at) / 1000n,
  teamPkInfo: teamsOf(service, pk),
  status: pk.is_over ? ChannelPkStatus.FINISH : ChannelPkStatus.START,
  opUid: pk.started_by,
  channelId: pk.room_id,
});

/** What somebody who comes in has to know of the PK that goes on. */
export function pkInfoOf(service: Service, roomId: bigint) {
  const pk = runningPk(service, roomId);
  return pk && describe(service, pk);
}

/** Gives the teams their points for a gift. */
export function countForPk(service: Service, { roomId, sender, receivers, data, amount }: RoomGift): void {
  const pk = runningPk(service, roomId);
  // Between the end of the time and the next sweep the PK still looks open; without this check
  // late gifts could change the result.
  if (!pk || Number(pk.ends_at) <= service.now()) return;
  const seats = seatsOf(service, roomId);
  for (const { uid: receiver } of receivers) {
    // The side follows from the receiver's seat at the moment of the gift, so earlier points stay
    // with a team when somebody moves. Who has no seat gets the index -1.
    const side = pkSideOf(
      seats.findIndex(({ micUid }) => micUid === receiver),
      seats.length,
    );
    // Each receiver counts in full: 3 gifts at 20 coins for two people on the left are two rows of
    // 60, so 120 coins for that team.
    if (side) service.database.run('INSERT INTO room_pk_gift VALUES (?, ?, ?, ?, ?)', [pk.id, side, sender, receiver, data.price * amount]);
  }
  // Has to come after the inserts, so that the teams' points include this gift.
  const value = { spaces: seatsOf(service, roomId), teamPkInfo: teamsOf(service, pk) };
  announceSeats(service, roomId, { case: 'pkMicCounterChange', value });
}

/** Lets the two halves of the seats play against each other. */
export function startPk(service: Service, roomId: bigint, uid: bigint, seconds: number): bigint {
  // One reading of the clock serves both ends, so the length is exact: 300 seconds become 300,000
  // milliseconds, and the description turns them back into 300.
  const start = service.now();
  // Doesn't look for a PK that is already running; callers have to rule that out first, as the
  // route below does.
  const pk = service.database.get<Pk>('INSERT INTO room_pk (room_id, started_by, started_at, ends_at) VALUES (?, ?, ?, ?) RETURNING *', [
    roomId,
    uid,
    start,
    start + seconds * 1000,
  ])!;
  tellRoom(service, roomId, { case: 'channelPk', value: describe(service, pk) });
  return pk.id;
}

/** Ends what has lasted its time. */
export function endPks(service: Service): void {
  // Marking and fetching in one statement means that a later sweep doesn't pick up the same PK
  // again. The returned rows already carry the mark, so the room is told that it has finished.
  const over = service.database.all<Pk>('UPDATE room_pk SET is_over = 1 WHERE NOT is_over AND ends_at <= ? RETURNING *', [service.now()]);
  each(service, over, (pk) => {
    if (pk.other_room_id) endBattle(service, pk as Battle);
    else tellRoom(service, pk.room_id, { case: 'channelPk', value: describe(service, pk) });
  });
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.getChannelPkConfig, (_, context) => ({
    duration: DURATIONS.map(BigInt),
    ruleList: RULES.map((rule) => ({ defaultValue: named(rule, languageOf(context)) })),
    defeatDurationIndex: 1n,
  }));

  router.rpc(Channel.method.startChannelPk, ({ channelId, duration }, context) => {
    const uid = callerOf(context);
    const room = roomOf(service, channelId);
    needPresence(service, channelId, uid);
    needManager(service, room, uid);
    needNoPk(service, channelId, 'Another PK is in progress');
    if (!DURATIONS.includes(Number(duration)))
      throw refusal(Code.InvalidArgument, 'INVALID_DURATION', 'Please choose how long the PK lasts');
    // Both are needed: the room must offer the feature, and its current number of seats must allow
    // for two teams.
    if (!hasFeature(room, 'pk') || !canHoldPk(seatsOf(service, channelId).length)) {
      throw refusal(Code.FailedPrecondition, 'PK_UNSUPPORTED', 'The current room type does not support PK');
    }
    return { pkId: startPk(service, channelId, uid, Number(duration)) };
  });

  router.rpc(Channel.method.getChannelPkResult, ({ channelId, pkId }, context) => {
    needPresence(service, channelId, callerOf(context));
    return { channelPkInfo: describe(service, pkOf(service, channelId, pkId)) };
  });

  router.rpc(Channel.method.getChannelPkSenderList, ({ channelId, pkId, teamIndex }, context) => {
    needPresence(service, channelId, callerOf(context));
    const pk = pkOf(service, channelId, pkId);
    // Any index other than the left one is read as the right team.
    const isLeft = teamIndex === indexes.left;
    // Between rooms, left is the room in which the row was created and right the other one,
    // whoever asks. The asker's room only decides who is shown as present.
    if (pk.other_room_id) return { list: roomRankingOf(service, pk, isLeft ? pk.room_id : pk.other_room_id, channelId) };
    return { list: rankingOf(service, pk, isLeft ? 'left' : 'right', 'sender', GIVERS_SHOWN) };
  });
}
