/*
 * Plays a film made of a sound file and a Lottie drawing that share an id. The sound is the only
 * clock: `draw` runs with every screen frame and puts the drawing where the sound is. `load` has
 * to finish before anything plays, so an earlier `play` is remembered in `isWanted` and made good
 * afterwards.
 */
import { signal } from '@preact/signals';
import lottie, { type AnimationItem } from 'lottie-web/build/player/lottie_light';
import { logError } from '#core/log';
import { createPlayer } from '#platform/soundPlayer';
import type { FilmState, OpenFilm } from './player';

const PACE = 0.04;
const PICTURE = [720, 405] as const;

/** The films of the service's own cinema: drawings that follow their sound. */
export const openDrawnFilm: OpenFilm = (id, host) => {
  const state = signal<FilmState>('loading');
  const sound = createPlayer(`/films/${id}.mp3`);
  sound.preload = 'auto';
  let pictures: AnimationItem | undefined;
  // 0 until the composition is there, which `play`, `pause` and `draw` take as not loaded yet.
  let lengthMs = 0;
  let framesPerMs = 0;
  let frame = 0;
  let isWanted = false;
  let isClosed = false;
  let stuckAt = 0;

  const draw = () => {
    frame = requestAnimationFrame(draw);
    const position = sound.currentTime * 1000;
    // Stays just short of the end: with 25 frames a second and 1500 frames, the length is 60000
    // and the last frame asked for is 59999 × 0.025 = 1499.975.
    pictures?.goToAndStop(Math.min(position, lengthMs - 1) * framesPerMs, true);
    if (lengthMs && position >= lengthMs && state.peek() === 'playing') {
      sound.pause();
      state.value = 'ended';
    }
  };

  async function load() {
    const answer = await fetch(`/films/${id}.json`);
    if (!answer.ok) throw new Error(`the film can’t be had: ${answer.status}`);
    const composition = await answer.json();
    // Closed during the fetch, it would otherwise start a drawing loop that nobody stops.
    if (isClosed) return;
    framesPerMs = composition.fr / 1000;
    lengthMs = composition.op / framesPerMs;
    pictures = lottie.loadAnimation({ container: host, renderer: 'svg', animationData: composition, autoplay: false, loop: false });
    draw();
    if (isWanted) play();
    else state.value = 'paused';
  }
  load().catch((error) => {
    logError('channel_video', 'a film can’t be shown', error);
    state.value = 'failed';
  });

  function play() {
    isWanted = true;
    if (!lengthMs) return;
    sound.play().then(
      () => {
        if (isWanted) state.value = 'playing';
      },
      (error) => {
        // The browser refuses sound without a gesture by `NotAllowedError`, which another press
        // can cure.
        if (isWanted) state.value = error instanceof DOMException && error.name === 'NotAllowedError' ? 'blocked' : 'failed';
      },
    );
  }
  sound.addEventListener('waiting', () => {
    stuckAt = sound.currentTime;
    if (isWanted) state.value = 'loading';
  });
  // Safari's engine may go on without a word.
  sound.addEventListener('timeupdate', () => {
    // Only progress beyond the stall counts: stuck at 12.5, an event at 12.5 changes nothing, one
    // at 12.8 does.
    if (state.peek() === 'loading' && lengthMs && !sound.paused && sound.currentTime > stuckAt) state.value = 'playing';
  });
  sound.addEventListener('playing', () => {
    if (isWanted) state.value = 'playing';
  });

  return {
    state,
    position: () => sound.currentTime * 1000,
    length: () => lengthMs,
    play,
    pause() {
      // Cleared first, so a late answer from `sound.play()` can't set `playing` again.
      isWanted = false;
      sound.pause();
      if (lengthMs) state.value = 'paused';
    },
    seek(position) {
      sound.currentTime = position / 1000;
      if (state.peek() === 'ended' && position < lengthMs) state.value = 'paused';
    },
    setPace(pace) {
      // A pace of 1 gives 1.04, of -1 gives 0.96.
      sound.playbackRate = 1 + pace * PACE;
    },
    setSpeed(speed) {
      sound.playbackRate = speed;
    },
    setVolume(volume) {
      sound.volume = volume / 100;
    },
    async picture() {
      const drawing = host.querySelector('svg');
      if (!drawing) return undefined;
      const image = new Image();
      image.src = `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(drawing))}`;
      // Drawn before it is decoded, the canvas could stay empty.
      await image.decode();
      const canvas = new OffscreenCanvas(...PICTURE);
      canvas.getContext('2d')!.drawImage(image, 0, 0, ...PICTURE);
      return canvas.convertToBlob({ type: 'image/webp', quality: 0.5 });
    },
    close() {
      isClosed = true;
      cancelAnimationFrame(frame);
      sound.pause();
      sound.removeAttribute('src');
      pictures?.destroy();
    },
  };
};
