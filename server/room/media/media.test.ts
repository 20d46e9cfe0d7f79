/*
 * Tries out music, films and songs mostly through the RPC and HTTP calls that clients make,
 * against one service that all tests share. Each test about a room opens its own with openRoom, so
 * that lists and players of different tests don't mix. What looks after the rooms as time passes,
 * keepMusic and leadFilms, is called by hand, for films with a clock that is set ahead. So no test
 * waits for a song or a film to end.
 */
import { expect, test, vi } from 'vitest';
import { youTubeIdOf } from '#core/youTubeId';
import { Channel } from '#proto/channel/channel_pb';
import { MicStatus } from '#proto/channel/enums_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { HoldMicReq } from '#proto/channel/seats_pb';
import { ChannelMusic, MusicSongType, MusicStatus, PlayMode, type SongInfo } from '#proto/channelmusic/channel_music_pb';
import { PlayPermission, PlayStatus } from '#proto/core/enums_pb';
import { Media, type Video, WatchVideoHeartBeatType } from '#proto/media/media_pb';
import type { Service } from '#server/base/service';
import { signedInPerson, useService } from '#server/testing';
import { createRoom } from '../rooms';
import { searchFilms } from './cinema';
import { leadFilms } from './films';
import { keepMusic } from './music';
import { programmesOf } from './programmes';

/**
 * One service and one database for the whole file: what a test leaves behind is still there for
 * the next.
 */
const service = await useService();
const apis = { room: Channel, music: ChannelMusic, films: Media };

/**
 * The owner has already entered when this returns, but sits on no seat. enter brings in a new Ben,
 * or whoever is handed to it, which also lets somebody come back after leaving.
 */
async function openRoom(tabId: number) {
  const owner = signedInPerson(service, { nickname: 'Ana' }, apis);
  const channelId = createRoom(service, { ownerUid: owner.uid, name: 'Together', tabId });
  const enter = async (person = signedInPerson(service, { nickname: 'Ben' }, apis)) => {
    await person.room.quickJoinChannel({ channelId });
    return person;
  };
  const sit = ({ room }: typeof owner, micId: number) =>
    room.operateMic({ channelId, operation: { case: 'holdMicReq', value: { micId } as HoldMicReq } });
  return { channelId, owner: await enter(owner), enter, sit };
}

/**
 * A song from somebody's device. Its address is there to prove that it doesn't reach the others:
 * the playlist must show none for it.
 */
const local = (songId: string) =>
  ({ songId, songName: songId, singer: '', songType: MusicSongType.SONG_TYPE_LOCAL, songUrl: '/secret' }) as SongInfo;

test('a room plays its list, and goes on when whoever played has left', async () => {
  const { channelId, owner: ana, enter, sit } = await openRoom(101);
  const ben = await enter();
  const { playList: hot } = await ana.music.getHotSongList({});
  const add = (person: typeof ana, songs: SongInfo[]) =>
    person.music.operatePlaylist({ channelId, operation: { case: 'addSongs', value: { songs } as never } });
  // Ben is in the room but neither its owner nor an admin, so he is refused until the next call
  // gives him the role.
  await expect(add(ben, [hot[0]!])).rejects.toThrow('No permission');
  await ana.room.operateAdmin({ channelId, targetUid: ben.uid });
  await add(ana, [hot[0]!, hot[1]!]);
  await add(ben, [local('bens song')]);
  expect((await ana.music.getPlaylist({ channelId })).playList.map(({ songUrl }) => songUrl)).toEqual([
    hot[0]!.songUrl,
    hot[1]!.songUrl,
    '',
  ]);

  // Without a songId this asks for whatever follows currentSongId; with one it asks for that very
  // song.
  const next = (person: typeof ana, currentSongId: string, songId?: string) =>
    person.music.operatePlayer({
      channelId,
      operation: { case: 'nextMusic', value: { currentSongId, play: songId ? { songInfo: { songId } } : undefined } as never },
    });
  // Asks as Ben, so it fails as soon as he has left the room.
  const now = async () => {
    const { music, playerUid } = await ben.music.getChannelMusicInfo({ channelId });
    return [music?.musicId, playerUid];
  };
  // Even the owner needs a seat, since the music is played from one.
  await expect(next(ana, '', hot[0]!.songId)).rejects.toThrow('take the mic');
  await sit(ana, 1);
  await sit(ben, 2);
  await next(ana, '', hot[0]!.songId);
  expect(await now()).toEqual([hot[0]!.songId, ana.uid]);
  expect(programmesOf(service, [channelId]).get(channelId)).toMatchObject({ music: { name: hot[0]!.songName } });
  // Whoever lets a paused song go on, it does so where it was.
  await ben.music.operatePlayer({ channelId, operation: { case: 'pauseMusic', value: {} as never } });
  // Ben names the paused song, yet Ana stays its player: it has to go on from the device that
  // knows how far it was.
  await next(ben, hot[0]!.songId, hot[0]!.songId);
  expect(await now()).toEqual([hot[0]!.songId, ana.uid]);
  // Both name the first song as the current one. The request handled first moves on to the second
  // song, and the other no longer matches, so the third isn't reached.
  await Promise.all([next(ana, hot[0]!.songId), next(ben, hot[0]!.songId)]);
  expect((await now())[0]).toBe(hot[1]!.songId);
  // Nobody hears what plays on a muted seat.
  const set = (newStatus: MicStatus) =>
    ana.room.operateMic({ channelId, operation: { case: 'setMicStatusReq', value: { micSpace: { micId: 1 }, newStatus } } });
  // Silences Ana's seat. Whichever of the two requests above came first, the player must be Ben
  // afterwards: either he has been playing already, or keepMusic passes the music on to his own
  // song, the next in the list.
  await set(MicStatus.MUTE);
  keepMusic(service);
  expect((await now())[1]).toBe(ben.uid);
  await set(MicStatus.NORMAL);
  // Ana asks, but the song lies on Ben's device, so Ben is the one who plays it.
  await next(ana, '', 'bens song');
  expect(await now()).toEqual(['bens song', ben.uid]);
  await ben.room.leaveChannel({ channelId });
  keepMusic(service);
  expect(await now().catch(() => 'gone')).toBe('gone'); // Ben himself hears nothing more
  // Ben's song was the last of the list, so the search begins again at the top. Ana alone can be
  // heard now, and she can play the library's first song.
  expect((await ana.music.getChannelMusicInfo({ channelId })).music?.musicId).toBe(hot[0]!.songId);
  // Who has paused it wants it to be quiet, also when they stand up.
  await ana.music.operatePlayer({ channelId, operation: { case: 'pauseMusic', value: {} as never } });
  // Ana can't be heard any more, just as before, but keepMusic looks only at rooms where music is
  // playing.
  await set(MicStatus.MUTE);
  keepMusic(service);
  expect((await ana.music.getChannelMusicInfo({ channelId })).status).toBe(MusicStatus.MUSIC_STATUS_PAUSE);

  await ana.music.operatePlaylist({
    channelId,
    operation: { case: 'setPermission', value: { permission: [PlayPermission.PLAY_PERMISSION_CHANNEL_OWNER] } as never },
  });
  await enter(ben);
  // The permission now names the owner alone, so Ben is refused what he was allowed to do before.
  await expect(add(ben, [local('another')])).rejects.toThrow('No permission');
});

test('one song goes on for ever, and deleting it while it is paused wakes no other', async () => {
  const { channelId, owner: ana, sit } = await openRoom(101);
  const songs = ['one', 'two', 'three', 'four'].map(local);
  const operate = (operation: object) => ana.music.operatePlayer({ channelId, operation: operation as never });
  const change = (operation: object) => ana.music.operatePlaylist({ channelId, operation: operation as never });
  const now = async () => (await ana.music.getChannelMusicInfo({ channelId })).music?.musicId;
  // The spy still lets the messages through; it only notes them down. The room's message is the
  // third argument.
  const told = vi.spyOn(service, 'pushToRoom');
  await sit(ana, 1);
  await change({ case: 'addSongs', value: { songs } });
  const operations = told.mock.calls.map(
    ([, , message]) => (message as { event?: { value?: { operation?: object } } }).event?.value?.operation,
  );
  expect(operations).toContainEqual(expect.objectContaining({ case: 'playlistChange', value: expect.objectContaining({ uid: ana.uid }) }));
  told.mockRestore();
  // This song was never put on the list, and only listed songs can be chosen.
  await expect(operate({ case: 'nextMusic', value: { play: { songInfo: local('gone') } } })).rejects.toThrow('isn’t there any more');
  await operate({ case: 'nextMusic', value: { play: { songInfo: songs[0] } } });
  await change({ case: 'setPlayMode', value: { playMode: PlayMode.PLAY_MODE_SINGLE_CIRCLE } });
  // In list order "two" would come now; the mode for a single song begins "one" again.
  await operate({ case: 'songEnd', value: { songId: 'one' } });
  expect(await now()).toBe('one');
  await operate({ case: 'pauseMusic', value: {} });
  // Stops the music instead of passing to "two", so there is no current song left to tell.
  await change({ case: 'deleteSongs', value: { songId: ['one'] } });
  expect(await now()).toBeUndefined();
  // While it plays, the one after it goes on.
  await operate({ case: 'nextMusic', value: { play: { songInfo: songs[2] } } });
  // The mode for a single song is still set, but a deleted song can't be repeated, so the one
  // behind it in the list begins.
  await change({ case: 'deleteSongs', value: { songId: ['three'] } });
  expect(await now()).toBe('four');
});

test('whoever watches for a minute has seen the film, and some things nobody may show', async () => {
  const { channelId, owner: ana } = await openRoom(104);
  const show = (video: Partial<Video>) =>
    ana.films.operateVideoPlayer({ channelId, operation: { case: 'play', value: { video } as never } });
  const list = async (keyword?: string) =>
    ana.films.getVideoList({ resultsPerPage: 2n, list: keyword ? { case: 'searchListReq', value: { keyword } } : undefined });
  const { videoList, loadMore } = await list();
  expect(videoList.length).toBe(2);
  // With two films to a page, the second page begins with the third film.
  expect((await ana.films.getVideoList({ resultsPerPage: 2n, loadMore })).videoList[0]!.id).toBe('film-3');
  // Eleven characters, the length of a YouTube id.
  const videoId = 'abcdefghi_1';
  await show({ id: videoId, title: 'Cats' });
  // Two beats from the same person count as one view, which the next line expects.
  for (const type of [WatchVideoHeartBeatType.START, WatchVideoHeartBeatType.PLAYING])
    await ana.films.watchVideoHeartBeat({ channelId, videoId, type });
  expect((await list(videoId)).videoList).toMatchObject([{ id: videoId, viewCount: '1' }]);

  // The answer still comes, but says that the word searched for was not accepted.
  expect((await list('XXX films')).list.value).toMatchObject({ keywordAuditResult: false });
  await show({ id: 'abcdefghi_2', title: '' });
  // A title that is told later is checked as well: the video has to be gone from the room, not
  // just renamed.
  await ana.films.resetVideoInfo({ channelId, video: { id: 'abcdefghi_2', title: 'NSFW!', duration: '1:00' } });
  expect((await ana.films.getChannelVideoInfo({ channelId })).info?.videoInfo).toBeUndefined();
});

test('a film is at the same moment for all, whenever they come', async () => {
  const { channelId, owner: ana, enter } = await openRoom(104);
  const ben = await enter();
  const { videoList } = await ana.films.getVideoList({});
  const [video, other] = videoList;
  // Progress is in milliseconds. Ana gives the orders and look asks as Ben, so each check shows
  // what one person's action does for another.
  const operate = (name: 'pause' | 'resume' | 'changeProgress', progress: number) =>
    ana.films.operateVideoPlayer({
      channelId,
      videoId: video!.id,
      operation: { case: name, value: { playingProgress: BigInt(progress) } } as never,
    });
  const look = async () => {
    const { info } = await ben.films.getChannelVideoInfo({ channelId });
    // To ten seconds: the film runs on while it is asked for.
    return [info?.videoInfo?.id, info?.videoPlayStatus, Math.floor(Number(info?.playingProgress) / 10_000)];
  };
  const play = (person: typeof ana) =>
    person.films.operateVideoPlayer({ channelId, videoId: video!.id, operation: { case: 'play', value: { video } as never } });
  await expect(play(ben)).rejects.toThrow('No permission');
  await play(ana);
  await expect(play(ana)).rejects.toThrow('playing this video already');
  expect(programmesOf(service, [channelId]).get(channelId)).toMatchObject({ video: { name: video!.title } });
  // 12 seconds lie in the second step of ten, so look gives 1.
  await operate('changeProgress', 12_000);
  expect(await look()).toEqual([video!.id, PlayStatus.PLAY_STATUS_PLAYING, 1]);
  await operate('pause', 15_000);
  // Moves the film while it is paused. It must stay paused and be at 9 seconds, which gives 0; had
  // the move been ignored, 15 seconds would give 1.
  await operate('changeProgress', 9_000);
  expect(await look()).toEqual([video!.id, PlayStatus.PLAY_STATUS_PAUSE, 0]);
  await operate('resume', 9_000);

  await ana.films.operateVideoPlaylist({ channelId, operation: { case: 'addVideo', value: { videoId: other!.id } as never } });
  const told = vi.fn();
  // The same service and data, but with a clock one minute ahead and with messages to the room
  // caught instead of sent. Only notify messages reach told.
  const late: Service = {
    ...service,
    now: () => Date.now() + 60_000,
    pushToRoom: (_room, schema, message) => schema === (ChannelNotifyMessageSchema as never) && told(message),
  };
  // By this clock the first film is over, so the one waiting in the list has to begin.
  leadFilms(late);
  expect(told.mock.lastCall![0].event).toMatchObject({
    case: 'operateVideoPlayer',
    value: { videoId: other!.id, operation: { case: 'play' } },
  });
  // A film leaves the list when it begins.
  expect((await ana.films.getVideoPlaylist({ channelId })).videoList).toEqual([]);

  // operate still names the first film, but it is the one now on that gets paused, as look shows
  // below.
  await operate('pause', 0);
  const add = () => ana.films.operateVideoPlaylist({ channelId, operation: { case: 'addVideo', value: { videoId: video!.id } as never } });
  await add();
  // Adding to the list doesn't push aside a film that is only paused.
  expect(await look()).toEqual([other!.id, PlayStatus.PLAY_STATUS_PAUSE, 0]);
  await ana.films.operateVideoPlayer({ channelId, operation: { case: 'stop', value: {} } as never });
  await add(); // where nothing is on, the list begins
  expect(await look()).toEqual([video!.id, PlayStatus.PLAY_STATUS_PLAYING, 0]);
});

test('a video whose length nobody has told ends, though whoever began it has left', async () => {
  const { channelId, owner: ana, enter } = await openRoom(104);
  const ben = await enter();
  // No duration is given, so at first nothing says when this video is over.
  const video = { id: 'abcdefghi_1', title: 'Snails' } as Video;
  await ana.films.operateVideoPlayer({ channelId, operation: { case: 'play', value: { video } as never } });
  await ana.room.leaveChannel({ channelId });
  // Looks after the films five times, one second apart: after(30) stands for the seconds 30 to 34
  // from now.
  const after = (seconds: number) => {
    for (let second = seconds; second < seconds + 5; second++)
      leadFilms({ ...service, now: () => Date.now() + second * 1000, isConnected: () => true });
  };
  after(1);
  // Ben isn't the owner, but with Ana gone it is from him that the length comes. 20 seconds are
  // over well before second 30.
  await ben.films.resetVideoInfo({ channelId, videoId: video.id, video: { ...video, duration: '00:20' } });
  after(30);
  const { info } = await ben.films.getChannelVideoInfo({ channelId });
  expect(info?.videoPlayStatus).toBe(PlayStatus.PLAY_STATUS_FINISHED);
});

test('videos are found by their address', async () => {
  for (const address of [
    'https://youtu.be/dQw4w9WgXcQ?t=3',
    'https://m.youtube.com/watch?app=m&v=dQw4w9WgXcQ',
    'youtube.com/shorts/dQw4w9WgXcQ',
    'dQw4w9WgXcQ',
  ])
    expect(youTubeIdOf(address)).toBe('dQw4w9WgXcQ');
  // The first four have eleven characters too, so length alone doesn't make an id. The last has a
  // proper id, but on a foreign host.
  for (const text of ['hello world', 'information', 'Oppenheimer', 'RATATOUILLE', 'https://example.org/watch?v=dQw4w9WgXcQ'])
    expect(youTubeIdOf(text)).toBeUndefined();
  expect((await searchFilms('snail')).videoList.map(({ id }) => id)).toEqual(['film-1']);
  // Some words look like an id all the same.
  expect((await searchFilms('Spider-Gwen')).videoList.map(({ title }) => title)).toEqual(['youtu.be/Spider-Gwen']);
});

test('songs are sent as every phone plays them, also in parts', async () => {
  const ask = (range?: string) => fetch(`${service.address}/songs/1-karaoke.mp3`, range ? { headers: { range } } : {});
  // Without a range the whole file comes; the part below is compared with it.
  const file = Buffer.from(await (await ask()).arrayBuffer());
  // A frame begins with eleven set bits. Shifting two bytes by 5 leaves just those: 0xFFFB becomes
  // 0x7FF.
  expect(file.readUInt16BE() >> 5).toBe(0x7ff); // where an MP3's frame begins
  const part = await ask('bytes=10-19');
  expect([part.status, part.headers.get('content-range')]).toEqual([206, `bytes 10-19/${file.length}`]);
  // A range includes its last byte, whereas subarray leaves out its end, so 10-19 is subarray(10,
  // 20).
  expect(Buffer.from(await part.arrayBuffer())).toEqual(file.subarray(10, 20));
});
