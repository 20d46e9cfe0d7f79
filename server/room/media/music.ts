/*
 * Keeps what each room listens to: a row of room_music says what plays, how and on whose device,
 * and room_song holds the playlist. The sound comes from one person on a seat; the code here picks
 * that person and tells the room. Requests to change something need presence in the room and, but
 * for a few reports of the current player, the right to play. They end in play, playNext or stop,
 * which write the new state first and then tell it. keepMusic and stopMusic do the same without a
 * request, when the player can't be heard or a film begins.
 */
import { Code } from '@connectrpc/connect';
import { MicStatus } from '#proto/channel/enums_pb';
import {
  ChannelMusic,
  MusicSongType,
  MusicStatus,
  type OperatePlayerReq,
  type OperatePlaylistReq,
  OperatePlaylistStatus,
  PlayerOperationAckResult,
  PlayMode,
  type PlayMusicEvent,
  type SongInfo,
} from '#proto/channelmusic/channel_music_pb';
import { ChannelAdminRole, PlayPermission } from '#proto/core/enums_pb';
import { callerOf } from '#server/base/caller';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { tellRoom } from '../news';
import { needPresence, roleOf } from '../rights';
import { roomOf } from '../rooms';
import { seatsOf } from '../seats';
import { takeSong } from './library';
import { isFilmOn } from './onScreen';

/**
 * addSongs takes as many as still fit and refuses only when there is no place for a new song.
 */
const MOST_SONGS = 99;

/**
 * A row of room_song. Its numbers are bigint, so they pass through Number before they are compared
 * with an enum: 1n === 1 is false.
 */
interface ListedSong {
  song_id: string;
  name: string;
  singer: string;
  /**
   * Who added the song. Unless it is the library's, only this person can play it.
   */
  owner_uid: bigint;
  kind: bigint;
  url: string;
  place: bigint;
}

/**
 * A row of room_music, read as it was at that moment: after play or stop, a copy still held by the
 * caller is out of date.
 */
interface RoomMusic {
  room_id: bigint;
  play_mode: bigint;
  /**
   * A list of PlayPermission numbers, as JSON.
   */
  permission: string;
  /** Counts what was told. */
  op_id: bigint;
  /**
   * Grows with every start, also when a paused song goes on, so that a late answer to an earlier
   * start can be told apart.
   */
  play_id: bigint;
  song_id: string;
  /**
   * Whose device plays, which needn't be whoever asked for the song.
   */
  player_uid: bigint;
  status: bigint;
}

/**
 * Makes the room's row on first use. The updates in tell and play count on it, since they read a
 * returned row without checking that there is one.
 */
function musicOf({ database }: Service, roomId: bigint): RoomMusic {
  database.run('INSERT OR IGNORE INTO room_music (room_id) VALUES (?)', [roomId]);
  return database.get<RoomMusic>('SELECT * FROM room_music WHERE room_id = ?', [roomId])!;
}

/** Who may play music in the room. */
export const musicPermissionOf = (service: Service, roomId: bigint): PlayPermission[] => JSON.parse(musicOf(service, roomId).permission);

const playlistOf = ({ database }: Service, roomId: bigint): ListedSong[] =>
  database.all<ListedSong>('SELECT * FROM room_song WHERE room_id = ? ORDER BY place', [roomId]);

const infoOf = ({ song_id, name, singer, owner_uid, kind, url }: ListedSong) => ({
  songId: song_id,
  songName: name,
  singer,
  ownerId: owner_uid,
  songType: Number(kind),
  songUrl: url,
});

/** The owner decides whether those who help them may choose as well. */
export function mayPlay(service: Service, roomId: bigint, uid: bigint, permission: string): boolean {
  const role = roleOf(service, roomOf(service, roomId), uid);
  // The owner may play whatever the permission says; it matters only for helpers.
  if (role === ChannelAdminRole.OWNER) return true;
  const helps = role === ChannelAdminRole.ADMIN || role === ChannelAdminRole.SUPER_ADMIN;
  return helps && (JSON.parse(permission) as number[]).includes(PlayPermission.PLAY_PERMISSION_ADMIN);
}

function needRight(service: Service, music: RoomMusic, uid: bigint): void {
  if (!mayPlay(service, music.room_id, uid, music.permission))
    throw refusal(Code.PermissionDenied, 'NO_PLAY_PERMISSION', 'No permission to play');
}

/** Who can be heard: nobody hears a song that plays on a muted seat. */
const heardIn = ({ database }: Service, roomId: bigint): bigint[] =>
  database
    .all<{ uid: bigint }>('SELECT uid FROM seat WHERE room_id = ? AND uid IS NOT NULL AND status <> ?', [roomId, MicStatus.MUTE])
    .map(({ uid }) => uid);

type Told = PlayMusicEvent['operation']['case'];
type ToldOf<Name extends Told> = Extract<PlayMusicEvent['operation'], { case: Name }>;

function tell(service: Service, roomId: bigint, operation: { case: Told; value: object }): void {
  // Counts and reads in one statement, so that no two messages to a room share a number.
  const { op_id } = service.database.get<{ op_id: bigint }>('UPDATE room_music SET op_id = op_id + 1 WHERE room_id = ? RETURNING op_id', [
    roomId,
  ])!;
  // The cast only satisfies the compiler; whichever case was handed in is the one that is sent.
  tellRoom(service, roomId, { case: 'playMusicEvent', value: { opId: op_id, operation: operation as ToldOf<'stopMusic'> } });
}

/**
 * Forgets song and player too, so there is nothing left to resume. The playlist stays.
 */
function stop(service: Service, roomId: bigint): void {
  service.database.run("UPDATE room_music SET status = ?, song_id = '', player_uid = 0 WHERE room_id = ?", [
    MusicStatus.MUSIC_STATUS_STOP,
    roomId,
  ]);
  tell(service, roomId, { case: 'stopMusic', value: {} });
}

/**
 * Who can play a song to the room: whoever has it on their device, and a song of the library anybody on a seat; the one
 * who asks for it, if they can.
 */
function playerOf(song: ListedSong, heard: readonly bigint[], wanted: bigint): bigint | undefined {
  // A song on somebody's device is played there or not at all, whoever wanted it.
  if (Number(song.kind) !== MusicSongType.SONG_TYPE_OFFICIAL) return heard.includes(song.owner_uid) ? song.owner_uid : undefined;
  // When nobody can be heard, heard[0] is undefined and the song counts as one that can't be
  // played.
  return heard.includes(wanted) ? wanted : heard[0];
}

function play(service: Service, roomId: bigint, song: ListedSong, player: bigint): void {
  const { play_id } = service.database.get<{ play_id: bigint }>(
    'UPDATE room_music SET status = ?, song_id = ?, player_uid = ?, play_id = play_id + 1 WHERE room_id = ? RETURNING play_id',
    [MusicStatus.MUSIC_STATUS_PLAYING, song.song_id, player, roomId],
  )!;
  // In this message ownerId is whoever plays the song now; in the playlist it is whoever added it.
  const songInfo = { ...infoOf(song), ownerId: player };
  tell(service, roomId, { case: 'playMusic', value: { uid: player, songInfo, playId: play_id } });
}

/** Goes on with the song that follows in the list's order, or stops when nobody can play any. */
function playNext(service: Service, music: RoomMusic, wantedPlayer: bigint, without: readonly string[] = []): void {
  const { room_id: roomId } = music;
  const heard = heardIn(service, roomId);
  const songs = playlistOf(service, roomId);
  const current = songs.findIndex(({ song_id }) => song_id === music.song_id);
  // Turns the list so that it begins behind the current song and ends with it: for a, b, c with b
  // current, it is c, a, b. A song alone in the list therefore follows itself. If the current song
  // isn't listed, the index is -1 and the list stays in its own order.
  const following = [...songs.slice(current + 1), ...songs.slice(0, current + 1)].filter(({ song_id }) => !without.includes(song_id));
  // Songs that nobody present can play are passed over here, so one of them doesn't end the music.
  const playable = following.flatMap((song) => {
    const player = playerOf(song, heard, wantedPlayer);
    return player ? [{ song, player }] : [];
  });
  const isRandom = Number(music.play_mode) === PlayMode.PLAY_MODE_RANDOM && playable.length > 1;
  // The draw leaves out the last entry, which is the current song as long as it can be played: of
  // four, the index is 0, 1 or 2. A single playable song is taken without a draw.
  const next = playable[isRandom ? Math.floor(Math.random() * (playable.length - 1)) : 0];
  if (next) play(service, roomId, next.song, next.player);
  else stop(service, roomId);
}

/** Music doesn't end with whoever plays it: when they leave their seat or are muted, somebody else goes on, if there is one. */
export function keepMusic(service: Service): void {
  // Looks only at rooms where music plays, so a paused one stays quiet. The player needs a seat in
  // this very room, and not a muted one.
  const left = service.database.all<RoomMusic>(
    `SELECT * FROM room_music WHERE status = ${MusicStatus.MUSIC_STATUS_PLAYING} AND NOT EXISTS (
       SELECT 1 FROM seat WHERE seat.room_id = room_music.room_id AND uid = player_uid AND seat.status <> ${MicStatus.MUTE})`,
  );
  // 0n stands for no wish, so a library song goes to the first person who can be heard.
  each(service, left, (music) => playNext(service, music, 0n));
}

/**
 * True for a paused song as well, since pausing leaves song_id in place.
 */
export const isMusicOn = (service: Service, roomId: bigint): boolean => Boolean(musicOf(service, roomId).song_id);

/** A film begins: its sound is enough. */
export function stopMusic(service: Service, roomId: bigint): void {
  if (isMusicOn(service, roomId)) stop(service, roomId);
}

function addSongs(service: Service, roomId: bigint, uid: bigint, songs: readonly SongInfo[]) {
  const { database } = service;
  const known = playlistOf(service, roomId);
  // Of a library song only the id is believed; name, singer and address come from takeSong, which
  // has nothing for an unknown id. The filter drops those, songs without id or name, and repeats
  // within the request.
  const offered = songs
    // Where a file lies on somebody's device is nobody else's business.
    .map((song) => (song.songType === MusicSongType.SONG_TYPE_OFFICIAL ? takeSong(song.songId) : { ...song, songUrl: '' }))
    .filter((song, index, all) => song?.songId && song.songName && all.findIndex((other) => other?.songId === song.songId) === index);
  if (!offered.length) return { status: OperatePlaylistStatus.STATUS_HASH_NOT_FOUND };
  const added = offered.filter((song) => !known.some(({ song_id }) => song_id === song?.songId)) as SongInfo[];
  // Songs that are already listed cause no refusal, even when the list is full; they are answered
  // with STATUS_SONG_EXIST.
  if (added.length && known.length >= MOST_SONGS) throw refusal(Code.FailedPrecondition, 'SONG_LIST_FULL', 'The playlist is full');
  // Counts on from the last place and not from the number of songs, because deleting leaves gaps:
  // after 1, 2 and 5 comes 6, whereas the number of songs would give 4 and put the new song before
  // the last.
  const place = Number(known.at(-1)?.place ?? 0n) + 1;
  // With 97 songs listed and five new ones, the first two are taken, and successSong tells which.
  const taken = added.slice(0, MOST_SONGS - known.length);
  for (const [index, { songId, songName, singer, songType, songUrl }] of taken.entries()) {
    const values = [roomId, songId, songName.slice(0, 200), singer.slice(0, 200), uid, songType, songUrl, place + index];
    // The statement names no columns, so the values must stand in the order of the table's.
    database.run('INSERT INTO room_song VALUES (?, ?, ?, ?, ?, ?, ?, ?)', values);
  }
  return {
    status: taken.length ? OperatePlaylistStatus.STATUS_SUCCESS : OperatePlaylistStatus.STATUS_SONG_EXIST,
    successSong: taken.map(({ songId }) => songId),
  };
}

function operatePlaylist(service: Service, music: RoomMusic, uid: bigint, { operation }: OperatePlaylistReq) {
  const { database } = service;
  const { room_id: roomId } = music;
  // Others who look after the music have the list before them.
  if (operation.case !== 'setPlayMode' && operation.case !== 'setPermission')
    tell(service, roomId, { case: 'playlistChange', value: { uid } });
  if (operation.case === 'addSongs') return addSongs(service, roomId, uid, operation.value.songs);
  if (operation.case === 'deleteSongs') {
    const { songId: ids } = operation.value;
    // Has to happen before the rows are deleted, because playNext finds what follows by the
    // current song's place in the list. It is given the ids so that it doesn't choose another song
    // that is about to go.
    if (music.song_id && ids.includes(music.song_id)) {
      // Somebody wanted quiet, so deleting the paused song doesn't set off the next one.
      if (Number(music.status) === MusicStatus.MUSIC_STATUS_PAUSE) stop(service, roomId);
      else playNext(service, music, music.player_uid, ids);
    }
    // All ids travel as one JSON text, so the statement is the same for any number of them.
    database.run('DELETE FROM room_song WHERE room_id = ? AND song_id IN (SELECT value FROM json_each(?))', [roomId, JSON.stringify(ids)]);
  }
  if (operation.case === 'changeSeq') {
    const songs = playlistOf(service, roomId);
    const moved = songs.find(({ song_id }) => song_id === operation.value.songId);
    const others = songs.filter((song) => song !== moved);
    // newPosition counts the list without the moved song: a moved to 1 in a, b, c gives b, a, c. A
    // position beyond the end puts it last.
    if (moved) others.splice(operation.value.newPosition, 0, moved);
    // Numbers the whole list anew from 1, which also closes the gaps that deleting has left.
    for (const [place, { song_id }] of others.entries())
      database.run('UPDATE room_song SET place = ? WHERE room_id = ? AND song_id = ?', [place + 1, roomId, song_id]);
  }
  if (operation.case === 'setPlayMode') {
    database.run('UPDATE room_music SET play_mode = ? WHERE room_id = ?', [operation.value.playMode, roomId]);
    tell(service, roomId, operation);
  }
  if (operation.case === 'setPermission') {
    // Helpers may have passed needRight on the way here, but who is allowed to play is for the
    // owner alone to say.
    if (roomOf(service, roomId).owner_uid !== uid)
      throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the owner of the room can do this');
    database.run('UPDATE room_music SET permission = ? WHERE room_id = ?', [JSON.stringify(operation.value.permission), roomId]);
    tell(service, roomId, operation);
  }
  return {};
}

function operatePlayer(service: Service, music: RoomMusic, uid: bigint, { operation }: OperatePlayerReq): void {
  const { room_id: roomId } = music;
  // Whoever's device was chosen to play says when the song is over, and begins it again after a reload.
  const isOwnSong = operation.case === 'playMusic' && operation.value.songInfo?.songId === music.song_id;
  // For these two the player needs neither the right nor a seat. Otherwise a song would have no
  // one to report its end once its player has lost the right.
  if (uid !== music.player_uid || !(operation.case === 'songEnd' || isOwnSong)) {
    needRight(service, music, uid);
    if (!seatsOf(service, roomId).some(({ micUid }) => micUid === uid))
      throw refusal(Code.FailedPrecondition, 'NOT_ON_MIC', 'Please take the mic first');
  }
  // Holds for every operation, also for those the player may do without the right.
  if (isFilmOn(service, roomId))
    throw refusal(Code.FailedPrecondition, 'CHANNEL_VIDEO_IS_PLAYING', 'This can’t be done while the video is playing');
  const songCalled = (id: string | undefined) => playlistOf(service, roomId).find(({ song_id }) => song_id === id);
  if (operation.case === 'stopMusic') stop(service, roomId);
  if (operation.case === 'pauseMusic' && music.song_id) {
    // Only the status changes. Song and player stay, and by them a later request is recognised as
    // resuming.
    service.database.run('UPDATE room_music SET status = ? WHERE room_id = ?', [MusicStatus.MUSIC_STATUS_PAUSE, roomId]);
    tell(service, roomId, { case: 'pauseMusic', value: { playId: music.play_id } });
  }
  // Two who go on at the same moment skip one song, not two.
  if (operation.case === 'songEnd' && operation.value.songId === music.song_id) {
    // The song is repeated only if it is still listed and somebody can play it; if not, the next
    // one has its turn.
    const again = Number(music.play_mode) === PlayMode.PLAY_MODE_SINGLE_CIRCLE && songCalled(music.song_id);
    const player = again && playerOf(again, heardIn(service, roomId), uid);
    if (player) play(service, roomId, again, player);
    else playNext(service, music, uid);
  }
  // Once another request has moved the music on, currentSongId no longer matches and nothing
  // happens here.
  if (operation.case === 'nextMusic' && !operation.value.play && operation.value.currentSongId === music.song_id)
    playNext(service, music, uid);
  // From here on it is only about a song that was named; every other operation is finished.
  const wanted = operation.case === 'nextMusic' ? operation.value.play : operation.case === 'playMusic' ? operation.value : undefined;
  if (!wanted) return;
  const song = songCalled(wanted.songInfo?.songId);
  if (!song) throw refusal(Code.NotFound, 'SONG_NOT_FOUND', 'This song isn’t there any more');
  const heard = heardIn(service, roomId);
  // A paused song goes on where it was: on the device that has played it, whoever asks for it.
  const isResumed = Number(music.status) === MusicStatus.MUSIC_STATUS_PAUSE && song.song_id === music.song_id;
  // For a song from a device, playerOf goes by its owner anyway. For the library's, the earlier
  // player is kept while they can be heard, and otherwise whoever asks plays it.
  const player = playerOf(song, heard, isResumed && heard.includes(music.player_uid) ? music.player_uid : uid);
  if (!player) throw refusal(Code.FailedPrecondition, 'SONG_OWNER_AWAY', 'Whoever has this song isn’t on a seat');
  play(service, roomId, song, player);
}

export function routes(router: Router, service: Service) {
  const { database } = service;
  // Presence is checked before the room's music is read, for each method below.
  const enter = (channelId: bigint, uid: bigint) => {
    needPresence(service, channelId, uid);
    return musicOf(service, channelId);
  };

  router.rpc(ChannelMusic.method.getPlaylist, ({ channelId }, context) => {
    const { play_mode, song_id } = enter(channelId, callerOf(context));
    return { playList: playlistOf(service, channelId).map(infoOf), playMode: Number(play_mode), playingSongId: song_id };
  });

  router.rpc(ChannelMusic.method.operatePlaylist, (request, context) => {
    const uid = callerOf(context);
    const music = enter(request.channelId, uid);
    needRight(service, music, uid);
    // One transaction, so that deleting songs and passing on to the next belong together.
    return database.transaction(() => operatePlaylist(service, music, uid, request));
  });

  router.rpc(ChannelMusic.method.operatePlayer, (request, context) => {
    const uid = callerOf(context);
    // The row is read inside the transaction, so operatePlayer compares the request with the state
    // it is about to change.
    database.transaction(() => operatePlayer(service, enter(request.channelId, uid), uid, request));
    return {};
  });

  router.rpc(ChannelMusic.method.playerOperationAck, ({ channelId, result, operation }, context) => {
    const uid = callerOf(context);
    const music = enter(channelId, uid);
    const isOfNow = operation.case === 'playMusic' && operation.value.playId === music.play_id;
    // The player's device couldn't play the song, so the next one begins. The song itself is left
    // out, or it would follow itself when no other can be played. Answers to an earlier start, or
    // from anybody but the player, change nothing.
    if (isOfNow && uid === music.player_uid && result !== PlayerOperationAckResult.OK) playNext(service, music, uid, [music.song_id]);
    return {};
  });

  router.rpc(ChannelMusic.method.getChannelMusicInfo, ({ channelId }, context) => {
    const music = enter(channelId, callerOf(context));
    const song = playlistOf(service, channelId).find(({ song_id }) => song_id === music.song_id);
    // When the current song isn't on the list, the room is told that nothing plays, whatever
    // status the row holds.
    if (!song) return { status: MusicStatus.MUSIC_STATUS_STOP };
    return {
      music: { musicId: song.song_id, name: song.name, author: song.singer },
      status: Number(music.status),
      playerUid: music.player_uid,
    };
  });
}
