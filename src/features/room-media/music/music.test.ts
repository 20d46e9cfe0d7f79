import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { startSession } from '#core/session';
import { createKind } from '#features/room/kinds';
import { MusicStatus } from '#proto/channelmusic/channel_music_pb';
import { MicMode } from '#proto/core/enums_pb';

const service = vi.hoisted(() => ({ now: {}, chosen: [] as string[] }));
vi.mock('#core/rpc', () => ({
  unaryCall: async ({ name }: { name: string }, { operation }: { operation?: { value: { songInfo: { songId: string } } } }) => {
    if (name === 'GetChannelMusicInfo') return service.now;
    if (operation) service.chosen.push(operation.value.songInfo.songId);
    return {};
  },
}));
const { createMusic } = await import('./music');

const playsMoon = { music: { musicId: 'moon', name: 'Moon' }, playerUid: 7n, status: MusicStatus.MUSIC_STATUS_PLAYING };

test.each([
  ['goes on', {}, 'resume'],
  ['falls silent when somebody else plays by now', { playerUid: 8n }, 'stop'],
  ['pauses when the others did', { status: MusicStatus.MUSIC_STATUS_PAUSE }, 'pause'],
  ['plays what was chosen for it meanwhile', { music: { musicId: 'sun', name: 'Sun' } }, 'sun'],
])('after a break the device that plays a song %s', async (_what, now, done) => {
  startSession(7n);
  const did: string[] = [];
  service.chosen = did;
  const songs = {
    state: signal('playing'),
    resume: () => did.push('resume'),
    stop: () => did.push('stop'),
    pause: () => did.push('pause'),
  };
  let hearAgain = async () => {};
  const ground = {
    info: { ...createKind(signal(MicMode.ENTERTAINMENT_MODE)), more: signal(undefined) },
    on: () => {},
    roles: {},
    scope: createScope('test'),
    songs,
    whenHeard: (refresh: typeof hearAgain) => {
      hearAgain = refresh;
    },
  };
  createMusic(ground as unknown as Parameters<typeof createMusic>[0]);
  service.now = playsMoon;
  await hearAgain();
  did.length = 0;
  service.now = { ...playsMoon, ...now };
  await hearAgain();
  expect(did).toEqual([done]);
});
