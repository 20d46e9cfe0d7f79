/*
 * Embeds a YouTube video in an iframe and drives it with JSON messages. It greets the frame until
 * it answers, then hands over what was asked in the meantime; from then on each request goes out
 * at once. What the frame tells updates one shared set of state, position, length and title, which
 * the player's methods read without waiting.
 */
import { signal } from '@preact/signals';
import { logError } from '#core/log';
import type { FilmState, OpenFilm } from './player';

const HOST = 'https://www.youtube.com';
const GREET_EVERY_MS = 500;
const PATIENCE_MS = 15_000;
const states: Readonly<Record<number, FilmState>> = { [-1]: 'loading', 0: 'ended', 1: 'playing', 2: 'paused', 3: 'loading', 5: 'paused' };

/** No such number, no such video, and not to be shown on other sites */
const refusals: readonly unknown[] = [2, 100, 101, 150];

/** What the player tells. Each message holds only what has changed. */
interface Told {
  event?: string;
  info?: number | { currentTime?: number; duration?: number; playerState?: number; videoData?: { title?: string } };
}

/**
 * Anything that isn't a string, or isn't JSON, becomes an empty object, so the listener finds
 * neither event nor info and changes nothing.
 */
function read(data: unknown): Told {
  try {
    return typeof data === 'string' ? JSON.parse(data) : {};
  } catch {
    return {};
  }
}

/** A video of YouTube, in its own player. The app talks with its frame, so that no script of others runs here. */
export const openYouTubeFilm: OpenFilm = (videoId, host) => {
  const state = signal<FilmState>('loading');
  const frame = document.createElement('iframe');
  const wishes = { enablejsapi: '1', origin: location.origin, playsinline: '1', controls: '0', disablekb: '1', rel: '0', fs: '0' };
  frame.src = `${HOST}/embed/${encodeURIComponent(videoId)}?${new URLSearchParams(wishes)}`;
  frame.allow = 'autoplay; encrypted-media';
  frame.referrerPolicy = 'strict-origin-when-cross-origin'; // it plays only for pages that say who they are

  let [position, toldAt, length, title] = [0, 0, 0, ''];
  let isReady = false;
  /** What was asked before the player listened. */
  const asked = new Map<string, unknown[]>();
  const send = (message: object) => frame.contentWindow?.postMessage(JSON.stringify({ id: videoId, channel: 'widget', ...message }), HOST);
  // Keyed by function name, so until the player listens a second request of the same name replaces
  // the first: volume 100 and then 0 sends only 0.
  const ask = (func: string, ...args: unknown[]) => (isReady ? send({ event: 'command', func, args }) : asked.set(func, args));

  const greeting = setInterval(() => send({ event: 'listening' }), GREET_EVERY_MS);
  const giveUp = setTimeout(() => {
    clearInterval(greeting);
    logError('channel_video', 'YouTube doesn’t answer');
    state.value = 'failed';
  }, PATIENCE_MS);

  function begin() {
    if (isReady) return;
    // Set before the loops, or ask would put the requests back into the map. The events come
    // first, so that what the stored requests cause is told.
    isReady = true;
    clearInterval(greeting);
    clearTimeout(giveUp);
    for (const event of ['onStateChange', 'onError', 'onAutoplayBlocked']) ask('addEventListener', event);
    for (const [func, args] of asked) ask(func, ...args);
  }

  function hear({ source, origin, data }: MessageEvent) {
    // The window gets messages from other frames too; only this frame at this origin may change
    // the state.
    if (source !== frame.contentWindow || origin !== HOST) return;
    const { event, info } = read(data);
    if (event === 'onReady' || event === 'initialDelivery') begin();
    if (event === 'onError') {
      logError('channel_video', `YouTube refuses ${videoId}: ${info}`);
      state.value = refusals.includes(info) ? 'refused' : 'failed';
    }
    if (event === 'onAutoplayBlocked') state.value = 'blocked';
    if (event === 'onStateChange' && typeof info === 'number') state.value = states[info] ?? 'loading';
    if (typeof info !== 'object' || !info) return;
    if (info.playerState !== undefined) state.value = states[info.playerState] ?? 'loading';
    if (info.currentTime !== undefined) [position, toldAt] = [info.currentTime * 1000, performance.now()];
    length = info.duration ? info.duration * 1000 : length;
    title = info.videoData?.title ?? title;
  }
  addEventListener('message', hear);
  host.append(frame);

  return {
    state,
    // Between two messages the clock fills in: told 12.5 s and 300 ms ago, a playing film is at
    // 12800. In other states the last known position stands.
    position: () => position + (state.peek() === 'playing' ? performance.now() - toldAt : 0),
    length: () => length,
    play: () => ask('playVideo'),
    pause: () => ask('pauseVideo'),
    seek(wanted) {
      // Noted at once, because useFilm compares positions every 250 ms and could seek again if it
      // still saw the old one.
      [position, toldAt] = [wanted, performance.now()];
      ask('seekTo', wanted / 1000, true);
    },
    // Gives 0.75, 1 or 1.25. setSpeed sets the same rate, so whichever is called last counts.
    setPace: (pace) => ask('setPlaybackRate', 1 + pace * 0.25),
    setSpeed: (speed) => ask('setPlaybackRate', speed),
    setVolume: (volume) => ask('setVolume', volume),
    about: () => ({ title }),
    close() {
      clearInterval(greeting);
      clearTimeout(giveUp);
      removeEventListener('message', hear);
      frame.remove();
    },
  };
};
