import { signal } from '@preact/signals';
import { logError } from '#core/log';
import type { FilmState, OpenFilm } from './player';

/** What is used of YouTube's own player, see its IFrame Player API. */
interface YouTubePlayer {
  playVideo(): void;
  pauseVideo(): void;
  seekTo(seconds: number, allowSeekAhead: boolean): void;
  setPlaybackRate(rate: number): void;
  setVolume(volume: number): void;
  getCurrentTime(): number;
  getDuration(): number;
  getVideoData(): { title?: string };
  destroy(): void;
}
interface YouTube {
  Player: new (host: HTMLElement, options: object) => YouTubePlayer;
}
declare global {
  interface Window {
    YT?: YouTube;
    onYouTubeIframeAPIReady?: () => void;
  }
}

const API = 'https://www.youtube.com/iframe_api';
const PATIENCE_MS = 15_000;
const states: Readonly<Record<number, FilmState>> = { [-1]: 'loading', 0: 'ended', 1: 'playing', 2: 'paused', 3: 'loading', 5: 'paused' };

let api: Promise<YouTube> | undefined;

function loadApi(): Promise<YouTube> {
  api ??= new Promise<YouTube>((resolve, reject) => {
    if (window.YT?.Player) return resolve(window.YT);
    window.onYouTubeIframeAPIReady = () => resolve(window.YT!);
    const script = document.createElement('script');
    script.src = API;
    script.onerror = () => reject(new Error('YouTube can’t be reached'));
    document.head.append(script);
    setTimeout(() => reject(new Error('YouTube doesn’t answer')), PATIENCE_MS);
  }).catch((error) => {
    api = undefined; // to be tried again with the next film
    throw error;
  });
  return api;
}

/** A video of YouTube, in its own player. */
export const openYouTubeFilm: OpenFilm = (videoId, host) => {
  const state = signal<FilmState>('loading');
  const place = host.appendChild(document.createElement('div'));
  let player: YouTubePlayer | undefined;
  let isClosed = false;
  /** What was wished before the player was there. */
  const wishes = new Map<string, (player: YouTubePlayer) => void>();
  const wish = (name: string, run: (player: YouTubePlayer) => void) => {
    if (player) run(player);
    else wishes.set(name, run);
  };

  loadApi()
    .then(({ Player }) => {
      if (isClosed) return;
      const made = new Player(place, {
        videoId,
        width: '100%',
        height: '100%',
        playerVars: { playsinline: 1, controls: 0, disablekb: 1, rel: 0, fs: 0, iv_load_policy: 3 },
        events: {
          onReady() {
            player = made;
            for (const run of wishes.values()) run(made);
            wishes.clear();
          },
          onStateChange({ data }: { data: number }) {
            state.value = states[data] ?? 'loading';
          },
          onError({ data }: { data: number }) {
            logError('channel_video', `YouTube refuses ${videoId}: ${data}`);
            state.value = 'failed';
          },
          onAutoplayBlocked() {
            state.value = 'blocked';
          },
        },
      });
    })
    .catch((error) => {
      logError('channel_video', 'the player of YouTube can’t be had', error);
      state.value = 'failed';
    });

  return {
    state,
    position: () => (player?.getCurrentTime() ?? 0) * 1000,
    length: () => (player?.getDuration() ?? 0) * 1000,
    play: () => wish('play', (now) => now.playVideo()),
    pause: () => wish('play', (now) => now.pauseVideo()),
    seek: (position) => wish('seek', (now) => now.seekTo(position / 1000, true)),
    setPace: (pace) => wish('pace', (now) => now.setPlaybackRate(1 + pace * 0.25)),
    setVolume: (volume) => wish('volume', (now) => now.setVolume(volume)),
    about: () => ({ title: player?.getVideoData().title ?? '' }),
    close() {
      isClosed = true;
      player?.destroy();
      host.replaceChildren();
    },
  };
};
