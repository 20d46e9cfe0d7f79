/*
 * Pins down what an effect can observe when a song ends: the callback given to play has run before
 * the state is seen as idle. A plain EventTarget serves as the audio element, so the test itself
 * decides when the song ends.
 */
import { effect, signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { createSongPlayer } from './songPlayer';

test('nobody sees a song over before whoever plays it has heard so', async () => {
  const element = Object.assign(new EventTarget(), { play: async () => {}, pause() {}, removeAttribute() {}, src: '' });
  vi.stubGlobal('document', new EventTarget());
  const sound = { songPlayer: element as unknown as HTMLAudioElement, sendMediaExtraInfo() {}, onMediaExtraInfo() {} };
  const scope = createScope('room');
  const songs = createSongPlayer(sound as unknown as Parameters<typeof createSongPlayer>[0], scope);
  const hasHeard = signal(false);
  await songs.play(new Blob(['la']), () => {
    hasHeard.value = true;
  });
  const seen: [string, boolean][] = [];
  effect(() => void seen.push([songs.state.value, hasHeard.value]));
  element.dispatchEvent(new Event('ended'));
  // If the two writes weren't batched, the effect would run between them and add ['idle', false].
  expect(seen).toEqual([
    ['playing', false],
    ['idle', true],
  ]);
  scope.end();
  vi.unstubAllGlobals();
});
