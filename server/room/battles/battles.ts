/*
 * Lets two rooms compete for five minutes over the worth of the gifts given in them. An accepted
 * invitation leads to `begin`, which stores the battle and tells both rooms; `countForBattle`
 * reports the gifts, and `endBattle` the result. Scores are not stored but summed from
 * `gift_record` whenever they are needed, so a gift has to be recorded before it is counted here.
 * A row of `room_pk` without `other_room_id` is a PK within one room: it keeps the room busy, but
 * isn't treated as a battle.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { durationFromMs, timestampFromMs } from '@bufbuild/protobuf/wkt';
import { Code } from '@connectrpc/connect';
import { hasText, spellings } from '#core/spellings';
import { MicMode } from '#proto/core/enums_pb';
import {
  type PkChannelSchema,
  PkEventSchema as PkEvent,
  type PkEventSchema,
  type PkInfoSchema,
  PkMode,
  PkStatus,
} from '#proto/topic_channel/pk_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import type { RoomGift } from '#server/gifts/giving';
import { isManager, needManager, needNoPk } from '../rights';
import { needFeature, type Room, roomOf } from '../rooms';
import { rankInfoOf } from './ranks';

/** Two rooms against each other: what is given in each until the time is up. */
export interface Battle {
  id: bigint;
  room_id: bigint;
  other_room_id: bigint;
  /**
   * In milliseconds. A gift counts from `started_at` on, and no longer at `ends_at` itself.
   */
  started_at: bigint;
  ends_at: bigint;
  /**
   * 0n or 1n, like `is_ranked`, so both can be used directly as conditions.
   */
  is_over: bigint;
  /** Whether it brings the winner a star */
  is_ranked: bigint;
}

/** Who plays against whom, and who wanted it. */
interface Pairing {
  room_id: bigint;
  other_room_id: bigint;
  /**
   * This person is told if the invitation is denied.
   */
  by_uid: bigint;
  /**
   * Left out for an invitation, so accepting one begins a battle without a star to win.
   */
  isRanked?: boolean;
}
interface Invitation extends Pairing {
  id: bigint;
  expires_at: bigint;
}

/**
 * `describe` also gives this as the total of battles already running, whatever their own times
 * say.
 */
const BATTLE_MS = 300_000;
const INVITATION_MS = 15_000;
/** So long the world's people think before they take up a challenge. */
const THOUGHT_MS = 3_000;
const SHOWN = 20;

export type BattleEvent = NonNullable<MessageInitShape<typeof PkEventSchema>['event']>;

/**
 * Finds the battle from either side. It goes by `is_over` and not by the clock, so a battle whose
 * time is up is still found until it is marked, and callers who care have to compare `ends_at`
 * themselves.
 */
const runningBattle = ({ database }: Service, roomId: bigint) =>
  database.get<Battle>('SELECT * FROM room_pk WHERE NOT is_over AND other_room_id NOT NULL AND ?1 IN (room_id, other_room_id)', [roomId]);

/**
 * A battle from 1_000 to 301_000 counts a gift at 300_999 but not one at 301_000. Without
 * `coalesce` a room without gifts would have null instead of 0.
 */
export const scoreOf = ({ database }: Service, { started_at, ends_at }: Battle, roomId: bigint): bigint =>
  database.get<{ score: bigint }>('SELECT coalesce(sum(price), 0) AS score FROM gift_record WHERE room_id = ? AND at >= ? AND at < ?', [
    roomId,
    started_at,
    ends_at,
  ])!.score;

/**
 * Adds up each sender's gifts, so 30 and 20 from one person beat a single 40 from another. If two
 * gave the same, the one who began earlier is ahead.
 */
const bestGiverOf = ({ database }: Service, { started_at, ends_at }: Battle, roomId: bigint) =>
  database.get<{ uid: bigint; nickname: string }>(
    `SELECT uid, nickname FROM gift_record JOIN profile ON uid = sender WHERE room_id = ? AND at >= ? AND at < ?
     GROUP BY sender ORDER BY sum(price) DESC, min(at) LIMIT 1`,
    [roomId, started_at, ends_at],
  );

const channelOf = ({ id, display_id, name }: Room, more: MessageInitShape<typeof PkChannelSchema> = {}) =>
  ({ channelId: id, channelDisplayId: display_id, channelName: name, ...more }) as MessageInitShape<typeof PkChannelSchema>;

function describe(service: Service, battle: Battle): MessageInitShape<typeof PkInfoSchema> {
  // 0n stands for no winner and matches neither room, so a settlement is shown only once a ranked
  // battle is over, and not for a draw.
  const winner = battle.is_over && battle.is_ranked ? winnerOf(service, battle) : 0n;
  const rankOf = (room: Room) => {
    const pkRankInfo = rankInfoOf(room.pk_stars);
    if (room.id !== winner) return { pkRankInfo };
    // `endBattle` has already added the star when it describes the battle, so the rank before is
    // that of one star less: a winner who now has 7 came from 6.
    return { pkRankInfo, pkRankSettlement: { addStar: 1, beforeRank: rankInfoOf(room.pk_stars - 1n), afterRank: pkRankInfo } };
  };
  const side = (roomId: bigint) => {
    const pkStatus = battle.is_over ? PkStatus.PK_STATUS_FINISHED : PkStatus.PK_STATUS_PLAYING;
    const pkMvpUser = bestGiverOf(service, battle, roomId);
    const room = roomOf(service, roomId);
    return channelOf(room, { score: scoreOf(service, battle, roomId), pkStatus, pkMvpUser, ...(battle.is_ranked ? rankOf(room) : {}) });
  };
  return {
    pkId: battle.id,
    fromChannel: side(battle.room_id),
    toChannel: side(battle.other_room_id),
    totalDuration: durationFromMs(BATTLE_MS),
    remainDuration: durationFromMs(Math.max(0, Number(battle.ends_at) - service.now())),
    startAt: timestampFromMs(Number(battle.started_at)),
    endAt: timestampFromMs(Number(battle.ends_at)),
    pkMode: battle.is_ranked ? PkMode.PK_MODE_RANK_RACE : PkMode.PK_MODE_NORMAL,
  };
}

/** What somebody who comes in has to know of the battle that goes on. */
export function battleInfoOf(service: Service, roomId: bigint) {
  const battle = runningBattle(service, roomId);
  return battle && describe(service, battle);
}

/**
 * Described once for both, so the two rooms get the same scores and the same order of sides,
 * whichever of them they are.
 */
function tellBoth(service: Service, battle: Battle, event: BattleEvent): void {
  const record = { pkInfo: describe(service, battle), ts: timestampFromMs(service.now()), event };
  for (const roomId of [battle.room_id, battle.other_room_id]) service.pushToRoom(roomId, PkEvent, record);
}

/** Shows both rooms how a gift has changed the score. The first one is celebrated. */
export function countForBattle(service: Service, { roomId, sender: senderUid, receivers }: RoomGift): void {
  const battle = runningBattle(service, roomId);
  // Gifts after the end no longer change the score, even while the battle still waits to be marked
  // as over.
  if (!battle || Number(battle.ends_at) <= service.now()) return;
  // Counts in both rooms, so that there is one first gift in a battle and not one for each side.
  const { gifts } = service.database.get<{ gifts: bigint }>(
    'SELECT count(*) AS gifts FROM gift_record WHERE room_id IN (?, ?) AND at >= ?',
    [battle.room_id, battle.other_room_id, battle.started_at],
  )!;
  // A gift has a record for each receiver. One to three people is the first if there are just 3
  // records so far; a later one to a single person finds 4 and isn't celebrated.
  tellBoth(service, battle, {
    case: 'pkScoreUpdate',
    value: { firstKill: Number(gifts) === receivers.length ? { senderUid } : undefined },
  });
}

/** 0 for a draw */
export const winnerOf = (service: Service, battle: Battle): bigint => {
  const [one, other] = [scoreOf(service, battle, battle.room_id), scoreOf(service, battle, battle.other_room_id)];
  return one === other ? 0n : one > other ? battle.room_id : battle.other_room_id;
};

/**
 * Leaves `is_over` alone: the battle has to come in with it set, or both rooms would be told that
 * it is still being played. The star is added before they are told, because `describe` reads the
 * new number.
 */
export function endBattle(service: Service, battle: Battle): void {
  const winChannelId = winnerOf(service, battle);
  // After a draw the id is 0, and no room gets a star.
  if (battle.is_ranked) service.database.run('UPDATE room SET pk_stars = pk_stars + 1 WHERE id = ?', [winChannelId]);
  tellBoth(service, battle, { case: 'pkFinish', value: { winChannelId } });
}

/** Whether the room in this column plays in no PK, neither against another nor its own seats. */
export const isFree = (column: string): string =>
  `NOT EXISTS (SELECT 1 FROM room_pk WHERE NOT is_over AND ${column} IN (room_pk.room_id, room_pk.other_room_id))`;

/**
 * Takes for granted that both rooms are free; `acceptPkInvitation` and `answerChallenges` make
 * sure of it before they call.
 */
export function begin(service: Service, { room_id, other_room_id, by_uid, isRanked = false }: Pairing): void {
  const now = service.now();
  // All invitations from or to either room go, also those that involve a third one, since neither
  // room can take part in another battle now.
  service.database.run('DELETE FROM battle_invitation WHERE ?1 IN (room_id, other_room_id) OR ?2 IN (room_id, other_room_id)', [
    room_id,
    other_room_id,
  ]);
  service.database.run('DELETE FROM battle_search WHERE room_id IN (?, ?)', [room_id, other_room_id]);
  // The stored row is returned because `tellBoth` needs its new id and its times.
  const battle = service.database.get<Battle>(
    'INSERT INTO room_pk (room_id, other_room_id, started_by, started_at, ends_at, is_ranked) VALUES (?, ?, ?, ?, ?, ?) RETURNING *',
    [room_id, other_room_id, by_uid, now, now + BATTLE_MS, Number(isRanked)],
  )!;
  tellBoth(service, battle, { case: 'pkStart', value: {} });
}

/** The world's people take up every challenge to their rooms; others run out. */
export function answerChallenges(service: Service): void {
  const { database, now } = service;
  database.run('DELETE FROM battle_invitation WHERE expires_at < ?', [now()]);
  // An invitation lasts 15 s and is taken up after 3: one sent at 0 expires at 15_000, and is
  // ready once now + 12_000 reaches that. The owner has to be in the challenged room, and both
  // rooms must still be free.
  const ready = database.get<Invitation>(
    `SELECT battle_invitation.* FROM battle_invitation JOIN room ON room.id = other_room_id JOIN presence ON uid = owner_uid AND presence.room_id = room.id
     WHERE owner_uid IN (SELECT uid FROM world_person) AND expires_at <= ?
       AND ${isFree('battle_invitation.room_id')} AND ${isFree('battle_invitation.other_room_id')}`,
    [now() + INVITATION_MS - THOUGHT_MS],
  );
  // One for each call. The others wait for the next, when the query looks again at which rooms are
  // free.
  if (ready) begin(service, ready);
}

export function roomWith(service: Service, uid: bigint): Room | undefined {
  const presence = service.database.get<{ room_id: bigint }>('SELECT room_id FROM presence WHERE uid = ?', [uid]);
  return presence && roomOf(service, presence.room_id);
}

export function presentRoomOf(service: Service, uid: bigint): Room {
  const room = roomWith(service, uid);
  if (!room) throw refusal(Code.FailedPrecondition, 'NOT_IN_CHANNEL', 'Please enter the room first');
  return room;
}

function managersIn(service: Service, room: Room): bigint[] {
  const people = service.database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ?', [room.id]);
  return people.flatMap(({ uid }) => (isManager(service, room, uid) ? uid : []));
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(TopicChannel.method.searchPkChannels, ({ keyword }, context) => {
    const own = presentRoomOf(service, callerOf(context));
    const wanted = keyword.trim();
    // The join lets through only rooms whose owner is inside. An empty keyword matches all of
    // them; otherwise it has to be the whole display id or fit the name. The fullest rooms come
    // first.
    const rooms = database.all<Room>(
      `SELECT room.*, (SELECT count(*) FROM presence WHERE room_id = room.id) AS people FROM room
       JOIN presence ON presence.room_id = room.id AND uid = owner_uid
       WHERE room.id != ?1 AND mic_mode = ?4 AND password = '' AND room.id NOT IN (SELECT room_id FROM room_unlisted)
         AND ${isFree('room.id')}
         AND (?2 = '' OR CAST(display_id AS TEXT) = ?2 OR ${hasText('name', '?5')})
       ORDER BY people DESC LIMIT ?3`,
      [own.id, wanted, SHOWN, MicMode.ENTERTAINMENT_MODE, spellings(wanted)],
    );
    return { channelList: rooms.map((room) => channelOf(room)) };
  });

  router.rpc(TopicChannel.method.addPkInvitation, ({ toChannelId }, context) => {
    const uid = callerOf(context);
    const own = presentRoomOf(service, uid);
    const other = roomOf(service, toChannelId);
    needManager(service, own, uid);
    for (const room of [own, other]) {
      needFeature(room, 'pk');
      needNoPk(service, room.id, 'Another PK is in progress');
    }
    // Only managers who are in the room now are asked, so without one the invitation would just
    // run out.
    const managers = managersIn(service, other);
    if (other.id === own.id || !managers.length) throw refusal(Code.FailedPrecondition, 'NOBODY_THERE', 'Nobody there can accept it now');
    // A room has one open invitation at a time. Expired rows can still be in the table, hence the
    // look at the time.
    if (database.get('SELECT 1 FROM battle_invitation WHERE room_id = ? AND expires_at > ?', [own.id, now()])) {
      throw refusal(Code.FailedPrecondition, 'INVITING', 'Inviting, please wait');
    }
    const { id: invitationId } = database.get<{ id: bigint }>(
      'INSERT INTO battle_invitation (room_id, other_room_id, by_uid, expires_at) VALUES (?, ?, ?, ?) RETURNING id',
      [own.id, other.id, uid, now() + INVITATION_MS],
    )!;
    const pkInfo = { fromChannel: channelOf(own), toChannel: channelOf(other) };
    const value = { invitationId, expiresIn: durationFromMs(INVITATION_MS) };
    // Whoever answers first decides for all: accepting and denying both delete the invitation, and
    // the others then find none.
    for (const manager of managers) {
      service.pushToUser(manager, PkEvent, { pkInfo, ts: timestampFromMs(now()), event: { case: 'pkInvitation', value } });
    }
    return { invitationId };
  });

  /** The invitation to a room that the caller looks after. */
  function invitationFor(uid: bigint, id: bigint): Invitation {
    // An invitation that has run out counts as gone, even if its row hasn't been deleted yet.
    const invitation = database.get<Invitation>('SELECT * FROM battle_invitation WHERE id = ? AND expires_at > ?', [id, now()]);
    if (!invitation) throw refusal(Code.NotFound, 'INVITE_NOT_FOUND', 'This invitation isn’t there any more');
    // The rights are those in the invited room, so managing only the room that invited isn't
    // enough to answer.
    needManager(service, roomOf(service, invitation.other_room_id), uid);
    return invitation;
  }

  router.rpc(TopicChannel.method.acceptPkInvitation, ({ invitationId }, context) => {
    const invitation = invitationFor(callerOf(context), invitationId);
    // Checked again, because either room may have started another PK or changed in the seconds
    // since the invitation.
    for (const id of [invitation.room_id, invitation.other_room_id]) {
      needFeature(roomOf(service, id), 'pk');
      needNoPk(service, id, 'Another PK is in progress');
    }
    begin(service, invitation);
    return {};
  });

  router.rpc(TopicChannel.method.denyPkInvitation, ({ invitationId }, context) => {
    const { by_uid } = invitationFor(callerOf(context), invitationId);
    // With the row gone, the room that invited can send its next invitation at once.
    database.run('DELETE FROM battle_invitation WHERE id = ?', [invitationId]);
    service.pushToUser(by_uid, PkEvent, { event: { case: 'pkInvitationDeny', value: { invitationId } } });
    return {};
  });

  // While the battle still runs, this names the room that is ahead so far, or 0 if they are level.
  router.rpc(TopicChannel.method.settlementPkResult, ({ pkId }) => {
    const battle = database.get<Battle>('SELECT * FROM room_pk WHERE id = ? AND other_room_id NOT NULL', [pkId]);
    if (!battle) throw refusal(Code.NotFound, 'PK_NOT_FOUND', 'This PK isn’t there any more');
    return { winChannelId: winnerOf(service, battle), result: describe(service, battle) };
  });
}
