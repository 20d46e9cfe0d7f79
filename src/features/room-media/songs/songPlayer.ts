import { batch, type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, setScopedInterval, setScopedTimeout } from '#core/scope';
import { currentUserId } from '#core/session';
import type { RoomSound } from '../sound';

/** Listeners are told so often where a song is; in between they count by themselves. */
const TOLD_EVERY_MS = 2000;
/** The sound itself waits a little in every listener's browser, so that it doesn't stumble. What is told doesn't. */
const SOUND_IS_LATER_MS = 90;
/** When a song begins, its player doesn't know right away how far it is. */
const SETTLE_MS = 300;
/** What is told comes at uneven times: small differences are evened out, great ones are a jump. */
const JUMP_MS = 250;
const TRUST = 0.3;
/** Whoever tells nothing for so long has stopped. */
const SILENT_MS = 3 * TOLD_EVERY_MS;

/** A song that somebody else plays or sings to. */
interface Place {
  /** When it began, by this device's clock. */
  beganAt: number;
  length: number;
  toldAt: number;
}

/**
 * Plays songs into the room, one at a time, and knows how far the song of anybody else is, as it is heard here: what is
 * drawn to a song follows it.
 */
export function createSongPlayer(
  { songPlayer: player, sendMediaExtraInfo, onMediaExtraInfo }: Pick<RoomSound, 'songPlayer' | 'sendMediaExtraInfo' | 'onMediaExtraInfo'>,
  scope: Scope,
) {
  const others = new Map<bigint, Place>();
  /** Grows with everything that is told about others. */
  const news = signal(0);
  /** What the own device plays, is paused in, or nothing. */
  const state = signal<'idle' | 'playing' | 'paused'>('idle');
  let onEnd: (failed: boolean) => void = () => {};
  let address = '';

  const ownPosition = () => (player ? player.currentTime * 1000 : 0);
  const ownLength = () => (player && Number.isFinite(player.duration) ? player.duration * 1000 : 0);

  function tell() {
    if (state.peek() !== 'playing' || !ownLength()) return;
    sendMediaExtraInfo({ timestamp: Math.round(ownPosition()), totalDuration: Math.round(ownLength()) });
  }
  setScopedInterval(scope, tell, TOLD_EVERY_MS);

  onMediaExtraInfo((uid, { timestamp, totalDuration, content }) => {
    if (content.case || !totalDuration) return;
    const now = performance.now();
    const beganAt = now - timestamp + SOUND_IS_LATER_MS;
    const before = others.get(uid);
    const difference = before ? beganAt - before.beganAt : Number.POSITIVE_INFINITY;
    const isSame = before?.length === totalDuration && Math.abs(difference) < JUMP_MS;
    others.set(uid, { beganAt: isSame ? before.beganAt + difference * TRUST : beganAt, length: totalDuration, toldAt: now });
    news.value++;
  });

  function end(failed: boolean) {
    if (state.peek() === 'idle') return;
    // Between the two it would look as if the song had got lost, and its singer be called anew.
    batch(() => {
      state.value = 'idle';
      onEnd(failed);
    });
  }
  player?.addEventListener('ended', () => end(false));
  player?.addEventListener('error', () => end(true));
  for (const event of ['playing', 'seeked'] as const) player?.addEventListener(event, () => setScopedTimeout(scope, tell, SETTLE_MS));
  // A phone call, or the end of the turn on a seat. The last song's pause may be heard when the next one plays already.
  player?.addEventListener('pause', () => {
    if (state.peek() === 'playing' && player.paused && !player.ended) state.value = 'paused';
  });

  /** What can't be played says so by an "error"; a browser that wants to be touched first plays then. */
  const start = (): Promise<void> | undefined =>
    player?.play().catch((error) => {
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError') return;
      document.addEventListener('pointerup', () => state.peek() === 'playing' && start(), { once: true });
    });

  function stop() {
    state.value = 'idle';
    player?.pause();
    player?.removeAttribute('src');
    if (address) URL.revokeObjectURL(address);
    address = '';
  }
  scope.own(stop);

  return {
    state: state as ReadonlySignal<typeof state.value>,
    /** Somebody begins another song. */
    forget: (uid: bigint): void => void others.delete(uid),
    /** Plays a song from its beginning. `ended` hears when it is over, or can't be played. */
    async play(song: Blob, ended: (failed: boolean) => void): Promise<void> {
      stop();
      if (!player) return;
      onEnd = ended;
      address = URL.createObjectURL(song);
      player.src = address;
      state.value = 'playing';
      await start();
    },
    pause() {
      if (state.peek() !== 'playing') return;
      state.value = 'paused';
      player?.pause();
    },
    resume() {
      if (state.peek() !== 'paused') return;
      state.value = 'playing';
      void start();
    },
    stop,
    seek(position: number) {
      if (player && state.peek() !== 'idle') player.currentTime = position / 1000;
    },
    /** From 0 to 100, for the person and the room alike. */
    setVolume(volume: number) {
      if (player) player.volume = volume / 100;
    },
    /**
     * How far somebody's song is and how long it lasts, in milliseconds; nothing while they play none. Where it is known
     * otherwise that they play, `isSure` lets it go on while their connection is lost.
     */
    placeOf(uid: bigint, isSure = false): { position: number; length: number } | undefined {
      if (uid === currentUserId.peek()) return state.value === 'idle' ? undefined : { position: ownPosition(), length: ownLength() };
      void news.value;
      const place = others.get(uid);
      if (!place || (!isSure && performance.now() - place.toldAt > SILENT_MS)) return undefined;
      return { position: Math.min(place.length, performance.now() - place.beganAt), length: place.length };
    },
  };
}

export type SongPlayer = ReturnType<typeof createSongPlayer>;
