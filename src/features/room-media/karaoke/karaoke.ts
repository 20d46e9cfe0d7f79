import { batch, computed, type ReadonlySignal, signal } from '@preact/signals';
import { runDownload } from '#core/files/download';
import { readFile } from '#core/files/files';
import { logError } from '#core/log';
import { catchUp } from '#core/push';
import { unaryCall } from '#core/rpc';
import { watch } from '#core/scope';
import { currentUserId } from '#core/session';
import type { Ground } from '#features/room/ground/ground';
import type { Microphone } from '#features/room/seats/microphone/microphone';
import { lookupMessage } from '#l10n';
import { Channel } from '#proto/channel/channel_pb';
import type { KtvEvent_Upcoming } from '#proto/channel/ktv_pb';
import type { WaitMicInfo } from '#proto/channel/wait_list_pb';
import { KtvCurrentInfoRespStatus as Status } from '#proto/topic_channel/ktv_pb';
import { TopicChannel } from '#proto/topic_channel/topic_channel_pb';
import { leaveInPeaceWhile } from '#ui/overlay/occupied';
import { showLocalizedToast, showToast } from '#ui/overlay/toast';
import { type Lyrics, readLyrics } from '../songs/lyrics';
import type { SongPlayer } from '../songs/songPlayer';
import { createApplause } from './applause';

const LIKE_PAUSE_MS = 5000;

/** Whose turn it is, and with which song. */
export interface Turn {
  uid: bigint;
  nickname: string;
  songId: bigint;
  title: string;
  artist: string;
  /** The song's picture */
  cover: string;
  /** When they put themselves down for it: tells two songs of one person apart. */
  joinAt: bigint;
}

type Told = Pick<KtvEvent_Upcoming, 'uid' | 'userName' | 'songId' | 'songName' | 'songAuthor' | 'songCover' | 'joinAt'>;
const turnOf = ({ uid, userName, songId, songName, songAuthor, songCover, joinAt }: Told): Turn => ({
  uid,
  nickname: userName,
  songId,
  title: songName,
  artist: songAuthor,
  cover: songCover,
  joinAt,
});

interface Needed extends Pick<Ground, 'chat' | 'id' | 'info' | 'on' | 'scope' | 'whenHeard'> {
  microphone: Microphone;
  songs: SongPlayer;
}

/** The stage of a karaoke room: who sings, who waits, the words, and what the singer gets for it. */
export function createKaraoke({ chat, id: channelId, info, microphone, on, scope, songs, whenHeard }: Needed) {
  const turn = signal<Turn | undefined>(undefined);
  const status = signal(Status.FREE);
  const queue = signal<readonly WaitMicInfo[]>([]);
  const lyrics = signal<Lyrics | undefined>(undefined);
  /** What lights up the whole room, one after the other. */
  const celebrations = signal<readonly ('gifts' | 'likes')[]>([]);
  const celebrate = (what: 'gifts' | 'likes') => () => {
    celebrations.value = [...celebrations.peek(), what];
  };
  const gifts = createApplause(celebrate('gifts'), scope);
  const likes = createApplause(celebrate('likes'), scope);
  const isOn = computed(() => info.has('songStage'));
  const isMine = computed(() => turn.value !== undefined && turn.value.uid === currentUserId.value);
  const isSinging = computed(() => status.value === Status.PLAYING || status.value === Status.NEAR_THE_END);
  /** The song that the person has sung to its end. */
  const sung = signal(0n);
  /** The person is to begin; or to begin anew, because the app was closed in the middle of the song. */
  const isCalled = computed(() => isMine.value && turn.value?.joinAt !== sung.value && (!isSinging.value || songs.state.value === 'idle'));
  /** The first of those who wait, while the song nears its end */
  const next = computed(() => {
    const isNear = status.value === Status.NEAR_THE_END;
    return isNear ? queue.value.find(({ joinAt }) => joinAt !== turn.value?.joinAt) : undefined;
  });
  let likedAt = Number.NEGATIVE_INFINITY;
  /** How often the service has told of a turn or of the queue. */
  let changes = 0;

  const isWaiting = computed(() => queue.value.some(({ uid }) => uid === currentUserId.value));
  leaveInPeaceWhile(() => isMine.peek() || isWaiting.peek(), scope);
  let hasQueued = false;
  watch(scope, () => {
    hasQueued ||= isWaiting.value;
  });

  async function loadLyrics(address: string, songId: bigint) {
    lyrics.value = undefined;
    const path = await runDownload(address);
    const file = path ? await readFile(path) : undefined;
    if (!file || turn.peek()?.songId !== songId) return;
    try {
      lyrics.value = readLyrics(await file.text());
    } catch (error) {
      logError('channel_live_manager', 'the words of a song can’t be read', error);
    }
  }

  function call(singer: Turn, lyricsUrl: string, state: Status) {
    const isSame = turn.peek()?.joinAt === singer.joinAt;
    if (!isSame) songs.forget(singer.uid);
    batch(() => {
      turn.value = singer;
      status.value = state;
    });
    if (!isSame || !lyrics.peek()) void loadLyrics(lyricsUrl, singer.songId);
    if (state !== Status.UPCOMING && isSame) return;
    for (const applause of [gifts, likes]) applause.begin(singer.uid);
    celebrations.value = []; // what the singer before has reached too late to be shown
  }

  function endTurn() {
    batch(() => {
      turn.value = undefined;
      lyrics.value = undefined;
      status.value = Status.FREE;
    });
  }

  on('ktvEvent', ({ event }) => {
    if (event.case === 'upcoming' || event.case === 'start' || event.case === 'nearTheEnd' || event.case === 'singingSummary') changes++;
    if (event.case === 'upcoming') call(turnOf(event.value), event.value.lyricsUrl, Status.UPCOMING);
    if (event.case === 'start') call(turnOf(event.value), event.value.lyricsUrl, Status.PLAYING);
    if (event.case === 'nearTheEnd') status.value = Status.NEAR_THE_END;
    if (event.case === 'singingSummary') endTurn();
    if (event.case === 'chooseSong')
      chat.add({ content: { case: 'singer', value: { uid: event.value.uid, nickname: event.value.username } } });
    if (event.case === 'sendLike') {
      const { senderNickname: sender, receiverNickname: receiver } = event.value;
      chat.add({ content: { case: 'singLike', value: { sender, receiver } } });
    }
    if (event.case === 'giftProgressBar') {
      const { receiverUid, giftScore, sendCount } = event.value;
      gifts.add(receiverUid, { score: giftScore, count: sendCount, isLive: true });
    }
    if (event.case === 'likeProgressBar') likes.add(event.value.receiverUid, { score: event.value.likeScore, count: 1, isLive: true });
  });

  const byTime = (one: WaitMicInfo, other: WaitMicInfo) => Number(one.joinAt - other.joinAt);
  on('channelWaitMic', ({ change }) => {
    if (!isOn.peek() || !change.case) return;
    changes++;
    const { uid, joinAt } = change.value;
    const others = queue.peek().filter((wish) => wish.uid !== uid || wish.joinAt !== joinAt);
    queue.value = change.case === 'join' ? [...others, change.value].sort(byTime) : others;
    // Whoever was called and didn't begin leaves without a word.
    if (change.case === 'quit' && turn.peek()?.joinAt === joinAt && turn.peek()?.uid === uid) endTurn();
  });

  const silent = { silent: true, signal: scope.signal };
  const ask = () => unaryCall(TopicChannel.method.ktvCurrentInfo, { channelId }, silent);

  async function refresh(): Promise<void> {
    if (!isOn.peek()) return;
    const before = changes;
    const [now, { list }] = await Promise.all([ask(), unaryCall(Channel.method.getWaitMicList, { channelId }, silent)]);
    if (changes !== before) return refresh(); // the answers were on their way when something changed
    queue.value = [...list].sort(byTime);
    gifts.goal.value = now.giftLimit || 200;
    likes.goal.value = now.likeLimit || 20;
    const { singerUid: uid, singerNickname: nickname, songInfo: song, joinAt } = now;
    if (!song || !uid) return endTurn();
    call(
      { uid, nickname, songId: song.id, title: song.title, artist: song.artist, cover: song.coverImage, joinAt },
      song.lyricUrl,
      now.status,
    );
    if (now.giftScore) gifts.add(now.singerUid, { score: now.giftScore, count: now.giftCount, isLive: false });
    if (now.likeScore) likes.add(now.singerUid, { score: now.likeScore, count: now.likeCount, isLive: false });
  }
  whenHeard(refresh);
  watch(scope, () => {
    if (isOn.value) void catchUp(refresh, scope);
    else songs.stop();
  });
  // The music ends with the turn, however that ends.
  watch(scope, () => {
    if (isOn.value && !(isMine.value && isSinging.value)) songs.stop();
  });
  // The next singer can be liked at once.
  watch(scope, () => {
    if (!isSinging.value) likedAt = Number.NEGATIVE_INFINITY;
  });

  const operate = (name: 'start' | 'cancel') =>
    unaryCall(TopicChannel.method.ktvOperate, { operation: { case: name, value: { channelId } } }, { signal: scope.signal });

  return {
    isOn,
    turn: turn as ReadonlySignal<Turn | undefined>,
    status: status as ReadonlySignal<Status>,
    isMine,
    isSinging,
    isCalled,
    /** Announced shortly before the song ends. */
    next,
    /** Everybody who has chosen a song, the one who sings first. */
    queue: queue as ReadonlySignal<readonly WaitMicInfo[]>,
    /** Whether the person has chosen a song here, now or before: they know the way to the stage. */
    hasQueued: () => hasQueued,
    lyrics: lyrics as ReadonlySignal<Lyrics | undefined>,
    gifts,
    likes,
    celebrations,
    /** How far the song is, as it is heard here. */
    place: () => (turn.peek() && isSinging.peek() ? songs.placeOf(turn.peek()!.uid, true) : undefined),

    /** Puts the person at the end of the queue. */
    choose: async (songId: bigint) => {
      await unaryCall(Channel.method.joinWaitMicList, { channelId, info: { case: 'music', value: { songId } } }, { signal: scope.signal });
    },
    /** Takes a song out of the queue, or all songs of a person. */
    quit: (targetUid: bigint, joinAt = 0n) => unaryCall(Channel.method.quitWaitMicList, { channelId, targetUid, joinAt }),
    /** Ends a song before its time. */
    skip: ({ uid: nextSinger, joinAt }: Pick<Turn, 'uid' | 'joinAt'>) =>
      unaryCall(TopicChannel.method.ktvOperate, { operation: { case: 'cut', value: { channelId, nextSinger, joinAt } } }),
    invite: (targetUid: bigint) =>
      unaryCall(TopicChannel.method.ktvOperate, { operation: { case: 'invite', value: { channelId, targetUid } } }),

    /** The person begins to sing: their microphone opens, and the music plays. False when the song doesn't arrive. */
    async begin(): Promise<boolean> {
      const { songInfo: song } = await ask();
      const path = song && (await runDownload(song.instrumentalUrl));
      const file = path && (await readFile(path));
      if (!file) {
        showLocalizedToast('channel_library_download_fail_tips');
        return false;
      }
      await operate('start');
      microphone.setSelfMute(false);
      songs.setVolume(100);
      await songs.play(file, (failed) => {
        sung.value = turn.peek()?.joinAt ?? 0n;
        if (!failed) return;
        showToast(lookupMessage('channel_music_play_error', { musicName: song.title }));
        void operate('cancel').catch(() => {});
      });
      return true;
    },
    /** The person is called, and doesn't want to sing any more. */
    decline: () => operate('cancel'),

    /** Likes the singer. Who taps on and on is heard once: the next like counts after five seconds without any. */
    async like(): Promise<void> {
      const singer = turn.peek();
      const isTooSoon = Date.now() - likedAt < LIKE_PAUSE_MS;
      likedAt = Date.now();
      if (!singer || isTooSoon) return;
      await unaryCall(TopicChannel.method.ktvLike, { channelId, receiverUid: singer.uid }, { signal: scope.signal });
    },
  };
}

export type Karaoke = ReturnType<typeof createKaraoke>;
