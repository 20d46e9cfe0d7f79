import { logWarn } from '#core/log';
import { ServiceError } from '#core/rpc';
import { askPermission } from '#platform/permissions';
import { MicStatus } from '#proto/channel/enums_pb';
import { type MicSpace, MicType } from '#proto/channel/mic_space_pb';
import { requestPermission } from '#ui/permissions';
import type { Room } from '../room';

const askQuietly = async () => (await askPermission('microphone')) === 'granted';
const ask = () => requestPermission('microphone');

/**
 * Takes a seat: the given one, or the first that is free for the person. False when there is none, or no microphone:
 * then the person has read where to allow it.
 */
export async function holdMic(room: Room, micId?: number, mayUseMicrophone = ask): Promise<boolean> {
  const { seats, roles, info } = room;
  const isManager = roles.isManager.peek();
  const isParty = info.kind.peek() === 'party';
  const mayTake = (seat: MicSpace) =>
    seat.micUid === 0n && (isManager || (seat.micStatus !== MicStatus.LOCK && !(isParty && seat.micType === MicType.HOST_MIC)));
  const all = seats.all.peek();
  const mine = seats.mine.peek();
  if (mine && (micId ?? mine.micId) === mine.micId) return true;
  const seat = all.find(micId === undefined ? mayTake : (one) => one.micId === micId);
  if (!seat || !(await mayUseMicrophone())) return false;
  try {
    await seats.take(seat.micId, seat.micStatus === MicStatus.LOCK);
    return true;
  } catch (error) {
    if (micId !== undefined || !(error instanceof ServiceError) || error.reason !== 'MIC_OTHER_USER_HOLDING') throw error;
    // Two who come at once want the same first seat: another one will do.
    await seats.refresh();
    if (!seats.all.peek().find((one) => one.micId === seat.micId)?.micUid) throw error;
    return holdMic(room, undefined, mayUseMicrophone);
  }
}

/** Somebody invited the person, so they came for a seat. */
const invitedSources = [5, 34, 35, 36];

/** Sits the person down at once where they came to play or to host. */
export async function autoHoldMicOnJoin(room: Room): Promise<void> {
  const { info } = room;
  const isOwner = room.roles.isOwner.peek();
  if (info.has('songStage') || !(isOwner || info.has('players') || invitedSources.includes(room.source))) return;
  const hostSeats = room.seats.all.peek().filter((seat) => seat.micType === MicType.HOST_MIC);
  const hostsOnly = isOwner && info.kind.peek() === 'party' && hostSeats.length > 0;
  const freeHostSeat = hostSeats.find((seat) => !seat.micUid);
  if (room.seats.mine.peek() || (hostsOnly && !freeHostSeat)) return;
  try {
    await holdMic(room, hostsOnly ? freeHostSeat?.micId : undefined, askQuietly);
  } catch (error) {
    logWarn('channel_live_manager', `join source is ${room.source}, auto hold mic fail`, error);
  }
}
