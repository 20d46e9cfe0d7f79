/*
 * Answers who sits where in a room and carries out what people ask to do with its seats. An
 * operateMic request passes needPresence and countDeed, then operate runs in a transaction and
 * either hands over to ./seats, for sitting down, leaving and removal, or to a helper here that
 * writes to the seat or room table. Whichever way it goes, a change ends in announceSeats, which
 * raises the seat version and tells the room. The reply is read from the database after that, so
 * its version belongs to the new state.
 */
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import { MicSpaceMode, MicStatus } from '#proto/channel/enums_pb';
import type { OperateMicReq } from '#proto/channel/seats_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { couplePositionsIn, coupleStyleOf } from '#server/contacts/couplesOnSeats';
import { countDeed, needGuest, needManager, needNoPk, needPresence, needRankOver, ranksOver } from './rights';
import { type Room, roomOf, seatCountsOf } from './rooms';
import {
  announceSeats,
  changeSeatCount,
  dayClock,
  isMutedFromAbove,
  leaveSeat,
  type MicSpace,
  noteMuted,
  removeFromSeat,
  seatsOf,
  takeSeat,
} from './seats';
import { endWaiting } from './waitList';

/**
 * Gives several seats one status with a single announcement, so the seat version rises by one
 * however many seats change. Ranks aren't checked here: callers settle beforehand which seats may
 * be touched.
 */
function setSeatStatus(service: Service, roomId: bigint, uid: bigint, numbers: readonly number[], status: MicStatus): void {
  if (![MicStatus.NORMAL, MicStatus.LOCK, MicStatus.MUTE].includes(status))
    throw refusal(Code.InvalidArgument, 'NO_OPERATION', 'There is nothing to do');
  // Any status but MUTE clears the mute noted for whoever sits there, so opening a seat also lets
  // its person be heard on the next one they take.
  noteMuted(service, roomId, numbers, status === MicStatus.MUTE, uid);
  // The numbers travel as one JSON array, such as [2,5], which json_each turns into rows; an empty
  // list matches no seat.
  service.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number IN (SELECT value FROM json_each(?))', [
    status,
    roomId,
    JSON.stringify(numbers),
  ]);
  const spaces = seatsOf(service, roomId).filter(({ micId }) => numbers.includes(micId));
  announceSeats(service, roomId, { case: 'micStateChange', value: { opUid: uid, spaces } });
}

/** Mutes, locks or opens one seat. */
function setStatusOf(service: Service, room: Room, uid: bigint, number: number, status: MicStatus): void {
  const { micUid: seated = 0n, micStatus } = seatsOf(service, room.id).find(({ micId }) => micId === number) ?? {};
  // Only muting needs a rank over the person here. Lifting a mute is judged below, by who muted
  // them.
  if (seated && status === MicStatus.MUTE) needRankOver(service, room, uid, seated);
  if (seated && micStatus === MicStatus.MUTE) {
    // Going on would clear the noted mute, since noteMuted resets it for LOCK as well.
    if (status === MicStatus.LOCK) return; // somebody has just sat down there, and stays muted
    // Managers of equal rank can undo each other's mutes, as this holds only when the one who
    // muted ranks over the caller.
    if (isMutedFromAbove(service, room, uid, seated))
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Somebody above you has muted this person');
  }
  setSeatStatus(service, room.id, uid, [number], status);
}

/** Whoever is called to play finds a seat: where all that are free are locked, they are opened. */
export function openSeats(service: Service, roomId: bigint, uid: bigint): void {
  const free = seatsOf(service, roomId).filter(({ micUid }) => !micUid);
  // One free seat that isn't locked is enough to sit down on, even a muted one, so nothing changes
  // then. With seat 1 taken and 2 and 3 locked, both 2 and 3 are opened.
  if (!free.length || free.some(({ micStatus }) => micStatus !== MicStatus.LOCK)) return;
  const numbers = free.map(({ micId }) => micId ?? 0);
  setSeatStatus(service, roomId, uid, numbers, MicStatus.NORMAL);
}

/** Locks the free seats, and from then on each that gets free; or opens them again. */
function setAutoLock(service: Service, roomId: bigint, uid: bigint, autoLock: boolean): void {
  service.database.run('UPDATE room SET auto_lock = ? WHERE id = ?', [autoLock, roomId]);
  // Taken seats and free muted ones keep their status. Switching off opens every free locked seat,
  // including those locked by hand. Seats that get free later are handled by emptySeatOf, which
  // reads auto_lock.
  service.database.run('UPDATE seat SET status = ? WHERE room_id = ? AND uid IS NULL AND status = ?', [
    autoLock ? MicStatus.LOCK : MicStatus.NORMAL,
    roomId,
    autoLock ? MicStatus.NORMAL : MicStatus.LOCK,
  ]);
  announceSeats(service, roomId, { case: 'autoLockMic', value: { opUid: uid, autoLock, spaces: seatsOf(service, roomId) } });
}

/**
 * No seat changes, so the event carries no spaces, though the seat version rises all the same.
 */
function setAutoInvite(service: Service, roomId: bigint, uid: bigint, autoInvite: boolean): void {
  service.database.run('UPDATE room SET auto_invite = ? WHERE id = ?', [autoInvite, roomId]);
  announceSeats(service, roomId, { case: 'autoInviteMic', value: { opUid: uid, autoInvite } });
}

function setSeatCount(service: Service, room: Room, count: number): void {
  const micCountSet = seatCountsOf(room);
  if (!micCountSet.includes(count))
    throw refusal(Code.InvalidArgument, 'INVALID_MIC_COUNT', 'A room of this kind can’t have so many seats');
  needNoPk(service, room.id, 'Cannot change the number of mic positions while a PK is in progress');
  // People on seats that go are moved without an event of their own; the announcement below shows
  // their new places, so the seats must be read after this call.
  changeSeatCount(service, room, count);
  const value = { micMode: Number(room.mic_mode), spaces: seatsOf(service, room.id), micCountSet };
  announceSeats(service, room.id, { case: 'micModeChange', value });
}

/**
 * Seats in any mode but FIXED_MODE, where the count in the request is ignored.
 */
const LOBBY_SEATS = 9;

function setSpaceMode(service: Service, room: Room, micSpaceMode: MicSpaceMode, count: number): void {
  const isFixed = micSpaceMode === MicSpaceMode.FIXED_MODE;
  if (isFixed && !(count >= 2 && count <= 15)) throw refusal(Code.InvalidArgument, 'INVALID_MIC_COUNT', 'Choose between 2 and 15 seats');
  service.database.run('UPDATE room SET space_mode = ? WHERE id = ?', [micSpaceMode, room.id]);
  // Nobody needs to queue once seats can simply be taken, so those still waiting are let go.
  if (isFixed) endWaiting(service, room.id);
  changeSeatCount(service, room, isFixed ? count : LOBBY_SEATS);
  announceSeats(service, room.id, { case: 'switchMicSpaceMode', value: { micSpaceMode, spaces: seatsOf(service, room.id) } });
}

/** What everybody may do, with their own seat. All else takes a manager. */
const ownOperations: readonly OperateMicReq['operation']['case'][] = ['holdMicReq', 'changeMicReq', 'releaseMicReq'];

/**
 * The manager check comes before the switch, so a request without an operation is also refused by
 * it for ordinary people; managers get as far as NO_OPERATION.
 */
function operate(service: Service, room: Room, uid: bigint, operation: OperateMicReq['operation']): void {
  if (!ownOperations.includes(operation.case)) needManager(service, room, uid);
  switch (operation.case) {
    case 'holdMicReq':
      takeSeat(service, room.id, uid, { number: operation.value.micId, unlock: operation.value.unlock });
      break;
    // Handled like holdMicReq, since takeSeat moves whoever sits already. Without a target seat,
    // they keep the one they have.
    case 'changeMicReq':
      takeSeat(service, room.id, uid, { number: operation.value.targetSpace?.micId, unlock: operation.value.unlock });
      break;
    case 'releaseMicReq':
      leaveSeat(service, uid);
      break;
    // A missing target becomes 0. Seats are numbered from 1, so removeFromSeat refuses it with
    // MIC_NOT_FOUND.
    case 'kickMicReq':
      removeFromSeat(service, room, uid, operation.value.targetSpace?.micId ?? 0);
      break;
    case 'forceReleaseMicReq':
      removeFromSeat(service, room, uid, operation.value.micId);
      break;
    case 'hugUpMicReq': {
      const { micId: number, targetUid, hugUpType } = operation.value;
      needGuest(service, room.id, targetUid);
      // Who sits already is only moved by those above them.
      if (number && seatsOf(service, room.id).some(({ micUid }) => micUid === targetUid)) needRankOver(service, room, uid, targetUid);
      // The caller has passed needManager, so unlock takes effect on a locked seat. Number 0 means
      // the first seat that fits, and leaves somebody who sits already where they are.
      takeSeat(service, room.id, targetUid, { number, unlock: true, byUid: uid, hugUpType });
      break;
    }
    case 'setMicStatusReq':
      setStatusOf(service, room, uid, operation.value.micSpace?.micId ?? 0, operation.value.newStatus);
      break;
    case 'multiSetMicStatusReq': {
      const { newStatus } = operation.value;
      // Who was muted isn't heard again because all seats are locked or opened, and nobody mutes those above them.
      const seats = seatsOf(service, room.id).filter(
        ({ micUid, micStatus }) =>
          !micUid || (micStatus !== MicStatus.MUTE && (newStatus !== MicStatus.MUTE || ranksOver(service, room, uid, micUid))),
      );
      // If the caller ranks over the person on seat 2 but not over the one on seat 1, and seat 3
      // is free, muting all gives [2, 3], provided that nobody was muted before.
      const numbers = seats.map(({ micId }) => micId);
      setSeatStatus(service, room.id, uid, numbers, newStatus);
      break;
    }
    case 'autoLockReq':
      setAutoLock(service, room.id, uid, operation.value.autoLock);
      break;
    case 'autoInviteReq':
      setAutoInvite(service, room.id, uid, operation.value.autoInvite);
      break;
    case 'setMicCountReq':
      setSeatCount(service, room, operation.value.micCount);
      break;
    case 'setMicSpaceModeReq':
      setSpaceMode(service, room, operation.value.micSpaceMode, operation.value.fixedMicCount);
      break;
    default:
      throw refusal(Code.InvalidArgument, 'NO_OPERATION', 'There is nothing to do');
  }
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.getMicList, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    const room = roomOf(service, channelId);
    return {
      spaces: seatsOf(service, channelId).map((seat) => {
        // seatsOf doesn't fill in the couple style, so it is looked up here for taken seats.
        const coupleStyle = seat.micUid ? coupleStyleOf(service, channelId, seat.micUid) : undefined;
        return { ...seat, coupleStyle } as MicSpace;
      }),
      version: room.seat_version,
      autoLock: Boolean(room.auto_lock),
      autoInvite: Boolean(room.auto_invite),
      micMode: Number(room.mic_mode),
      micSpaceMode: Number(room.space_mode),
      Infos: couplePositionsIn(service, channelId),
    };
  });

  router.rpc(Channel.method.operateMic, ({ channelId, operation }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    countDeed(service, uid);
    service.database.transaction(() => operate(service, roomOf(service, channelId), uid, operation));
    // The room is read anew because the operation has raised its seat version and may have
    // switched its mode.
    const { seat_version: version, space_mode } = roomOf(service, channelId);
    const spaces = seatsOf(service, channelId);
    // This is the caller's own seat, also when the operation concerned somebody else's; it is
    // undefined while they have none.
    const targetSpace = spaces.find(({ micUid }) => micUid === uid);
    return { targetSpace, spaces, version, micSpaceMode: Number(space_mode), ...dayClock(service.now()) };
  });

  // Whoever was brought up sits there already; it is good to know that they stay.
  router.rpc(Channel.method.userAgreeInvite, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    return {};
  });
}
