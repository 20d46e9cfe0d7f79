/*
 * Keeps the queue of song wishes of a room in song_wish, ordered by the time of joining. Joining
 * checks the room, the song and the person's share before it writes; joining and quitting then
 * both tell the room. The wish being sung stays in this table too, at the front, until the stage
 * ends the turn through quitSongQueue.
 */
import { Code } from '@connectrpc/connect';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { userInfoOf } from '#server/profile/people';
import { tellRoom } from '../news';
import { needFeature, roomOf } from '../rooms';
import { songOf } from './library';

/**
 * Within a room, `joined_at` is both the place in the queue and the name of the wish, by which the
 * stage and the app pick it out.
 */
export interface SongWish {
  room_id: bigint;
  uid: bigint;
  song_id: bigint;
  joined_at: bigint;
}

const MOST_FOR_ONE = 5;

export const describeWish = (service: Service, { uid, song_id, joined_at }: SongWish) => ({
  uid,
  joinAt: joined_at,
  nickname: userInfoOf(service, uid).nickname,
  music: { songId: song_id, songName: songOf(song_id)?.title ?? '' },
});

/** Who sings, and who waits to, the first first. */
export const songQueueOf = ({ database }: Service, roomId: bigint): SongWish[] =>
  database.all<SongWish>('SELECT * FROM song_wish WHERE room_id = ? ORDER BY joined_at, uid', [roomId]);

/** Puts somebody who is in the room at the end of the queue. */
export function joinSongQueue(service: Service, roomId: bigint, uid: bigint, songId: bigint) {
  const { database, now } = service;
  needFeature(roomOf(service, roomId), 'songStage');
  const song = songOf(songId);
  if (!song) throw refusal(Code.NotFound, 'SONG_NOT_FOUND', 'This song isn’t there any more');
  // Its last entry is the lower bound for the new time: with the clock at 1000 and the last wish
  // at 1004, the new one gets 1005. So no two wishes of a room share a `joined_at`.
  const queue = songQueueOf(service, roomId);
  // The song somebody is singing right now counts as well, as its wish is still in the queue.
  if (queue.filter((wish) => wish.uid === uid).length >= MOST_FOR_ONE)
    throw refusal(Code.FailedPrecondition, 'SONG_QUEUE_FULL', 'Please sing these songs first');
  // Nobody comes in before those who wait, whatever the clock says.
  const joined_at = BigInt(Math.max(now(), Number(queue.at(-1)?.joined_at ?? 0n) + 1));
  const wish: SongWish = { room_id: roomId, uid, song_id: songId, joined_at };
  database.run('INSERT INTO song_wish VALUES (?, ?, ?, ?)', [roomId, uid, songId, joined_at]);
  const info = describeWish(service, wish);
  tellRoom(service, roomId, { case: 'channelWaitMic', value: { channelId: roomId, change: { case: 'join', value: info } } });
  const chosen = { uid, username: info.nickname, songId, lyricsUrl: `/songs/${songId}.json` };
  tellRoom(service, roomId, { case: 'ktvEvent', value: { event: { case: 'chooseSong', value: chosen } } });
  return info;
}

/** Takes one of somebody's songs out of the queue, or all of them. */
export function quitSongQueue(service: Service, roomId: bigint, uid: bigint, joinAt = 0n) {
  // A `joinAt` of 0 matches all wishes of this person; RETURNING hands back what was deleted, so
  // that the room hears of each.
  const left = service.database.all<SongWish>(
    'DELETE FROM song_wish WHERE room_id = ?1 AND uid = ?2 AND (joined_at = ?3 OR ?3 = 0) RETURNING *',
    [roomId, uid, joinAt],
  );
  const quits = left.map(({ joined_at }) => ({ uid, joinAt: joined_at, quitAt: BigInt(service.now()) }));
  for (const value of quits)
    tellRoom(service, roomId, { case: 'channelWaitMic', value: { channelId: roomId, change: { case: 'quit', value } } });
  // Undefined when nothing was deleted.
  return quits[0];
}
