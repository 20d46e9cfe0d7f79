import { createHmac } from 'node:crypto';
import { inflateSync } from 'node:zlib';
import { signal } from '@preact/signals';
import type TRTC from 'trtc-sdk-v5';
import { expect, test, vi } from 'vitest';
import { passFor } from '#server/room/audio/provider';
import { until } from '#testing';
import { openProviderWay } from './throughProvider';
import type { Quality } from './way';

const account = { appId: 1400000001, key: 'only for tests' };

/** What the provider reads in a pass; it believes none that was signed with another key. */
function read(pass: string) {
  // Passes write `*`, `-` and `_` where base64 has `+`, `/` and `=`, so these are put back before
  // decoding.
  const packed = pass.replace(/[*\-_]/g, (sign) => ({ '*': '+', '-': '/', _: '=' })[sign]!);
  const document = JSON.parse(inflateSync(Buffer.from(packed, 'base64')).toString());
  const { 'TLS.ver': _, 'TLS.sig': signature, ...lines } = document;
  // The signature covers the lines in the order in which they stand in the document, without the
  // version and the signature itself. Another order would give another digest.
  const signed = Object.entries(lines).map(([name, value]) => `${name}:${value}\n`);
  expect(createHmac('sha256', account.key).update(signed.join('')).digest('base64')).toBe(signature);
  const grant = Buffer.from(document['TLS.userbuf'] ?? '', 'base64');
  // The rights lie behind the user id, so their place moves with its length: for the id "1" they
  // are read at 3 + 1 + 12 = 16. A pass without a grant allows neither speaking nor listening.
  const rights = grant.length ? grant.readUInt32BE(3 + document['TLS.identifier'].length + 12) : 0;
  const runsOut = document['TLS.time'] + document['TLS.expire'];
  return { userId: document['TLS.identifier'], runsOut, maySpeak: (rights & 4) > 0, mayListen: (rights & 8) > 0 };
}

/** For how many seconds each may speak who has asked */
const passes: number[] = [];

/** Stands in for the provider: rooms in which everybody hears who speaks. */
function openStandIn() {
  type Listener = (event: object) => void;
  const rooms = new Map<string, Set<Guest>>();
  class Guest {
    listeners = new Map<string, Listener>();
    userId = '';
    room = new Set<Guest>();
    speaksUntil = 0;
    muted = new Set<string>();
    on = (event: string, listener: Listener) => void this.listeners.set(event, listener);
    enableAudioVolumeEvaluation() {}
    setRemoteAudioVolume() {}
    async enterRoom({ userId, userSig, privateMapKey, strRoomId }: Record<string, string>) {
      // The line counts as connected 10 ms before the entrance is done. Until then `userId` is
      // empty, and `switchRole` refuses.
      this.listeners.get('line')?.({ state: 'CONNECTED' });
      await new Promise((resolve) => setTimeout(resolve, 10));
      if (read(userSig!).userId !== userId || !read(privateMapKey!).mayListen) throw new Error('no entrance');
      this.userId = userId!;
      this.room = rooms.get(strRoomId!) ?? new Set();
      rooms.set(strRoomId!, this.room.add(this));
    }
    async switchRole(role: string, { privateMapKey = '' } = {}) {
      if (!this.userId) throw new Error('not in the room');
      // Going back to the audience needs no pass and ends the right to speak at once. It also adds
      // a number far below zero to `passes`, which `Math.max` passes over.
      const pass = role === 'anchor' ? read(privateMapKey) : undefined;
      this.speaksUntil = pass?.maySpeak ? pass.runsOut : 0;
      passes.push(this.speaksUntil - Date.now() / 1000);
    }
    async startLocalAudio() {
      if (this.speaksUntil * 1000 < Date.now()) throw new Error('no seat');
      for (const other of this.room) {
        if (other === this) continue;
        other.listeners.get('available')?.({ userId: this.userId });
        // Gives a listener that mutes on `available` a turn before the volume is reported, so that
        // a muted speaker is left out.
        await Promise.resolve();
        const result = other.muted.has(this.userId) ? [] : [{ userId: this.userId, volume: 70 }];
        other.listeners.get('volume')?.({ result });
      }
    }
    async stopLocalAudio() {}
    async muteRemoteAudio(userId: string, mute: boolean) {
      if (mute) this.muted.add(userId);
    }
    async exitRoom() {
      this.room.delete(this);
    }
    destroy() {}
  }
  const EVENT = { REMOTE_AUDIO_AVAILABLE: 'available', AUDIO_VOLUME: 'volume', CONNECTION_STATE_CHANGED: 'line' };
  const TYPE = { ROLE_ANCHOR: 'anchor', ROLE_AUDIENCE: 'audience', SCENE_LIVE: 'live' };
  return { default: { EVENT, TYPE, create: () => new Guest() } as unknown as typeof TRTC };
}
const provider = openStandIn();

function enter(uid: bigint, maySpeak: boolean) {
  const sound = signal<MediaStreamTrack | undefined>(undefined);
  const log = vi.fn();
  // Somebody without a seat gets a valid pass too, but one without the right to speak. That is why
  // Ben can enter, and fails with "no seat" when he starts to send.
  const getPass = async (toSpeak: boolean) => passFor(account, { uid, roomId: 7n, maySpeak: toSpeak && maySpeak }, Date.now());
  const options = { appId: account.appId, userId: `${uid}`, roomId: '7', getPass };
  return { sound, log, way: openProviderWay(options, { sound, quality: signal<Quality>('standard'), log }, async () => provider) };
}

test('through an outside provider, the room hears who has a seat, and nobody else', async () => {
  const [ana, ben, cem] = [enter(1n, true), enter(2n, false), enter(3n, false)];
  cem.way.choose({ uids: [1n], only: false }); // a game keeps them apart
  await until(() => expect([ana, ben, cem].map(({ way }) => way.state.value)).toEqual(['connected', 'connected', 'connected']));
  ana.sound.value = {} as MediaStreamTrack;
  await until(() => expect([...ben.way.heardNow()]).toEqual([[1n, 70]]));
  expect([...cem.way.heardNow()]).toEqual([]);
  const dan = enter(4n, true);
  dan.sound.value = {} as MediaStreamTrack; // sits down while the provider still looks at the pass
  await until(() => expect([...ben.way.heardNow()]).toEqual([[4n, 70]]));
  ben.sound.value = {} as MediaStreamTrack;
  await until(() => expect(ben.log).toHaveBeenCalledWith(expect.any(String), new Error('no seat')));
  for (const { way } of [ana, ben, cem, dan]) way.close();
  expect(ana.way.state.value).toBe('left');
});

test('who speaks shows every two minutes that they still have a seat', async () => {
  // Timeouts and the clock stay real: the entrance still takes its 10 ms, and the 130 seconds
  // skipped below don't shorten what is left of a pass.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const eva = enter(5n, true);
  eva.sound.value = {} as MediaStreamTrack;
  // The first test has filled `passes` already, so additions are counted from here.
  const before = passes.length;
  await until(() => expect(passes).toHaveLength(before + 1));
  vi.advanceTimersByTime(130_000);
  await until(() => expect(passes).toHaveLength(before + 2));
  expect(passes.at(-1)).toBeGreaterThan(200);
  expect(Math.max(...passes)).toBeLessThanOrEqual(300);
  eva.way.close();
  vi.useRealTimers();
});
