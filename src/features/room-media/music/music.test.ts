import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { startSession } from '#core/session';
import { createKind } from '#features/room/ground/kinds';
import { MusicStatus } from '#proto/channelmusic/channel_music_pb';
import { MicMode } from '#proto/core/enums_pb';

/**
 * Mock factories are moved above the imports, so what they use has to be hoisted as well.
 */
const service = vi.hoisted(() => ({ now: {}, chosen: [] as string[] }));
vi.mock('#core/rpc', () => ({
  unaryCall: async ({ name }: { name: string }, { operation }: { operation?: { value: { songInfo: { songId: string } } } }) => {
    if (name === 'GetChannelMusicInfo') return service.now;
    // Expects an operation that carries a song, as playMusic does; the id stands for the request
    // in the list of deeds.
    if (operation) service.chosen.push(operation.value.songInfo.songId);
    return {};
  },
}));
/**
 * Loaded after the mock is declared, so that the music gets the replaced call.
 */
const { createMusic } = await import('./music');

const playsMoon = { music: { musicId: 'moon', name: 'Moon' }, playerUid: 7n, status: MusicStatus.MUSIC_STATUS_PLAYING };

type Ground = Parameters<typeof createMusic>[0];

/** The music of a room on the device of person 7, who hears of it by `told` and learns how it stands by `hearAgain`. */
function start() {
  // Makes person 7 the current user, so a playerUid of 7n means this device.
  startSession(7n);
  const did: string[] = [];
  // The same array, not a copy: requests to the service and commands to the player land in one
  // sequence.
  service.chosen = did;
  const heard = { hearAgain: async () => {}, told: (_event: object) => {} };
  const ground = {
    info: { ...createKind(signal(MicMode.ENTERTAINMENT_MODE)), more: signal(undefined) },
    // Keeps the listener for one event and drops the others.
    on: (name: string, told: typeof heard.told) => {
      if (name === 'playMusicEvent') heard.told = told;
    },
    roles: {},
    scope: createScope('test'),
    songs: {
      state: signal('playing'),
      resume: () => did.push('resume'),
      stop: () => did.push('stop'),
      pause: () => did.push('pause'),
    },
    // The music registers twice, and the later one wins: hearAgain asks what plays, not for the
    // playlist.
    whenHeard: (refresh: typeof heard.hearAgain) => {
      heard.hearAgain = refresh;
    },
  };
  return { music: createMusic(ground as unknown as Ground), did, heard };
}

test.each([
  ['goes on', {}, 'resume'],
  ['falls silent when somebody else plays by now', { playerUid: 8n }, 'stop'],
  ['pauses when the others did', { status: MusicStatus.MUSIC_STATUS_PAUSE }, 'pause'],
  ['plays what was chosen for it meanwhile', { music: { musicId: 'sun', name: 'Sun' } }, 'sun'],
])('after a break the device that plays a song %s', async (_what, now, done) => {
  const { did, heard } = start();
  service.now = playsMoon;
  await heard.hearAgain();
  did.length = 0;
  service.now = { ...playsMoon, ...now };
  await heard.hearAgain();
  expect(did).toEqual([done]);
});

test('an answer that was on its way when another song began undoes nothing', async () => {
  const { music, heard } = start();
  service.now = playsMoon;
  const answered = heard.hearAgain();
  service.now = { ...playsMoon, music: { musicId: 'sun', name: 'Sun' }, playerUid: 8n };
  heard.told({ operation: { case: 'playMusic', value: { uid: 8n, songInfo: { songId: 'sun', songName: 'Sun' } } } });
  // The event raised the counter, so the old answer is dropped and a second question brings sun.
  await answered;
  expect(music.playing.value?.id).toBe('sun');
});

test('a song ends when the next one is chosen: a pause before that has begun doesn’t bring it back', async () => {
  const { did, heard } = start();
  service.now = playsMoon;
  await heard.hearAgain();
  did.length = 0;
  heard.told({ operation: { case: 'playMusic', value: { uid: 7n, songInfo: { songId: 'sun', songName: 'Sun' } } } });
  // Checked before anything asynchronous can go on: stopping happens within the event, loading the
  // file of sun does not.
  expect(did).toEqual(['stop']);
});
