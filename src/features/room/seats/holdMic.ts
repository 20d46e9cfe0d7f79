import { logWarn } from '#core/log';
import { lacksSound } from '#platform/audio-room/lacksSound';
import { askPermission } from '#platform/permissions';
import { MicType } from '#proto/channel/mic_space_pb';
import { requestPermission } from '#ui/permissions';
import type { Room } from '../room';

/** Where companions are hired, the place of who pays, beside the host */
export const CUSTOMER = 1;

// Where the browser has no way for sound there is nothing to allow: people sit there to write and to play.
const askQuietly = async () => lacksSound || (await askPermission('microphone')) === 'granted';
const ask = async () => lacksSound || requestPermission('microphone');

/**
 * Takes a seat: the given one, or one that the service finds for the person. False when there is none, or no microphone:
 * then the person has read where to allow it.
 */
export async function holdMic({ info, roles, seats }: Room, micId = 0, mayUseMicrophone = ask): Promise<boolean> {
  const mine = seats.mine.peek();
  if (mine && (!micId || mine.micId === micId)) return true;
  if (info.has('songStage')) return false; // who wants to stand there chooses a song
  const isFull = !seats.hasFree.peek() && !(roles.isManager.peek() && seats.all.peek().some(({ micUid }) => !micUid));
  if ((!micId && isFull) || !(await mayUseMicrophone())) return false;
  await seats.take(micId);
  return true;
}

/** Somebody invited the person, so they came for a seat. */
const invitedSources = [5, 34, 35, 36];

/** Sits the person down at once where they came to play or to host. */
export async function autoHoldMicOnJoin(room: Room): Promise<void> {
  // A page that is loaded again finds the person where they sat.
  if (room.seats.mine.peek()) return;
  const isOwner = room.roles.isOwner.peek();
  if (!isOwner && !room.info.has('players') && !invitedSources.includes(room.source)) return;
  // Owners come as hosts, or not at all.
  const hostSeats = isOwner ? room.seats.all.peek().filter(({ micType }) => micType === MicType.HOST_MIC) : [];
  const free = hostSeats.find(({ micUid }) => !micUid);
  if (hostSeats.length && !free) return;
  try {
    await holdMic(room, free?.micId, askQuietly);
  } catch (error) {
    logWarn('channel_live_manager', `join source is ${room.source}, auto hold mic fail`, error);
  }
}
