/*
 * Leads singers on and off the first seat of karaoke rooms. leadStages has to be called again and
 * again: each pass drops the wishes of those who have left, then takes one step per room, either
 * calling the first in the queue or looking after the turn that runs. A turn is a row in `stage`
 * that goes from UPCOMING to PLAYING to NEAR_THE_END, while its wish stays at the head of the
 * queue until endTurn removes both. Requests from the app start, end or applaud the turn between
 * passes, and tellRoom carries the news.
 */
import { Code } from '@connectrpc/connect';
import { HugUpType, MicStatus } from '#proto/channel/enums_pb';
import { KtvCurrentInfoRespStatus as Status } from '#proto/topic_channel/ktv_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import type { RoomGift } from '#server/gifts/giving';
import { userInfoOf } from '#server/profile/people';
import { COINS_A_POINT } from '../charm';
import { tellRoom } from '../news';
import { isSilenced, needGuest, needManager, needPresence } from '../rights';
import { needFeature, roomOf } from '../rooms';
import { leaveSeat, takeSeat, wasMuted } from '../seats';
import { songInfoOf, songOf } from './library';
import { quitSongQueue, type SongWish, songQueueOf } from './songQueue';

/** So long somebody who is called may take to begin, and somebody who only sits there to leave. */
const CALL_MS = 10_000;
/** Who starts in the last second still has to fetch the song. */
const SONG_COMES_MS = 3_000;
/** The app counts down by its own clock. */
const PATIENCE_MS = 1_500;
/** The next singer is announced so long before the end. */
const NEAR_END_MS = 15_000;

/** So many points light up the room. */
const giftLimit = 100;
const likeLimit = 10;

/**
 * A wish that has reached the stage. `since` is the time of the call while the turn is UPCOMING,
 * and the beginning of the song once startSong has run.
 */
export interface Turn extends SongWish {
  status: bigint;
  since: bigint;
  likes: bigint;
}

export const turnIn = ({ database }: Service, roomId: bigint): Turn | undefined =>
  database.get<Turn>('SELECT * FROM stage WHERE room_id = ?', [roomId]);

/**
 * NEAR_THE_END counts as singing too; this rests on the order of the numbers in the enum.
 */
const isSinging = ({ status }: Turn): boolean => Number(status) >= Status.PLAYING;

/**
 * Needs no more than a wish, so it can also announce the next singer, who has no row in `stage`
 * yet. A song that the library doesn't know gives empty texts.
 */
function tellOfSong(service: Service, { room_id, uid, song_id, joined_at }: SongWish, name: 'upcoming' | 'start' | 'nearTheEnd') {
  const song = songOf(song_id);
  const value = {
    uid,
    songId: song_id,
    songAuthor: song ? songInfoOf(song).artist : '',
    songName: song?.title ?? '',
    userName: userInfoOf(service, uid).nickname,
    lyricsUrl: song ? songInfoOf(song).lyricUrl : '',
    joinAt: joined_at,
    songCover: song ? songInfoOf(song).coverImage : '',
  };
  tellRoom(service, room_id, { case: 'ktvEvent', value: { event: { case: name, value } } });
}

/** What the singer has got for this song so far. */
function applauseFor({ database }: Service, { room_id, uid, since, likes }: Turn) {
  // Counts from `since`, so gifts from before a song began anew drop out, while likes are kept in
  // the turn itself. A sum over no rows is null in SQL, hence coalesce.
  const gifts = database.get<{ count: bigint; coins: bigint }>(
    'SELECT coalesce(sum(amount), 0) AS count, coalesce(sum(price), 0) AS coins FROM gift_record WHERE room_id = ? AND receiver = ? AND at >= ?',
    [room_id, uid, since],
  )!;
  // Also the smallest gift shows.
  const giftScore = Math.ceil(Number(gifts.coins) / COINS_A_POINT);
  return { giftCount: Number(gifts.count), giftScore, likeCount: Number(likes), likeScore: Number(likes) };
}

/** Ends a turn. Who has sung stays to talk, or to sing again, unless others wait; who hasn't makes room. */
function endTurn(service: Service, turn: Turn): void {
  const { database, now } = service;
  const { room_id: channelId, uid, song_id: songId } = turn;
  // All or nothing, so that no wish is left behind without its turn, nor a turn without its wish.
  database.transaction(() => {
    database.run('DELETE FROM stage WHERE room_id = ?', [channelId]);
    quitSongQueue(service, channelId, uid, turn.joined_at);
    if (isSinging(turn)) {
      // The first time inserts a count of 1; later times raise it and move `last_at`, by which the
      // history is sorted.
      database.run('INSERT INTO sung_song VALUES (?1, ?2, 1, ?3) ON CONFLICT DO UPDATE SET times = times + 1, last_at = ?3', [
        uid,
        songId,
        now(),
      ]);
      const song = songOf(songId);
      // The row in `stage` is gone by now, so the applause is worked out from the turn that was
      // passed in.
      const value = {
        ...applauseFor(service, turn),
        uid,
        channelId,
        songId,
        songName: song?.title ?? '',
        songAuthor: song ? songInfoOf(song).artist : '',
        userNickname: userInfoOf(service, uid).nickname,
      };
      tellRoom(service, channelId, { case: 'ktvEvent', value: { event: { case: 'singingSummary', value } } });
    }
    // Read after the ended wish was deleted, so the first entry is whoever comes next. If that is
    // the same person with another song, they keep the seat.
    const [next] = songQueueOf(service, channelId);
    if (!isSinging(turn) || (next && next.uid !== uid)) leaveSeat(service, uid);
  });
}

/**
 * An empty seat and a seat that doesn't exist both give undefined.
 */
const singerSeat = ({ database }: Service, roomId: bigint): bigint | undefined =>
  database.get<{ uid: bigint | null }>('SELECT uid FROM seat WHERE room_id = ? AND number = 1', [roomId])?.uid ?? undefined;

/** Calls the next singer, as soon as nobody else sits on the stage. */
function callSinger(service: Service, next: SongWish): void {
  // Does one thing per pass: drops a singer who may not be heard, with all their wishes, or asks
  // the person on the seat to go, or fills the seat and opens the turn. Whatever is left to do
  // waits for the next pass.
  const { database, now } = service;
  const { room_id: roomId, uid } = next;
  // Since they queued
  if (isSilenced(service, roomOf(service, roomId), uid) || wasMuted(service, roomId, uid)) return void quitSongQueue(service, roomId, uid);
  const seated = singerSeat(service, roomId);
  if (seated && seated !== uid) {
    // The notice belongs to one person: if somebody else has sat down since, they get a new one
    // with the full time. Given at 0, it runs out at 11,500 ms; the first pass from then on clears
    // the seat, and the one after it calls the singer.
    const notice = database.get<{ uid: bigint; until: bigint }>('SELECT uid, until FROM stage_notice WHERE room_id = ?', [roomId]);
    if (notice?.uid !== seated) {
      database.run('INSERT OR REPLACE INTO stage_notice VALUES (?, ?, ?)', [roomId, seated, now() + CALL_MS + PATIENCE_MS]);
      tellRoom(service, roomId, { case: 'ktvEvent', value: { event: { case: 'offMic', value: { uid: seated } } } });
    } else if (now() >= notice.until) leaveSeat(service, seated);
    return;
  }
  // Otherwise an old notice, long run out, would throw the same person off at once the next time
  // they sit here.
  database.run('DELETE FROM stage_notice WHERE room_id = ?', [roomId]);
  // Whoever still sits there from their last song keeps the seat as it is.
  if (!seated) {
    // Whoever sang before may have been muted.
    database.run('UPDATE seat SET status = ? WHERE room_id = ? AND number = 1', [MicStatus.NORMAL, roomId]);
    takeSeat(service, roomId, uid, { number: 1, byUid: roomOf(service, roomId).owner_uid, hugUpType: HugUpType.RANK });
  }
  database.run('INSERT INTO stage (room_id, uid, song_id, joined_at, status, since) VALUES (?, ?, ?, ?, ?, ?)', [
    roomId,
    uid,
    next.song_id,
    next.joined_at,
    Status.UPCOMING,
    now(),
  ]);
  tellOfSong(service, next, 'upcoming');
}

/**
 * Ends a turn that has lost its singer or its time, or else marks once that the song nears its
 * end.
 */
function goOn(service: Service, turn: Turn): void {
  const { database, now } = service;
  const { room_id: roomId } = turn;
  // Both are needed: leaving the seat ends the turn, and so does taking the wish out of the queue.
  const isThere =
    singerSeat(service, roomId) === turn.uid && songQueueOf(service, roomId).some(({ joined_at }) => joined_at === turn.joined_at);
  const passed = now() - Number(turn.since);
  // Somebody who was called has 13,000 ms, and with patience 14,500, before the turn ends unsung.
  // A song that has left the library counts as 0 ms long, so its turn ends after the patience
  // alone.
  const length = isSinging(turn) ? (songOf(turn.song_id)?.duration ?? 0) : CALL_MS + SONG_COMES_MS;
  if (!isThere || passed > length + PATIENCE_MS) {
    endTurn(service, turn);
    return;
  }
  // A song of 180,000 ms passes here from 165,000 on. The check for PLAYING keeps the next singer
  // from being announced again in each later pass.
  if (Number(turn.status) !== Status.PLAYING || passed < length - NEAR_END_MS) return;
  database.run('UPDATE stage SET status = ? WHERE room_id = ?', [Status.NEAR_THE_END, roomId]);
  // Entry 0 is the wish of the running turn, so the next singer is entry 1.
  const next = songQueueOf(service, roomId)[1];
  if (next) tellOfSong(service, next, 'nearTheEnd');
}

/** Lets one singer follow the other in all karaoke rooms, whoever leaves, falls silent or thinks better of it. */
export function leadStages(service: Service): void {
  const { database } = service;
  // Comes before the rooms are looked at, so that a singer who has left loses wish and turn in the
  // same pass.
  const gone = database.all<SongWish>(
    'SELECT * FROM song_wish WHERE NOT EXISTS (SELECT 1 FROM presence WHERE presence.uid = song_wish.uid AND presence.room_id = song_wish.room_id)',
  );
  each(service, gone, ({ room_id, uid, joined_at }) => quitSongQueue(service, room_id, uid, joined_at));
  // Rooms with a turn but no wish must be in here too, or a turn whose wish was withdrawn would
  // never end. UNION lists a room once.
  const rooms = database.all<{ room_id: bigint }>('SELECT room_id FROM song_wish UNION SELECT room_id FROM stage');
  each(service, rooms, ({ room_id }) => {
    const turn = turnIn(service, room_id);
    const [next] = songQueueOf(service, room_id);
    // Either, not both: after a turn has ended, the next singer is called in the following pass.
    return turn ? goOn(service, turn) : next && callSinger(service, next);
  });
}

/** Another kind of room is made of it: nobody sings there, or waits to. */
export function closeStage(service: Service, roomId: bigint): void {
  // Deletes the turn without endTurn, so there is no summary and no entry in the history, and
  // nobody is moved from their seat here.
  for (const table of ['stage', 'stage_notice']) service.database.run(`DELETE FROM ${table} WHERE room_id = ?`, [roomId]);
  // The first round for a person takes out all their wishes; further rounds for the same person
  // find nothing.
  for (const { uid } of songQueueOf(service, roomId)) quitSongQueue(service, roomId, uid);
}

/** The song begins; or begins anew, when the singer's app has lost it. */
export function startSong(service: Service, roomId: bigint, uid: bigint): void {
  const turn = turnIn(service, roomId);
  // Also refuses when there is no turn at all, as undefined equals no uid.
  if (turn?.uid !== uid) throw refusal(Code.FailedPrecondition, 'NOT_ON_STAGE', 'It isn’t your turn any more');
  // A new `since` restarts the song's time for goOn and for the applause, and brings a turn that
  // was NEAR_THE_END back to PLAYING.
  service.database.run('UPDATE stage SET status = ?, since = ? WHERE room_id = ?', [Status.PLAYING, service.now(), roomId]);
  tellOfSong(service, turn, 'start');
}

/** Shows everybody what a gift means to the singer. */
export function countForSinger(service: Service, { roomId, sender: senderUid, receivers, amount: sendCount }: RoomGift): void {
  // The totals come from gift_record, so this gift is among them only if it was recorded before
  // this call.
  const turn = turnIn(service, roomId);
  if (!turn || !isSinging(turn) || !receivers.some(({ uid }) => uid === turn.uid)) return;
  const { giftCount, giftScore } = applauseFor(service, turn);
  const value = { senderUid, receiverUid: turn.uid, channelId: roomId, sendCount, giftCount, giftScore };
  tellRoom(service, roomId, { case: 'ktvEvent', value: { event: { case: 'giftProgressBar', value } } });
}

export function like(service: Service, roomId: bigint, senderUid: bigint, receiverUid: bigint): void {
  const turn = turnIn(service, roomId);
  if (turn?.uid !== receiverUid || !isSinging(turn)) throw refusal(Code.FailedPrecondition, 'NOT_ON_STAGE', 'Nobody sings at the moment');
  if (senderUid === receiverUid) throw refusal(Code.InvalidArgument, 'OWN_SONG', 'Can’t like yourself');
  service.database.run('UPDATE stage SET likes = likes + 1 WHERE room_id = ?', [roomId]);
  // `turn` was read before the update, so one is added by hand to match the row.
  const { likeCount, likeScore } = applauseFor(service, { ...turn, likes: turn.likes + 1n });
  const people = { channelId: roomId, senderUid, receiverUid };
  const progress = { ...people, likeCount, likeScore };
  // Two events for one like: the first carries the new totals, the second the names of both
  // people.
  tellRoom(service, roomId, { case: 'ktvEvent', value: { event: { case: 'likeProgressBar', value: progress } } });
  const [senderNickname, receiverNickname] = [senderUid, receiverUid].map((uid) => userInfoOf(service, uid).nickname);
  const liked = { ...people, senderNickname, receiverNickname };
  tellRoom(service, roomId, { case: 'ktvEvent', value: { event: { case: 'sendLike', value: liked } } });
}

export function routes(router: Router, service: Service) {
  const { database } = service;

  router.rpc(TopicChannel.method.ktvOperate, ({ operation }, context) => {
    const uid = callerOf(context);
    // A request without an operation has no value and falls back to channel 0.
    const { channelId = 0n } = operation.value ?? {};
    needPresence(service, channelId, uid);
    needFeature(roomOf(service, channelId), 'songStage');
    const turn = turnIn(service, channelId);
    if (operation.case === 'start') startSong(service, channelId, uid);
    if (operation.case === 'cancel' && turn?.uid === uid) endTurn(service, turn);
    // The app names the turn by its `joinAt`, so a request that comes late, when the next song is
    // on, cuts nothing. Singers may cut their own song, others need to be managers.
    if (operation.case === 'cut' && turn?.joined_at === operation.value.joinAt) {
      if (turn.uid !== uid) needManager(service, roomOf(service, channelId), uid);
      endTurn(service, turn);
    }
    // This only tells the room; the guest still has to join the queue themselves.
    if (operation.case === 'invite') {
      needManager(service, roomOf(service, channelId), uid);
      const { targetUid } = operation.value;
      needGuest(service, channelId, targetUid);
      tellRoom(service, channelId, { case: 'ktvEvent', value: { event: { case: 'invite', value: { uid, targetUid } } } });
    }
    return {};
  });

  router.rpc(TopicChannel.method.ktvCurrentInfo, ({ channelId }, context) => {
    needPresence(service, channelId, callerOf(context));
    const turn = turnIn(service, channelId);
    // With no turn the other fields keep their defaults, so the app reads a `singerUid` of 0 as an
    // empty stage.
    if (!turn) return { giftLimit, likeLimit };
    const [song, next] = [songOf(turn.song_id), songQueueOf(service, channelId)[1]];
    const nextSong = next && songOf(next.song_id);
    return {
      singerUid: turn.uid,
      singerNickname: userInfoOf(service, turn.uid).nickname,
      songInfo: song && songInfoOf(song),
      status: Number(turn.status),
      joinAt: turn.joined_at,
      nextSingerUid: next?.uid,
      nextSingerNickname: next && userInfoOf(service, next.uid).nickname,
      nextSongInfo: nextSong && songInfoOf(nextSong),
      ...applauseFor(service, turn),
      giftLimit,
      likeLimit,
    };
  });

  /** The app rests for five seconds after each. */
  const likes = createLimit(15, 1, service.now);
  // Counted per person across all rooms, and only after the check for presence, so a request
  // refused there costs nothing.
  router.rpc(TopicChannel.method.ktvLike, ({ channelId, receiverUid }, context) => {
    const uid = callerOf(context);
    needPresence(service, channelId, uid);
    likes.count(`${uid}`);
    like(service, channelId, uid, receiverUid);
    return {};
  });

  const missed = createLimit(20, 60, service.now);
  // Keeps at most 100 characters of each text, and JSON turns line breaks into escapes, so each
  // report stays one line in the log.
  router.rpc(TopicChannel.method.ktvUploadSongInfo, ({ songName, singer }, context) => {
    missed.count(`${callerOf(context)}`);
    service.log(`${callerOf(context)} misses a song: ${JSON.stringify([songName.slice(0, 100), singer.slice(0, 100)])}`);
    return {};
  });

  router.rpc(TopicChannel.method.ktvSongHistoryList, (_request, context) => {
    const sung = database.all<{ song_id: bigint; times: bigint }>(
      'SELECT song_id, times FROM sung_song WHERE uid = ? ORDER BY last_at DESC',
      [callerOf(context)],
    );
    // Songs that have left the library are passed over, though their rows stay in the table.
    const known = sung.flatMap(({ song_id, times }) => {
      const song = songOf(song_id);
      return song ? [{ times: Number(times), songInfo: songInfoOf(song) }] : [];
    });
    return { songInfos: known };
  });
}
