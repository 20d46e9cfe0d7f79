/*
 * Keeps the queue for a seat in a room and answers the calls to join, leave and list it. Its state
 * is the table seat_wish, and the room is told of a change to it as one join or quit, not as a new
 * list. Time deletes no row here: listing leaves expired ones out, and quitWaiting still removes
 * and announces them. The same calls serve the song queue, which goes first when leaving and
 * listing.
 */
import { Code } from '@connectrpc/connect';
import { Channel } from '#proto/channel/channel_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { describeWish, joinSongQueue, quitSongQueue, songQueueOf } from './media/songQueue';
import { tellRoom } from './news';
import { countDeed, isManager, needPresence, needVoice } from './rights';
import { roomOf } from './rooms';

/**
 * Whoever asked at 1,000,000 gets 1,600,000 as expireAt, and waitingIn drops them at that very
 * moment, as 1,000,000 is not greater than 1,600,000 - 600,000.
 */
const APPLICATION_MS = 10 * 60_000;

interface Application {
  uid: bigint;
  joined_at: bigint;
}

const describe = (service: Service, { uid, joined_at }: Application) => ({
  uid,
  joinAt: joined_at,
  expireAt: joined_at + BigInt(APPLICATION_MS),
  nickname: userInfoOf(service, uid).nickname,
});

/** Takes somebody out of the queue for a seat, because they got one, left, or want none any more. */
export function quitWaiting(service: Service, roomId: bigint, uid: bigint) {
  // Deleting and reading in one statement shows whether there was a row: without one the room
  // hears nothing and the caller gets undefined.
  const left = service.database.get<Application>('DELETE FROM seat_wish WHERE room_id = ? AND uid = ? RETURNING uid, joined_at', [
    roomId,
    uid,
  ]);
  if (!left) return undefined;
  const info = { uid, joinAt: left.joined_at, quitAt: BigInt(service.now()) };
  tellRoom(service, roomId, { case: 'channelWaitMic', value: { channelId: roomId, change: { case: 'quit', value: info } } });
  return info;
}

/** Who waits for a seat, the first to ask first. */
export const waitingIn = ({ database, now }: Service, roomId: bigint): Application[] =>
  database.all('SELECT uid, joined_at FROM seat_wish WHERE room_id = ? AND joined_at > ? ORDER BY joined_at', [
    roomId,
    now() - APPLICATION_MS,
  ]);

/** Seats are given in another way from now on. */
export function endWaiting(service: Service, roomId: bigint): void {
  // Read without the age limit of waitingIn, so that expired rows go too.
  const waiting = service.database.all<Application>('SELECT uid, joined_at FROM seat_wish WHERE room_id = ?', [roomId]);
  for (const { uid } of waiting) quitWaiting(service, roomId, uid);
}

/** Puts somebody at the end of the queue for a seat. */
export function askForSeat(service: Service, roomId: bigint, uid: bigint, at = service.now()) {
  // The query names no room, so a seat in another one counts as well.
  if (service.database.get('SELECT 1 FROM seat WHERE uid = ?', [uid]))
    throw refusal(Code.FailedPrecondition, 'ON_MIC', 'You have a seat already');
  // Asking again gives up the old place: the room hears quit, then join.
  quitWaiting(service, roomId, uid);
  const application = { uid, joined_at: BigInt(at) };
  service.database.run('INSERT INTO seat_wish VALUES (?, ?, ?)', [roomId, uid, application.joined_at]);
  const info = describe(service, application);
  tellRoom(service, roomId, { case: 'channelWaitMic', value: { channelId: roomId, change: { case: 'join', value: info } } });
  return info;
}

export function routes(router: Router, service: Service) {
  router.rpc(Channel.method.joinWaitMicList, ({ channelId, info: wish }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    countDeed(service, uid);
    needVoice(service, roomOf(service, channelId), uid);
    if (wish.case === 'music') return { info: joinSongQueue(service, channelId, uid, wish.value.songId) };
    return { info: askForSeat(service, channelId, uid) };
  });

  router.rpc(Channel.method.quitWaitMicList, ({ channelId, targetUid, joinAt }, context) => {
    const uid = callerOf(context);
    const isOther = targetUid > 0n && targetUid !== uid;
    if (isOther && !isManager(service, roomOf(service, channelId), uid)) {
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner and administrators of the room can do this');
    }
    // A targetUid of 0n means the caller. The seat queue is touched only when quitSongQueue gives
    // nothing back, and joinAt plays no part there.
    const info = quitSongQueue(service, channelId, targetUid || uid, joinAt);
    return { info: info ?? quitWaiting(service, channelId, targetUid || uid) };
  });

  router.rpc(Channel.method.getWaitMicList, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    const songs = songQueueOf(service, channelId);
    // One queued song is enough for the answer to leave out everybody waiting for a seat.
    if (songs.length) return { list: songs.map((wish) => describeWish(service, wish)) };
    return { list: waitingIn(service, channelId).map((application) => describe(service, application)) };
  });
}
