/*
 * Fetches what a room needs after entering: further information, tried again in the background,
 * and the roles of those who look after it. Both write into the room they are given, and their
 * calls carry its scope's signal.
 */
import { logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { setScopedTimeout } from '#core/scope';
import { Channel } from '#proto/channel/channel_pb';
import type { Room } from '../room';
import { joinTypeOf } from './sources';

/**
 * These come on top of the first try: at most six calls, with 2 s between a failure and the next.
 */
const RETRIES = 5;
const RETRY_MS = 2_000;

/** Asks for what the room shows beyond the first moment. The person doesn't wait for it. */
export async function queryInfoAfterJoin(room: Room, followUid?: bigint, retries = RETRIES): Promise<void> {
  const request = { channelId: room.id, type: joinTypeOf(room.source), followUid };
  try {
    const more = await unaryCall(Channel.method.asyncQueryInfoAfterJoinChannel, request, { silent: true, signal: room.scope.signal });
    room.info.more.value = more;
  } catch (error) {
    // Once the room has ended, a failure is of no interest: neither a warning nor another try.
    if (room.scope.ended) return;
    if (!retries) return logWarn('channel_live_manager', 'the room keeps its further information to itself', error);
    logInfo('channel_live_manager', `retryAsyncQueryInfoAfterJoinChannel retryCount ${retries}`);
    setScopedTimeout(room.scope, () => void queryInfoAfterJoin(room, followUid, retries - 1), RETRY_MS);
  }
}

const MOST_HELPERS = 20;

/** Learns who looks after the room. */
export async function fetchRoomAdmins({ id, roles, scope }: Room): Promise<void> {
  const request = { channelId: id, limit: MOST_HELPERS, selection: { case: 'adminReq', value: {} } } as const;
  const { channelMemberList } = await unaryCall(Channel.method.getChannelMemberList, request, { silent: true, signal: scope.signal });
  // Adds or overwrites the roles of those listed; others already in the map keep theirs. A failed
  // call isn't caught here and rejects to the caller.
  for (const { uid, adminRole } of channelMemberList) roles.set(uid, adminRole);
}
