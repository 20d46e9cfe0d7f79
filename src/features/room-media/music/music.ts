/*
 * Keeps the state of a room's music in signals, and drives the local player when the current
 * person is the one who plays. Wishes go to the service, and it is the service's events that
 * change what plays here; list changes are written locally once accepted, except for a move, which
 * shows at once. After a break in the connection the state is asked for again, and a counter of
 * events rejects answers that have been overtaken. The person's own songs are found by the path
 * that they were saved under.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { type ReadonlySignal, signal } from '@preact/signals';
import { runDownload } from '#core/files/download';
import { readFile } from '#core/files/files';
import { logInfo } from '#core/log';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import { keptSignal } from '#core/store/keptSignal';
import type { Ground } from '#features/room/ground/ground';
import { lookupMessage } from '#l10n';
import { StopMusicType } from '#proto/channel/room_events_pb';
import {
  ChannelMusic,
  MusicSongType,
  MusicStatus,
  type OperatePlayerReqSchema,
  type OperatePlaylistReqSchema,
  type OperatePlaylistStatus,
  type Play,
  PlayMode,
  PlayerOperationAckResult as Result,
  type SongInfo,
} from '#proto/channelmusic/channel_music_pb';
import type { PlayPermission } from '#proto/core/enums_pb';
import { showLocalizedToast, showToast } from '#ui/overlay/toast';
import { mayPlayIn } from '../playPermission';
import type { SongPlayer } from '../songs/songPlayer';
import type { OwnSong } from './ownSongs';

/**
 * A wish 2000 ms after the last is still refused, one after 2001 ms passes.
 */
const PAUSE_MS = 2001;
/** After the list it is one song, then any, then the list again. */
const nextModes: { readonly [Mode in PlayMode]?: PlayMode } = {
  [PlayMode.PLAY_MODE_LIST_CIRCLE]: PlayMode.PLAY_MODE_SINGLE_CIRCLE,
  [PlayMode.PLAY_MODE_SINGLE_CIRCLE]: PlayMode.PLAY_MODE_RANDOM,
};

/** What plays in the room, and on whose device. */
export interface Playing {
  id: string;
  name: string;
  singer: string;
  playerUid: bigint;
}

/**
 * Just the parts of the room's ground that are used here, plus the player, which keeps what a test
 * has to supply small.
 */
interface Needed extends Pick<Ground, 'id' | 'info' | 'on' | 'roles' | 'scope' | 'whenHeard'> {
  songs: SongPlayer;
}

type PlaylistOperation = NonNullable<MessageInitShape<typeof OperatePlaylistReqSchema>['operation']>;
type PlayerOperation = NonNullable<MessageInitShape<typeof OperatePlayerReqSchema>['operation']>;

/**
 * The music of a room. The service keeps its list and says what plays; it plays on the device of one person on a seat, who
 * sends it with their voice.
 */
export function createMusic({ id: channelId, info, on, roles, scope, songs, whenHeard }: Needed) {
  const playing = signal<Playing | undefined>(undefined);
  const isPaused = signal(false);
  const playlist = signal<readonly SongInfo[]>([]);
  const mode = signal(PlayMode.PLAY_MODE_LIST_CIRCLE);
  const permission = signal<readonly PlayPermission[]>([]);
  const volume = keptSignal('channel_music_setting', 50);
  // Lies infinitely far back, so the first wish always passes.
  let askedAt = Number.NEGATIVE_INFINITY;
  /** How often the service has told what plays. */
  let changes = 0;
  /** Somebody wanted to see the list: it follows what others do with it from then on. */
  let isListShown = false;
  // While this holds, events about songs leave the player and the playing state alone; the mode,
  // the permission and the counter still follow.
  const isKaraoke = () => info.has('songStage');

  watch(scope, () => {
    // Without a value in the room's details the last known permission stays. Peeking keeps this
    // watcher from depending on the signal that it writes.
    permission.value = info.more.value?.additionalChannelFeature?.playPermission ?? permission.peek();
  });

  // For calls that nobody on this side has asked for, and which end with the room's scope.
  const silent = { silent: true, signal: scope.signal };
  const operateList = (operation: PlaylistOperation) =>
    unaryCall(ChannelMusic.method.operatePlaylist, { channelId, operation }, { signal: scope.signal });
  const operate = (operation: PlayerOperation) =>
    unaryCall(ChannelMusic.method.operatePlayer, { channelId, operation }, { signal: scope.signal });

  async function fileOf({ songId, songType, songUrl }: SongInfo): Promise<Blob | undefined> {
    // An official song is downloaded first. Any other is looked up where the person's own songs
    // are saved, so it is found on the device that holds the file.
    const path = songType === MusicSongType.SONG_TYPE_OFFICIAL ? await runDownload(songUrl) : `music/${songId}`;
    return path ? readFile(path) : undefined;
  }

  /** This device plays the song to all. */
  async function playHere(play: Play, opId: bigint) {
    const song = play.songInfo!;
    // Asked again after each wait, because another song or another player may have taken over
    // while the file was loading.
    const isOfNow = () => playing.peek()?.id === song.songId && playing.peek()?.playerUid === currentUserId.peek();
    // Answers the event under its own opId, so the service can tell which order the result belongs
    // to.
    const tell = (result: Result) =>
      unaryCall(ChannelMusic.method.playerOperationAck, { channelId, result, opId, operation: { case: 'playMusic', value: play } }, silent);
    const file = await fileOf(song);
    // A pause that came during loading ends it here. Playing the song later arrives as a new
    // event, which loads the file again.
    if (!isOfNow() || isPaused.peek()) return;
    if (!file) {
      showLocalizedToast('playlist_file_not_found');
      return void (await tell(Result.FILE_NO_FOUND));
    }
    songs.setVolume(volume.peek());
    // Can call itself: in the mode for a single song the same file starts over without asking the
    // service. In other modes the service hears that the song has ended, and what comes next is
    // left to it.
    const begin = (): Promise<void> =>
      songs.play(file, (failed) => {
        // The end of a song that has been replaced must not report anything about its successor.
        if (!isOfNow()) return;
        if (failed) {
          showToast(lookupMessage('channel_music_play_error', { musicName: song.songName }));
          void tell(Result.PLAY_ERROR).catch(() => {});
        } else if (mode.peek() === PlayMode.PLAY_MODE_SINGLE_CIRCLE) void begin();
        else void operate({ case: 'songEnd', value: { songId: song.songId } }).catch(() => {});
      });
    await begin();
    // Sent after the player has taken the song, so a failure to start it doesn't count as success.
    await tell(Result.OK);
  }

  on('playMusicEvent', ({ opId, operation }) => {
    // The person's own changes are skipped, as the methods below update the list themselves.
    if (operation.case === 'playlistChange' && isListShown && operation.value.uid !== currentUserId.peek()) refresh().catch(() => {});
    if (operation.case === 'setPlayMode') mode.value = operation.value.playMode || PlayMode.PLAY_MODE_LIST_CIRCLE;
    if (operation.case === 'setPermission') permission.value = operation.value.permission;
    // Counted ahead of the early return, so an answer under way is recognised as old even while
    // the player is left alone.
    if (operation.case === 'playMusic' || operation.case === 'pauseMusic' || operation.case === 'stopMusic') changes++;
    if (isKaraoke()) return;
    if (operation.case === 'pauseMusic') {
      isPaused.value = true;
      songs.pause();
    }
    if (operation.case === 'stopMusic') {
      playing.value = undefined;
      songs.stop();
    }
    if (operation.case !== 'playMusic' || !operation.value.songInfo) return;
    const { uid, songInfo: song } = operation.value;
    // Has to be worked out before the two signals are overwritten, as it compares the event with
    // the state until now.
    const isResumed = isPaused.peek() && playing.peek()?.id === song.songId && playing.peek()?.playerUid === uid;
    playing.value = { id: song.songId, name: song.songName, singer: song.singer, playerUid: uid };
    isPaused.value = false;
    const isMine = uid === currentUserId.peek();
    // Continues without loading when the player really holds the paused song. If the pause came
    // before the song had begun, the state differs and the file is loaded afresh.
    if (isMine && isResumed && songs.state.peek() === 'paused') return songs.resume();
    // The one before would go on until the file is there, and after a pause it would be taken for this one.
    songs.stop();
    if (isMine) playHere(operation.value, opId).catch((error) => logInfo('channel_music', `_truePlay error ${error}`));
  });

  // A list that nobody has opened isn't fetched after a break either.
  whenHeard(() => isListShown && refresh());
  async function learn(): Promise<void> {
    // Example: the count is 4 when the question leaves and 5 when the answer comes, so the answer
    // is thrown away and the question repeated until the count holds still.
    const before = changes;
    const { music, status, playerUid } = await unaryCall(ChannelMusic.method.getChannelMusicInfo, { channelId }, silent);
    if (changes !== before) return learn(); // the answer was on its way when something changed
    // Compared before the signal takes the new song, otherwise it would always be true.
    const isSame = music?.musicId === playing.peek()?.id;
    playing.value = music && { id: music.musicId, name: music.name, singer: music.author, playerUid };
    isPaused.value = status === MusicStatus.MUSIC_STATUS_PAUSE;
    if (isKaraoke()) return;
    // While there was no connection, others may have chosen something else, or paused.
    if (!music || playerUid !== currentUserId.peek()) return songs.stop();
    if (isPaused.peek()) return songs.pause();
    // The app may have been closed and opened again in the middle of a song.
    if (!isSame || songs.state.peek() === 'idle') await operate({ case: 'playMusic', value: { songInfo: { songId: music.musicId } } });
    else songs.resume();
  }
  whenHeard(learn);

  // What services told before there was a list
  on('channelMusicOp', ({ uid, operation }) => {
    if (operation.case === 'play') {
      const { musicId: id, name, author: singer } = operation.value;
      playing.value = { id, name, singer, playerUid: uid };
      isPaused.value = false;
    }
    // The older events change what is shown and give the player no orders.
    if (operation.case !== 'stop') return;
    if (operation.value.type === StopMusicType.PAUSE) isPaused.value = true;
    else playing.value = undefined;
  });

  async function refresh() {
    isListShown = true;
    // The flag above is set before this call, so changes by others count from the moment the list
    // is wanted, even if this request fails.
    const list = await unaryCall(ChannelMusic.method.getPlaylist, { channelId }, { signal: scope.signal });
    playlist.value = list.playList;
    // A mode of zero counts as not set and becomes the circle through the list.
    mode.value = list.playMode || PlayMode.PLAY_MODE_LIST_CIRCLE;
  }

  /** Two wishes within two seconds are one too many. */
  async function wish(operation: PlayerOperation): Promise<void> {
    // Resolves after the toast instead of failing, and leaves the time alone, so impatient taps
    // don't prolong the wait.
    if (Date.now() - askedAt < PAUSE_MS) return showLocalizedToast('invite_send_limit_20s');
    // Set before the request, so a second tap is refused while the first is under way; a failed
    // request uses up its turn too.
    askedAt = Date.now();
    await operate(operation);
  }

  return {
    playing: playing as ReadonlySignal<Playing | undefined>,
    isPaused: isPaused as ReadonlySignal<boolean>,
    /** How far the song is, as it is heard here. */
    place: () => (playing.value ? songs.placeOf(playing.value.playerUid) : undefined),
    playlist: playlist as ReadonlySignal<readonly SongInfo[]>,
    mode: mode as ReadonlySignal<PlayMode>,
    permission: permission as ReadonlySignal<readonly PlayPermission[]>,
    mayPlay: mayPlayIn(roles, permission),
    volume: volume as ReadonlySignal<number>,
    setVolume(wanted: number) {
      volume.value = wanted;
      // Applied at once to a song that is playing; the kept value is used when the next one
      // starts.
      songs.setVolume(wanted);
    },

    refresh,
    hotSongs: async () => (await unaryCall(ChannelMusic.method.getHotSongList, {})).playList,
    async add(added: readonly SongInfo[]): Promise<OperatePlaylistStatus> {
      const { status } = await operateList({ case: 'addSongs', value: { songs: [...added] } });
      // The list is read back, since its order and the full entries come from the service.
      await refresh();
      return status;
    },
    addOwn: async (own: readonly OwnSong[]): Promise<void> => {
      // The file stays on the device: what goes out is its id, names and the local type.
      const infos = own.map(({ id, name, singer }) => ({ songId: id, songName: name, singer, songType: MusicSongType.SONG_TYPE_LOCAL }));
      await operateList({ case: 'addSongs', value: { songs: infos } });
      await refresh();
    },
    async remove(songId: readonly string[]): Promise<void> {
      await operateList({ case: 'deleteSongs', value: { songId: [...songId] } });
      // Filters the list as it is after the wait, so changes that arrived meanwhile survive.
      playlist.value = playlist.peek().filter((song) => !songId.includes(song.songId));
    },
    /** Moves a song to another place of the list, counted without it. */
    async move(from: number, to: number): Promise<void> {
      const before = playlist.peek();
      const song = before[from];
      if (!song || from === to) return;
      // From a, b, c, d, moving 0 to 2 first leaves b, c, d and then gives b, c, a, d.
      const moved = before.toSpliced(from, 1).toSpliced(to, 0, song);
      playlist.value = moved;
      try {
        await operateList({ case: 'changeSeq', value: { songId: song.songId, oldPosition: from, newPosition: to } });
      } catch (error) {
        // Still the very array set above, so nothing else has touched the list and the old one can
        // return.
        if (playlist.peek() === moved) playlist.value = before;
        else void refresh().catch(() => {}); // others have changed the list meanwhile
        // Passed on, so that the caller can show it.
        throw error;
      }
    },
    async changeMode(): Promise<PlayMode> {
      // The random mode has no entry in the table and therefore leads back to the list.
      const playMode = nextModes[mode.peek()] ?? PlayMode.PLAY_MODE_LIST_CIRCLE;
      await operateList({ case: 'setPlayMode', value: { playMode } });
      mode.value = playMode;
      return playMode;
    },
    async setPermission(wanted: PlayPermission[]): Promise<void> {
      await operateList({ case: 'setPermission', value: { permission: wanted } });
      permission.value = wanted;
    },
    /** Pauses the song that plays; plays any other, or the one that is paused. */
    toggle(songId: string): Promise<void> {
      const currentSongId = playing.peek()?.id ?? '';
      if (songId === currentSongId && !isPaused.peek()) return wish({ case: 'pauseMusic', value: {} });
      // Starting another song and continuing a paused one are the same wish; the event that
      // follows shows whether the player can just resume.
      return wish({ case: 'nextMusic', value: { currentSongId, play: { songInfo: { songId } } } });
    },
    next: () => wish({ case: 'nextMusic', value: { currentSongId: playing.peek()?.id ?? '' } }),
  };
}
