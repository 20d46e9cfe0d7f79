/*
 * Keeps one film per room in step on all devices, with a playlist behind it. A row of room_film
 * holds the film, its status and a position noted at some moment; while it plays, the present
 * position is reckoned from the clock and not written down. What changes this row is mostly
 * followed by tell, which reads the row again and sends it to the room, so writing comes before
 * telling. One device counts as the player: its reports correct the clock, and it supplies the
 * length of videos that the service doesn't know. leadFilms ends films and begins the next, and
 * the routes check presence and rights before operate acts.
 */
import { create, fromJsonString, type MessageInitShape, toJsonString } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { type OperateVideoPlayerSchema, StopReason } from '#proto/channel/video_pb';
import { MicMode, type PlayPermission, PlayStatus } from '#proto/core/enums_pb';
import {
  Media,
  type OperateVideoPlayerReq,
  ReportVideoProgressStatus,
  type Video,
  VideoSchema,
  WatchVideoHeartBeatType,
} from '#proto/media/media_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { idIn } from '#server/base/ids';
import { page, startOf } from '#server/base/paging';
import type { Random } from '#server/base/random';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { isRefusedText } from '#server/configuration/refusedWords';
import { userInfoOf } from '#server/profile/people';
import { tellRoom } from '../news';
import { needPresence, roleOf } from '../rights';
import { needFeature, roomOf } from '../rooms';
import { filmNamed, prepareFilm, searchFilms, suggestedFilms, videoOf } from './cinema';
import { isMusicOn, mayPlay, stopMusic } from './music';
import { isFilmOn } from './onScreen';

/** How often the one who plays tells how far the film is. */
const REPORT_MS = 5000;
/** Whoever plays the film for all is this late when something holds it up. */
const STALLED_MS = 2000;
/** The last picture stays for a moment. */
const END_MS = 500;
/**
 * Counted per room: with 99 waiting another is taken, with 100 it is refused.
 */
const MOST_QUEUED = 100;

interface RoomFilm {
  room_id: bigint;
  /** As JSON; empty for none. */
  video: string;
  /**
   * A JSON list of the permissions, handed to mayPlay as it is and parsed for the devices.
   */
  permission: string;
  /**
   * Goes up by one with each message that tell sends, so messages about a room's film can be put
   * in order.
   */
  version: bigint;
  /**
   * Goes up when a film begins, also on a replay, so two showings of the same video differ.
   */
  play_id: bigint;
  status: bigint;
  /** How far the film was at that moment, in milliseconds. */
  progress: bigint;
  /**
   * Belongs to progress: a new position without a new moment would make progressOf count the time
   * since the old one twice.
   */
  at: bigint;
  /** Who did something last, and on whose word the others go. */
  operator_uid: bigint;
  /**
   * Zero after stopFilm, so that late reports of the former player no longer match.
   */
  player_uid: bigint;
}

/**
 * Creates the row on first use, which is why the result is never undefined here. Calling it again
 * changes nothing in a row that exists.
 */
function filmOf({ database }: Service, roomId: bigint): RoomFilm {
  database.run('INSERT OR IGNORE INTO room_film (room_id) VALUES (?)', [roomId]);
  return database.get<RoomFilm>('SELECT * FROM room_film WHERE room_id = ?', [roomId])!;
}

const videoIn = ({ video }: RoomFilm): Video | undefined => (video ? fromJsonString(VideoSchema, video) : undefined);

/** No film is longer, whatever a device tells. */
const LONGEST_MS = DAY_MS;
/**
 * Rounds and keeps a time between 0 and one day: -300 becomes 0, and 1499.6 becomes 1500.
 */
const soundTime = (ms: number): number => Math.max(0, Math.min(Math.round(ms), LONGEST_MS));

/** "1:02:03" or "05:07" in milliseconds; 0 while nobody knows. */
const lengthOf = ({ duration }: Video): number =>
  soundTime(duration.split(':').reduce((sum, part) => sum * 60 + (Number(part) || 0), 0) * 1000);

/**
 * Noted at 60,000 and asked 12 seconds later, a playing film is at 72,000; a paused or finished
 * one is still at 60,000. The result may run past the end until leadFilms ends the film.
 */
const progressOf = ({ now }: Service, { status, progress, at }: RoomFilm): number =>
  Number(progress) + (Number(status) === PlayStatus.PLAY_STATUS_PLAYING ? now() - Number(at) : 0);

const operatorOf = (service: Service, roomId: bigint, uid: bigint) => ({
  uid,
  nickname: uid ? userInfoOf(service, uid).nickname : '',
  role: uid ? roleOf(service, roomOf(service, roomId), uid) : undefined,
});

type Operation = NonNullable<MessageInitShape<typeof OperateVideoPlayerSchema>['operation']>;

/**
 * Sends the room one operation together with the state in the row. The row has to exist already,
 * and whatever the message should show, such as the operator or the status, must be written before
 * the call.
 */
function tell(service: Service, roomId: bigint, operation: Operation): void {
  const film = service.database.get<RoomFilm>('UPDATE room_film SET version = version + 1 WHERE room_id = ? RETURNING *', [roomId])!;
  const value = {
    videoId: videoIn(film)?.id ?? '',
    version: film.version,
    operator: operatorOf(service, roomId, film.operator_uid),
    operation,
    playStatus: Number(film.status),
    playId: film.play_id,
    at: BigInt(service.now()),
  };
  tellRoom(service, roomId, { case: 'operateVideoPlayer', value });
}

/** Notes how the film stands from now on. */
function keep(service: Service, roomId: bigint, status: PlayStatus, progress: number): void {
  // Status, position and moment change in one statement, because progressOf needs all three to fit
  // together.
  service.database.run('UPDATE room_film SET status = ?, progress = ?, at = ? WHERE room_id = ?', [
    status,
    soundTime(progress),
    service.now(),
    roomId,
  ]);
}

/**
 * Replaces whatever is on, music included. The same person becomes operator and player, so their
 * device's reports count from now on.
 */
function playFilm(service: Service, roomId: bigint, uid: bigint, video: Video, isReplay = false): void {
  const { database, now } = service;
  // A room of the world may come here from showFilms without a row, and the updates below would
  // then touch nothing.
  filmOf(service, roomId);
  stopMusic(service, roomId);
  database.run('UPDATE room_film SET video = ?, play_id = play_id + 1, operator_uid = ?, player_uid = ? WHERE room_id = ?', [
    toJsonString(VideoSchema, video),
    uid,
    uid,
    roomId,
  ]);
  // Must come before tell, or the message would carry the status and moment of the film before.
  keep(service, roomId, PlayStatus.PLAY_STATUS_PLAYING, 0);
  const times = { playRequestTime: BigInt(now()), pushTime: BigInt(now()), heartBeatDuration: BigInt(REPORT_MS) };
  tell(service, roomId, { case: 'play', value: { videoInfo: video, isReplay, ...times } });
}

interface Queued {
  id: bigint;
  video: string;
  adder: bigint;
}

/**
 * The oldest wish comes first. Row id and adder come from the columns and are laid over the stored
 * video, since devices name an entry by its row id when they play or delete it.
 */
const queueOf = ({ database }: Service, roomId: bigint): Video[] =>
  database.all<Queued>('SELECT id, video, adder FROM film_wish WHERE room_id = ? ORDER BY id', [roomId]).map(({ id, video, adder }) => ({
    ...fromJsonString(VideoSchema, video),
    playlistRowId: String(id),
    playlistRowAdder: adder,
  }));

/**
 * Gives the number of rows removed, so 0 means that somebody else was faster. With the room in the
 * condition, an id from another room's playlist removes nothing.
 */
const dequeue = ({ database }: Service, roomId: bigint, rowId: string): number =>
  database.run('DELETE FROM film_wish WHERE room_id = ? AND id = ?', [roomId, idIn(rowId)]);

/** Begins the next film of the playlist. False when there is none. */
function playNext(service: Service, roomId: bigint): boolean {
  const [next] = queueOf(service, roomId);
  if (!next) return false;
  // Taken off the playlist before it begins, so that it isn't played a second time when it ends.
  // It runs in the name of whoever added it, even if they have left.
  dequeue(service, roomId, next.playlistRowId);
  playFilm(service, roomId, next.playlistRowAdder, next);
  return true;
}

/** The film is over: the next one begins, or its last picture stays. */
function finish(service: Service, film: RoomFilm): void {
  const { room_id: roomId } = film;
  if (playNext(service, roomId)) return;
  // Sets the position to exactly the length, as the clock may have run a little past it. The video
  // stays in the row, so the room still has its last picture and can replay it.
  keep(service, roomId, PlayStatus.PLAY_STATUS_FINISHED, lengthOf(videoIn(film)!));
  tell(service, roomId, { case: 'syncPlaying', value: { playingProgress: BigInt(lengthOf(videoIn(film)!)) } });
}

/** In the world's rooms for films there is always one on. */
export function showFilms(service: Service, random: Random): void {
  // The left join also finds rooms that never had a film. Stopped and finished ones count as idle,
  // paused ones don't.
  const idle = service.database.all<{ id: bigint; owner_uid: bigint }>(
    `SELECT id, owner_uid FROM room JOIN world_person ON owner_uid = uid LEFT JOIN room_film ON room_id = room.id
     WHERE mic_mode = ? AND (video IS NULL OR video = '' OR status = ?)`,
    [MicMode.YOUTUBE_MODE, PlayStatus.PLAY_STATUS_FINISHED],
  );
  for (const { id, owner_uid } of idle) playFilm(service, id, owner_uid, random.pick(suggestedFilms));
}

const tellPosition = (service: Service, film: RoomFilm): void =>
  tell(service, film.room_id, {
    case: 'syncPlaying',
    value: { playingProgress: BigInt(progressOf(service, film)), syncDuration: BigInt(REPORT_MS) },
  });

/**
 * How long a video of YouTube lasts, a device that shows it must tell: that of whoever began it, which may have forgotten
 * so since, or another's when they have left.
 */
function askForLength(service: Service, { room_id: roomId, player_uid }: RoomFilm): void {
  // The present player sorts first if still in the room, then the others by how long they have
  // been there; the first one who is connected is asked.
  const present = service.database.all<{ uid: bigint }>('SELECT uid FROM presence WHERE room_id = ? ORDER BY uid = ? DESC, entered_at', [
    roomId,
    player_uid,
  ]);
  const player = present.find(({ uid }) => service.isConnected(uid));
  if (!player) return;
  // Without this the answer would be turned away, because resetVideoInfo listens to the player
  // alone.
  service.database.run('UPDATE room_film SET player_uid = ? WHERE room_id = ?', [player.uid, roomId]);
  tell(service, roomId, { case: 'playerChange', value: { playerUid: player.uid, heartBeatDuration: BigInt(REPORT_MS) } });
}

/** Films go on by themselves: every second this tells some rooms how far theirs is, and ends those that are over. */
export function leadFilms(service: Service): void {
  const playing = service.database.all<RoomFilm>("SELECT * FROM room_film WHERE video != '' AND status = ?", [
    PlayStatus.PLAY_STATUS_PLAYING,
  ]);
  // A length of 0 means unknown: such a video isn't ended by the clock, but when its player says
  // it has finished.
  each(service, playing, (film) => {
    const length = lengthOf(videoIn(film)!);
    if (length && progressOf(service, film) > length + END_MS) finish(service, film);
    else if ((Math.floor(service.now() / 1000) + Number(film.room_id)) % (REPORT_MS / 1000) === 0) {
      // Adding the room's id spreads the rooms over five seconds: in second 1003 it is the turn of
      // room 7, as 1010 divides by 5, and a second earlier that of room 8.
      tellPosition(service, film);
      if (!length) askForLength(service, film);
    }
  });
}

/** Ends the film before its time, if there is one. */
export function stopFilm(service: Service, roomId: bigint, reason = StopReason.NORMAL_STOP): void {
  if (!filmOf(service, roomId).video) return;
  // Told before the row is emptied, so that the message still names the film that stops.
  tell(service, roomId, { case: 'stop', value: { reason } });
  service.database.run("UPDATE room_film SET video = '', status = 0, player_uid = 0 WHERE room_id = ?", [roomId]);
}

/**
 * Takes "05:07" and "1:02:03", but not "307". What doesn't fit is stored as empty, which lengthOf
 * reads as unknown.
 */
const CLOCK = /^(\d{1,3}:)?\d{1,2}:\d{2}$/;

/** A video of YouTube as a device tells of it. Its picture comes from there alone: whoever sees it would be known to others. */
function fromOutside({ id, title, duration, channelTitle }: Video): Video {
  if (!/^[\w-]{1,20}$/.test(id) || isRefusedText(`${title} ${channelTitle}`))
    throw refusal(Code.InvalidArgument, 'CHANNEL_VIDEO_INVALID', 'This video can’t be played');
  const length = CLOCK.test(duration) ? duration : '';
  return create(VideoSchema, { id, title: title.slice(0, 200), duration: length, channelTitle: channelTitle.slice(0, 100) });
}

/** Does what somebody wishes who may. */
function operate(service: Service, film: RoomFilm, uid: bigint, { operation, videoId }: OperateVideoPlayerReq): void {
  const { room_id: roomId } = film;
  const isOfPlayer = operation.case === 'ack' || operation.case === 'videoFinished';
  // Reports of a former player are dropped without an error, since the player can change while
  // they are on their way.
  if (isOfPlayer && uid !== film.player_uid) return;
  if (operation.case === 'play') {
    const { video, isReplay, fromPlaylist } = operation.value;
    if (!video?.id) throw refusal(Code.InvalidArgument, 'CHANNEL_VIDEO_INVALID', 'This video can’t be played');
    // Deleting the entry is how it is claimed: if two people choose the same one, the second
    // deletes nothing and is refused, and the film isn't begun again.
    if (fromPlaylist && !dequeue(service, roomId, video.playlistRowId))
      throw refusal(Code.NotFound, 'CHANNEL_VIDEO_INVALID', 'Somebody else is playing this video already');
    // Two people may pick the same video at nearly the same time; the second would throw everybody
    // back to the beginning. Who wants just that sends isReplay.
    if (!fromPlaylist && !isReplay && isFilmOn(service, roomId) && videoIn(film)?.id === video.id)
      throw refusal(Code.FailedPrecondition, 'CHANNEL_VIDEO_IS_PLAYING', 'Somebody else is playing this video already');
    // For the service's own films title and length come from its list, and not from what the
    // device sent.
    playFilm(service, roomId, uid, videoOf(video.id) ?? fromOutside(video), isReplay);
    return;
  }
  if (!film.video) return;
  // Before any tell below, since the message takes the operator from the row.
  service.database.run('UPDATE room_film SET operator_uid = ? WHERE room_id = ?', [uid, roomId]);
  if (operation.case === 'stop') stopFilm(service, roomId);
  const isOver = operation.case === 'videoFinished' && videoIn(film)?.id === videoId; // the next one may have begun meanwhile
  // If the clock has ended the film already, finishing it again would begin another from the
  // playlist.
  if (isOver && Number(film.status) === PlayStatus.PLAY_STATUS_PLAYING) finish(service, film);
  if (operation.case !== 'pause' && operation.case !== 'resume' && operation.case !== 'changeProgress') return;
  const progress = soundTime(Number(operation.value.playingProgress));
  // Moving the position in a paused film leaves it paused; in a finished one it sets the film
  // going again.
  const isPaused =
    operation.case === 'pause' || (operation.case === 'changeProgress' && Number(film.status) === PlayStatus.PLAY_STATUS_PAUSE);
  keep(service, roomId, isPaused ? PlayStatus.PLAY_STATUS_PAUSE : PlayStatus.PLAY_STATUS_PLAYING, progress);
  tell(service, roomId, { case: operation.case, value: { playingProgress: BigInt(progress) } });
}

/** With how often each has been seen here */
export const counted = ({ database }: Service, videos: readonly Video[]): Video[] =>
  videos.map((video) => {
    const seen = database.get<{ count: bigint }>('SELECT count(*) AS count FROM film_viewer WHERE video_id = ?', [video.id])!.count;
    // With a viewCount of "1200" and 3 viewers here it shows "1203"; an empty viewCount counts as
    // 0.
    return seen ? { ...video, viewCount: String(BigInt(video.viewCount || 0) + seen) } : video;
  });

export function routes(router: Router, service: Service) {
  const { database } = service;
  const enter = (channelId: bigint, uid: bigint) => {
    needPresence(service, channelId, uid);
    return filmOf(service, channelId);
  };
  // The kind of room is checked as well as the person's permission, because a room can change its
  // kind while people are in it.
  function needRight(film: RoomFilm, uid: bigint) {
    needFeature(roomOf(service, film.room_id), 'films');
    if (!mayPlay(service, film.room_id, uid, film.permission))
      throw refusal(Code.PermissionDenied, 'NO_PLAY_PERMISSION', 'No permission to play');
  }
  const describe = (film: RoomFilm) => ({
    videoInfo: videoIn(film),
    playPermission: JSON.parse(film.permission) as PlayPermission[],
    videoPlayStatus: Number(film.status),
    playingProgress: BigInt(progressOf(service, film)),
    videoOperator: operatorOf(service, film.room_id, film.operator_uid),
    playId: film.play_id,
    at: BigInt(service.now()),
  });

  router.rpc(Media.method.getChannelVideoInfo, ({ channelId }, context) => ({ info: describe(enter(channelId, callerOf(context))) }));

  router.rpc(Media.method.operateVideoPlayer, async (request, context) => {
    const uid = callerOf(context);
    const film = enter(request.channelId, uid);
    // The player must be able to report without the right to play; operate checks for these two
    // that they come from the player.
    if (request.operation.case !== 'ack' && request.operation.case !== 'videoFinished') needRight(film, uid);
    if (request.operation.case === 'play') await prepareFilm(request.operation.value.video?.id ?? '');
    return () => {
      if (request.operation.case === 'play') needRight(enter(request.channelId, uid), uid); // the room may be of another kind by now
      // Reads the row anew, as the film may have changed while the sound was being made.
      operate(service, filmOf(service, request.channelId), uid, request);
      return {};
    };
  });

  router.rpc(Media.method.reportVideoProgress, ({ channelId, videoId, playingProgress }, context) => {
    const uid = callerOf(context);
    const film = enter(channelId, uid);
    // Also answers a player whose report is about the video before this one.
    if (film.player_uid !== uid || videoIn(film)?.id !== videoId) return { status: ReportVideoProgressStatus.NOT_PLAYER };
    const isAway = Math.abs(progressOf(service, film) - Number(playingProgress)) > STALLED_MS;
    // With the clock at 60,000 a report of 59,000 is let pass, while 55,000 becomes the new
    // position for all.
    if (Number(film.status) === PlayStatus.PLAY_STATUS_PLAYING && isAway) {
      // An advertisement, or a slow network: all others wait.
      keep(service, channelId, PlayStatus.PLAY_STATUS_PLAYING, Number(playingProgress));
      // The row has to be read again: film still holds the old position and moment.
      tellPosition(service, filmOf(service, channelId));
    }
    return { status: ReportVideoProgressStatus.OK };
  });

  router.rpc(Media.method.resetVideoInfo, ({ channelId, video }, context) => {
    const uid = callerOf(context);
    const film = enter(channelId, uid);
    const known = videoIn(film);
    // Details are taken from the player, about the video that is on, and not for the service's own
    // films, whose details are known.
    if (film.player_uid !== uid || !video || known?.id !== video.id || videoOf(video.id)) return {};
    if (isRefusedText(video.title)) {
      stopFilm(service, channelId, StopReason.CENSOR_NOT_PASSED); // only its player knew what it is
      return {};
    }
    const { title, duration } = fromOutside(video);
    // An empty title doesn't wipe out the known one. Once a length is stored, leadFilms can end
    // the video by the clock.
    const told = { ...known, title: title || known.title, duration };
    database.run('UPDATE room_film SET video = ? WHERE room_id = ?', [toJsonString(VideoSchema, told), channelId]);
    return {};
  });

  router.rpc(Media.method.setPermission, ({ channelId, playPermission }, context) => {
    const uid = callerOf(context);
    enter(channelId, uid);
    if (roomOf(service, channelId).owner_uid !== uid)
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner of the room can do this');
    database.run('UPDATE room_film SET permission = ? WHERE room_id = ?', [JSON.stringify(playPermission), channelId]);
    tell(service, channelId, { case: 'playPermissionChange', value: { playPermission } });
    return {};
  });

  router.rpc(Media.method.getVideoPlaylist, ({ channelId }, context) => {
    enter(channelId, callerOf(context));
    return { videoList: queueOf(service, channelId) };
  });

  router.rpc(Media.method.operateVideoPlaylist, async ({ channelId, operation }, context) => {
    const uid = callerOf(context);
    needRight(enter(channelId, uid), uid);
    const tellOfPlaylist = () => tell(service, channelId, { case: 'playlistChange', value: {} });
    if (operation.case !== 'addVideo')
      return () => {
        // Silent when the entry was gone already, since nothing has changed for the room.
        if (operation.case === 'delVideo' && dequeue(service, channelId, operation.value.playlistRowId)) tellOfPlaylist();
        return {};
      };
    const { videoId } = operation.value;
    const video = filmNamed(videoId);
    if (!video) throw refusal(Code.NotFound, 'CHANNEL_VIDEO_INVALID', 'This video can’t be played');
    if (queueOf(service, channelId).length >= MOST_QUEUED)
      throw refusal(Code.FailedPrecondition, 'CHANNEL_VIDEO_LIST_FULL', 'The playlist is full');
    // Where nothing is on, the room wants to see it now.
    const isQuiet = () => !isFilmOn(service, channelId) && !isMusicOn(service, channelId);
    // Waits for the sound just when the film is about to begin; otherwise adding to the playlist
    // needn't wait.
    if (isQuiet()) await prepareFilm(video.id);
    return () => {
      needRight(enter(channelId, uid), uid); // the room may be of another kind by now
      database.run('INSERT INTO film_wish (room_id, video, adder) VALUES (?, ?, ?)', [channelId, toJsonString(VideoSchema, video), uid]);
      // Asked again, because something may have begun during the wait. What begins is the oldest
      // entry, which is another film if some were left on the playlist.
      if (isQuiet()) playNext(service, channelId);
      else tellOfPlaylist();
      return {};
    };
  });

  router.rpc(Media.method.getVideoList, async ({ list, loadMore, resultsPerPage }) => {
    if (list.case !== 'searchListReq') {
      const start = Number(startOf(loadMore, 0n));
      // No size given means 15, and more than 50 isn't handed out. A page from 15 with 15 films
      // goes on at 30.
      const size = Math.min(Number(resultsPerPage) || 15, 50);
      const shown = page(suggestedFilms.slice(Math.max(0, start)), size, () => start + size);
      for (const { id } of shown.rows) void prepareFilm(id); // one of them will be wanted in a moment
      return () => ({ enableSearch: true, videoList: counted(service, shown.rows), loadMore: shown.loadMore });
    }
    const { keyword, pageToken } = list.value;
    const keywordAuditResult = !isRefusedText(keyword);
    // Refused words aren't searched for at all: the answer has an empty list and
    // keywordAuditResult false.
    const { videoList, ...more } = keywordAuditResult ? await searchFilms(keyword, pageToken) : { videoList: [] };
    const value = { keywordAuditResult, ...more };
    return () => ({ enableSearch: true, videoList: counted(service, videoList), list: { case: 'searchListResp', value } });
  });

  // Who watches for a minute has seen the film.
  router.rpc(Media.method.watchVideoHeartBeat, ({ channelId, videoId, type }, context) => {
    const uid = callerOf(context);
    const isThere = database.get('SELECT 1 FROM presence WHERE uid = ? AND room_id = ?', [uid, channelId]);
    // Counts for people who are in the room and for the video that is on there; anything else is
    // passed over without an error.
    if (type !== WatchVideoHeartBeatType.END && isThere && videoIn(filmOf(service, channelId))?.id === videoId)
      database.run('INSERT OR IGNORE INTO film_viewer VALUES (?, ?)', [videoId, uid]);
    return {};
  });
}
