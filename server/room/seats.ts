import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import type { ChannelOperateMicSchema } from '#proto/channel/mic_events_pb';
import type { MicSpaceSchema } from '#proto/channel/mic_space_pb';
import { callerOf } from '#server/caller';
import { type UserInfo, userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { needManager, needPresence, roomOf, tellRoom } from './rooms';

type MicSpace = MessageInitShape<typeof MicSpaceSchema> & { micId: number };
type Operation = NonNullable<MessageInitShape<typeof ChannelOperateMicSchema>['operation']>;

interface Seat {
  number: bigint;
  kind: bigint;
  status: bigint;
  uid: bigint | null;
  since: bigint;
}

const describe = (seat: Seat, people: ReadonlyMap<bigint, UserInfo>): MicSpace => ({
  micId: Number(seat.number),
  micType: Number(seat.kind),
  micStatus: Number(seat.status),
  micUid: seat.uid ?? 0n,
  micTs: Number(seat.since),
  userInfo: seat.uid ? people.get(seat.uid) : undefined,
});

/** All seats of the room in their order, with who sits on them. */
export function seatsOf(service: Service, roomId: bigint): MicSpace[] {
  const seats = service.database.all<Seat>('SELECT * FROM seat WHERE room_id = ? ORDER BY number', [roomId]);
  const seated = userInfosOf(
    service,
    seats.flatMap(({ uid }) => uid ?? []),
  );
  const people = new Map(seated.map((person) => [person.uid, person]));
  return seats.map((seat) => describe(seat, people));
}

export function seatOf(service: Service, roomId: bigint, number: number): MicSpace {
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

/** Sits a person in the room down on a free seat, or on the first free one when `number` is 0. */
export function takeSeat(service: Service, roomId: bigint, uid: bigint, number = 0): MicSpace {
  const { database, now } = service;
  return database.transaction(() => {
    needPresence(service, roomId, uid);
    const free = database.get<{ number: bigint }>(
      `SELECT number FROM seat WHERE room_id = ?1 AND uid IS NULL AND status <> ?2 AND (number = ?3 OR ?3 = 0) ORDER BY kind, number`,
      [roomId, MicStatus.LOCK, number],
    );
    if (!free) throw refusal(Code.FailedPrecondition, 'MIC_OCCUPIED', 'This seat is taken');
    leaveSeat(service, uid);
    database.run('UPDATE seat SET uid = ?, since = ? WHERE room_id = ? AND number = ?', [
      uid,
      Math.floor(now() / 1000),
      roomId,
      free.number,
    ]);
    const space = seatOf(service, roomId, Number(free.number));
    announceSeats(service, roomId, { case: 'holdMic', value: { fromUid: uid, space } });
    return space;
  });
}

/** Stands the person up, wherever they sit. Nothing happens when they don't. */
export function leaveSeat(service: Service, uid: bigint): MicSpace | undefined {
  const left = service.database.get<{ room_id: bigint; number: bigint }>(
    'UPDATE seat SET uid = NULL WHERE uid = ? RETURNING room_id, number',
    [uid],
  );
  if (!left) return undefined;
  const space = seatOf(service, left.room_id, Number(left.number));
  announceSeats(service, left.room_id, { case: 'releaseMic', value: { fromUid: uid, space, allSpaces: seatsOf(service, left.room_id) } });
  return space;
}

function moveSeat(service: Service, roomId: bigint, uid: bigint, target: number): MicSpace {
  const { database, now } = service;
  return database.transaction(() => {
    const from = database.get<{ number: bigint }>('UPDATE seat SET uid = NULL WHERE room_id = ? AND uid = ? RETURNING number', [
      roomId,
      uid,
    ]);
    if (!from) return takeSeat(service, roomId, uid, target);
    const moved = database.run('UPDATE seat SET uid = ?, since = ? WHERE room_id = ? AND number = ? AND uid IS NULL AND status <> ?', [
      uid,
      Math.floor(now() / 1000),
      roomId,
      target,
      MicStatus.LOCK,
    ]);
    if (!moved) throw refusal(Code.FailedPrecondition, 'MIC_OCCUPIED', 'This seat is taken');
    const targetSpace = seatOf(service, roomId, target);
    const fromSpace = seatOf(service, roomId, Number(from.number));
    announceSeats(service, roomId, { case: 'changeMic', value: { opUid: uid, fromSpace, targetSpace } });
    return targetSpace;
  });
}

function setSeatStatus(service: Service, roomId: bigint, uid: bigint, numbers: readonly number[], status: MicStatus): MicSpace {
  needManager(service, roomOf(service, roomId), uid);
  service.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number IN (SELECT value FROM json_each(?))', [
    status,
    roomId,
    JSON.stringify(numbers),
  ]);
  const spaces = seatsOf(service, roomId).filter(({ micId }) => numbers.includes(micId));
  announceSeats(service, roomId, { case: 'micStateChange', value: { opUid: uid, spaces } });
  return spaces[0]!;
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.getMicList, ({ channelId }) => {
    const room = roomOf(service, channelId);
    return {
      spaces: seatsOf(service, channelId),
      version: room.seat_version,
      autoLock: Boolean(room.auto_lock),
      autoInvite: Boolean(room.auto_invite),
      micMode: Number(room.mic_mode),
      micSpaceMode: Number(room.space_mode),
    };
  });

  router.rpc(Channel.method.operateMic, ({ channelId, operation }, context) => {
    const uid = callerOf(context);
    let targetSpace: MicSpace | undefined;
    switch (operation.case) {
      case 'holdMicReq':
        targetSpace = takeSeat(service, channelId, uid, operation.value.micId);
        break;
      case 'releaseMicReq':
        targetSpace = leaveSeat(service, uid);
        break;
      case 'changeMicReq':
        targetSpace = moveSeat(service, channelId, uid, operation.value.targetSpace?.micId ?? 0);
        break;
      case 'setMicStatusReq':
        targetSpace = setSeatStatus(service, channelId, uid, [operation.value.micSpace?.micId ?? 0], operation.value.newStatus);
        break;
      default:
        throw refusal(Code.Unimplemented, 'NOT_YET', 'This isn’t possible yet');
    }
    const { seat_version: version, space_mode } = roomOf(service, channelId);
    return { targetSpace, spaces: seatsOf(service, channelId), version, micSpaceMode: Number(space_mode), ...dayClock(service.now()) };
  });
}
