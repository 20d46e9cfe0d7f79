import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { HugUpType, MicSpaceMode, MicStatus } from '#proto/channel/enums_pb';
import type { ChannelOperateMicSchema } from '#proto/channel/mic_events_pb';
import { type MicSpaceSchema, MicType, SoundWaveType } from '#proto/channel/mic_space_pb';
import { DecorationType } from '#proto/core/enums_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { isCompanion, starsOf } from '#server/companions/skills';
import { showCouple } from '#server/contacts/couplesOnSeats';
import { decorationInfoOf, decorationOf } from '#server/profile/decorations';
import { type UserInfo, userInfosOf } from '#server/profile/people';
import { collections } from '#server/profile/tagCollections';
import { tagCollectionsOf } from '#server/profile/tags';
import { balanceOf } from '#server/wallet/wallet';
import { COINS_A_POINT } from './charm';
import { noteCompany } from './company';
import { tellRoom } from './news';
import { isManager, needPresence, needRankOver, needVoice, ranksOver, roleOf } from './rights';
import { hasFeature, layOutSeats, type Room, roomOf } from './rooms';
import { quitWaiting } from './waitList';

export type MicSpace = MessageInitShape<typeof MicSpaceSchema> & { micId: number };
type Operation = NonNullable<MessageInitShape<typeof ChannelOperateMicSchema>['operation']>;

interface Seat {
  number: bigint;
  kind: bigint;
  status: bigint;
  uid: bigint | null;
  since: bigint;
  pk_score: bigint;
  backstage: bigint;
}

const describe = (seat: Seat, people: ReadonlyMap<bigint, UserInfo>): MicSpace => ({
  micId: Number(seat.number),
  micType: Number(seat.kind),
  micStatus: Number(seat.status),
  micUid: seat.uid ?? 0n,
  micTs: Number(seat.since),
  pkScore: seat.pk_score,
  inBackstage: Boolean(seat.backstage),
  userInfo: seat.uid ? people.get(seat.uid) : undefined,
});

/** How somebody plays the game that the room is for; in rooms of companions, all their games. */
export function gameCardsOf(service: Service, room: Room, uid: bigint) {
  if (!hasFeature(room, 'gameRanks')) return [];
  const isOfRoom = ({ id }: { id?: string }) => collections.some((game) => game.id === id && game.tabId === Number(room.tab_id));
  const cards = tagCollectionsOf(service, uid).gameTags;
  return hasFeature(room, 'hire') ? cards : cards.filter(isOfRoom);
}

/** Shows the others at once what somebody has changed about how they play: on their seat, or in the chat while they have none. */
export function tellGameCards(service: Service, uid: bigint): void {
  const place = service.database.get<{ room_id: bigint; sits: bigint }>(
    'SELECT room_id, EXISTS (SELECT 1 FROM seat WHERE seat.uid = presence.uid) AS sits FROM presence WHERE uid = ?',
    [uid],
  );
  if (!place) return;
  const { room_id: channelId, sits } = place;
  const room = roomOf(service, channelId);
  const tagCollections = gameCardsOf(service, room, uid);
  if (sits) {
    tellRoom(service, channelId, {
      case: 'channelMicInfo',
      value: { channelId, info: { case: 'tagsInfo', value: { uid, tagCollections } } },
    });
  } else if (tagCollections.length) {
    const [person] = userInfosOf(service, [uid]);
    const about = { uid, username: person?.username, nickname: person?.nickname, gender: person?.gender, role: roleOf(service, room, uid) };
    tellRoom(service, channelId, { case: 'channelGameCard', value: { ...about, tagCollection: tagCollections } });
  }
}

/** Shows on somebody's seat under which number they are found in the game from now on. */
export function tellGameId(service: Service, uid: bigint, gameId: string): void {
  const seat = service.database.get<{ room_id: bigint }>('SELECT room_id FROM seat WHERE uid = ?', [uid]);
  if (!seat) return;
  const value = { channelId: seat.room_id, info: { case: 'gameInfo', value: { uid, gameId } } } as const;
  tellRoom(service, seat.room_id, { case: 'channelMicInfo', value });
}

/** Where people meet to play, seats tell how they do; those of hired companions also how their customers found them. */
export function playerDetails(service: Service, room: Room, uid: bigint) {
  const isOrder = hasFeature(room, 'hire');
  return {
    tagCollection: gameCardsOf(service, room, uid),
    accompanyScoreDetail: isOrder && isCompanion(service, uid) ? starsOf(service, uid) : undefined,
  };
}

/** All seats of the room in their order, with who sits on them. */
export function seatsOf(service: Service, roomId: bigint): MicSpace[] {
  const seats = service.database.all<Seat>(
    `SELECT *, (SELECT coalesce(sum(price), 0) / ? FROM room_pk JOIN room_pk_gift ON pk_id = id
                WHERE room_pk.room_id = seat.room_id AND NOT is_over AND receiver = seat.uid) AS pk_score
     FROM seat WHERE room_id = ? ORDER BY number`,
    [COINS_A_POINT, roomId],
  );
  const seated = userInfosOf(
    service,
    seats.flatMap(({ uid }) => uid ?? []),
  );
  const people = new Map(seated.map((person) => [person.uid, person]));
  const waves = wavesIn(service, roomId);
  const room = roomOf(service, roomId);
  return seats.map(
    (seat) =>
      ({
        ...describe(seat, people),
        ...(seat.uid ? { ...playerDetails(service, room, seat.uid), ...waves.get(seat.uid) } : {}),
      }) as MicSpace,
  );
}

/** Whose voice spreads in waves of their own. */
function wavesIn({ database, now }: Service, roomId: bigint) {
  const wearers = database.all<{ uid: bigint; decoration: bigint }>(
    `SELECT seat.uid, decoration FROM seat JOIN wardrobe ON wardrobe.uid = seat.uid AND type = ${DecorationType.MIC_WAVE_ANIMATION}
     WHERE room_id = ? AND worn AND ends_at > ?`,
    [roomId, now()],
  );
  const userSoundWave = SoundWaveType.SOUND_WAVE_TYPE_PREMIUM;
  return new Map(
    wearers.map(({ uid, decoration }) => [uid, { userSoundWave, waveAnimation: decorationInfoOf(decorationOf(decoration)!) }]),
  );
}

function seatOf(service: Service, roomId: bigint, number: number): MicSpace {
  const seat = seatsOf(service, roomId).find(({ micId }) => micId === number);
  if (!seat) throw refusal(Code.NotFound, 'MIC_NOT_FOUND', 'There is no such seat');
  return seat;
}

/** The service's clock as the seat records tell it: the start of the day and now, in seconds. */
export function dayClock(now: number) {
  const seconds = Math.floor(now / 1000);
  return { zeroTs: BigInt(seconds - (seconds % 86_400)), nowTs: BigInt(seconds) };
}

/** Counts a change of the seats and tells the room. */
export function announceSeats(service: Service, roomId: bigint, operation: Operation): bigint {
  const { seat_version: version } = service.database.get<{ seat_version: bigint }>(
    'UPDATE room SET seat_version = seat_version + 1 WHERE id = ? RETURNING seat_version',
    [roomId],
  )!;
  tellRoom(service, roomId, { case: 'channelOpMic', value: { channelId: roomId, version, ...dayClock(service.now()), operation } });
  return version;
}

interface SeatWish {
  /** 0 for the first that is free. */
  number?: number;
  /** Opens a locked seat, which only managers may do. */
  unlock?: boolean;
  /** Who brought the person up, when they didn't come by themselves. */
  byUid?: bigint;
  hugUpType?: HugUpType;
}

/** What somebody must have who wants to hire companions */
const CUSTOMER_COINS = 700n;

/**
 * Where companions are hired, the first seat is the host's and the second the customer's; the others are for companions.
 * A companion who wants to hire somebody has to ask for the customer's seat.
 */
function fitsOrder(service: Service, uid: bigint, number: number, manages: boolean, isWished: boolean): boolean {
  if (number === 1) return manages;
  if (number > 2) return isCompanion(service, uid);
  return balanceOf(service, uid) >= CUSTOMER_COINS && (isWished || !isCompanion(service, uid));
}

/** The free seat that fits the wish. Hosts' seats are for those who look after the room, unless they give one away. */
function freeSeat(service: Service, room: Room, uid: bigint, { number = 0, unlock = false, byUid = uid }: SeatWish): number {
  const manages = isManager(service, room, uid);
  const isAllowed = manages || isManager(service, room, byUid);
  const isOrder = hasFeature(room, 'hire');
  if (hasFeature(room, 'seatQueue') && Number(room.space_mode) === MicSpaceMode.RANK_MODE && !isAllowed) {
    throw refusal(Code.PermissionDenied, 'MIC_BY_QUEUE', 'Please queue for the mic');
  }
  const free = service.database.all<{ number: bigint; status: bigint; kind: bigint }>(
    'SELECT number, status, kind FROM seat WHERE room_id = ?1 AND uid IS NULL AND (number = ?2 OR ?2 = 0) ORDER BY status = ?3, number',
    [room.id, number, MicStatus.LOCK],
  );
  const open = free.filter(({ status }) => Number(status) !== MicStatus.LOCK || (unlock && isAllowed));
  const isWished = number > 0;
  const mayHost = manages || (isWished && isAllowed);
  const seat = open.find(({ kind, number }) =>
    isOrder ? fitsOrder(service, uid, Number(number), manages, isWished) : mayHost || Number(kind) !== MicType.HOST_MIC,
  );
  if (seat) return Number(seat.number);
  if (open.length && isOrder && number !== 1) {
    if (number === 2 && byUid !== uid)
      throw refusal(Code.FailedPrecondition, 'GUEST_WITHOUT_COINS', 'This person doesn’t have enough coins');
    if (number === 2) throw refusal(Code.FailedPrecondition, 'BALANCE_NOT_ENOUGH', 'You don’t have enough coins');
    if (!isCompanion(service, uid)) throw refusal(Code.PermissionDenied, 'MIC_COMPANION_ONLY', 'Sorry, only for playmates');
    throw refusal(Code.FailedPrecondition, 'MIC_OTHER_USER_HOLDING', 'This mic is already taken');
  }
  if (open.length) throw refusal(Code.PermissionDenied, 'MIC_HOST_ONLY', 'This mic is only for the host and administrators');
  if (free.length) throw refusal(Code.FailedPrecondition, 'MIC_LOCKED', 'The mic is locked');
  throw refusal(Code.FailedPrecondition, 'MIC_OTHER_USER_HOLDING', 'This mic is already taken');
}

/** Who was muted stays so for a while, however often they sit down anew. */
const MUTED_MS = 3600_000;
export const wasMuted = ({ database, now }: Service, roomId: bigint, uid: bigint): boolean =>
  database.get('SELECT 1 FROM room_visit WHERE uid = ? AND room_id = ? AND muted_at > ?', [uid, roomId, now() - MUTED_MS]) !== undefined;
const isMuted = 'EXISTS (SELECT 1 FROM room_visit WHERE room_visit.uid = ? AND room_id = seat.room_id AND muted_at > 0)';

/** Notes that whoever sits there was muted by somebody, or is heard again. */
export function noteMuted({ database, now }: Service, roomId: bigint, numbers: readonly number[], isMuted: boolean, byUid: bigint): void {
  database.run(
    `UPDATE room_visit SET muted_at = ?1, muted_by = ?4 WHERE room_id = ?2
     AND uid IN (SELECT uid FROM seat WHERE room_id = ?2 AND number IN (SELECT value FROM json_each(?3)))`,
    [isMuted ? now() : 0, roomId, JSON.stringify(numbers), byUid],
  );
}

/** Whether somebody was muted by one who stands above the caller, who can't undo it then. */
export function isMutedFromAbove(service: Service, room: Room, byUid: bigint, uid: bigint): boolean {
  const muted = service.database.get<{ muted_by: bigint }>(
    'SELECT muted_by FROM room_visit WHERE uid = ? AND room_id = ? AND muted_at > 0',
    [uid, room.id],
  );
  return muted !== undefined && ranksOver(service, room, muted.muted_by, byUid);
}

function sit({ database, now }: Service, roomId: bigint, uid: bigint, number: number, charmSince = BigInt(now())) {
  database.run('UPDATE room_visit SET sat = 1, muted_at = iif(muted_at > ?, muted_at, 0) WHERE uid = ? AND room_id = ?', [
    now() - MUTED_MS,
    uid,
    roomId,
  ]);
  const status = `CASE WHEN ${isMuted} THEN ${MicStatus.MUTE} WHEN status = ${MicStatus.LOCK} THEN ${MicStatus.NORMAL} ELSE status END`;
  database.run(`UPDATE seat SET uid = ?, since = ?, charm_since = ?, backstage = 0, status = ${status} WHERE room_id = ? AND number = ?`, [
    uid,
    Math.floor(now() / 1000),
    charmSince,
    uid,
    roomId,
    number,
  ]);
}

/** Sits a person in the room down. Whoever sits on another seat moves. */
export function takeSeat(service: Service, roomId: bigint, uid: bigint, wish: SeatWish = {}): MicSpace {
  return service.database.transaction(() => {
    needPresence(service, roomId, uid);
    const own = seatsOf(service, roomId).find(({ micUid }) => micUid === uid);
    if (own && (!wish.number || own.micId === wish.number)) return own; // a second tap
    const room = roomOf(service, roomId);
    needVoice(service, room, uid);
    const number = freeSeat(service, room, uid, wish);
    const from = emptySeatOf(service, uid);
    quitWaiting(service, roomId, uid);
    sit(service, roomId, uid, number, from?.charmSince);
    const space = seatOf(service, roomId, number);
    const { byUid = uid, hugUpType = HugUpType.INVITE } = wish;
    if (from) {
      const fromSpace = seatOf(service, roomId, from.number);
      announceSeats(service, roomId, { case: 'changeMic', value: { opUid: byUid, fromSpace, targetSpace: space } });
    } else if (byUid === uid) {
      announceSeats(service, roomId, { case: 'holdMic', value: { fromUid: uid, space } });
    } else {
      const value = { opUid: byUid, targetUid: uid, targetSpace: space, hugUpType };
      announceSeats(service, roomId, { case: 'hugUpMic', value });
    }
    showCouple(service, roomId, uid);
    return space;
  });
}

/**
 * Frees the seat on which the person sits, without a word to the room. With automatic locking it is locked then. That they
 * were muted is nothing to whoever comes next.
 */
function emptySeatOf(service: Service, uid: bigint): { roomId: bigint; number: number; charmSince: bigint } | undefined {
  noteCompany(service, uid);
  const left = service.database.get<{ room_id: bigint; number: bigint; charm_since: bigint }>(
    `UPDATE seat SET uid = NULL, backstage = 0, status = CASE
       WHEN (SELECT auto_lock FROM room WHERE id = room_id) THEN ${MicStatus.LOCK}
       WHEN status = ${MicStatus.MUTE} AND ${isMuted} THEN ${MicStatus.NORMAL} ELSE status END
     WHERE uid = ? RETURNING room_id, number, charm_since`,
    [uid, uid],
  );
  return left && { roomId: left.room_id, number: Number(left.number), charmSince: left.charm_since };
}

/** Gives the room this many seats. Who sits on one that goes moves to a free one, or stands up when there is none. */
export function changeSeatCount(service: Service, room: Room, count: number): void {
  const moving = seatsOf(service, room.id).flatMap(({ micId, micUid }) =>
    micUid && micId > count ? { uid: micUid, ...emptySeatOf(service, micUid)! } : [],
  );
  layOutSeats(service, room.id, count);
  for (const { uid, charmSince } of moving) {
    // Seats that lock themselves keep newcomers off, not those who had one.
    const free = service.database.get<{ number: bigint }>(
      `SELECT number FROM seat JOIN room ON room.id = room_id
       WHERE room_id = ? AND uid IS NULL AND (status <> ? OR auto_lock) AND kind = ? ORDER BY number`,
      [room.id, MicStatus.LOCK, MicType.NORMAL_MIC],
    );
    if (!free) continue;
    sit(service, room.id, uid, Number(free.number), charmSince);
    showCouple(service, room.id, uid);
  }
}

/** Stands the person up, wherever they sit. Nothing happens when they don't. */
export function leaveSeat(service: Service, uid: bigint): void {
  service.database.transaction(() => {
    const left = emptySeatOf(service, uid);
    if (!left) return;
    const space = seatOf(service, left.roomId, left.number);
    announceSeats(service, left.roomId, { case: 'releaseMic', value: { fromUid: uid, space } });
  });
}

/** Takes somebody off their seat. They stay in the room. */
export function removeFromSeat(service: Service, room: Room, byUid: bigint, number: number): void {
  const oldSpace = seatOf(service, room.id, number);
  if (!oldSpace.micUid) return;
  needRankOver(service, room, byUid, oldSpace.micUid);
  emptySeatOf(service, oldSpace.micUid);
  announceSeats(service, room.id, { case: 'kickMic', value: { opUid: byUid, oldSpace, targetSpace: seatOf(service, room.id, number) } });
}
