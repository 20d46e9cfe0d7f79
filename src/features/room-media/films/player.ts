import type { ReadonlySignal } from '@preact/signals';

/** `blocked`: the browser wants to be touched before it plays. `refused`: whoever has the film doesn't show it here, however often one asks. */
export type FilmState = 'loading' | 'playing' | 'paused' | 'ended' | 'failed' | 'blocked' | 'refused';

/** Plays one film, wherever it comes from. Times are in milliseconds. */
export interface FilmPlayer {
  readonly state: ReadonlySignal<FilmState>;
  position(): number;
  /** 0 while it isn't known. */
  length(): number;
  play(): void;
  pause(): void;
  seek(position: number): void;
  /** A little slower (-1) or faster (1) than it should be, until it has met the others. */
  setPace(pace: -1 | 0 | 1): void;
  /** For who watches alone: 2 is twice as fast. */
  setSpeed(speed: number): void;
  /** From 0 to 100, on this device alone. */
  setVolume(volume: number): void;
  /** What the film tells about itself, as soon as it is known. */
  about?(): { title: string };
  /** What can be seen now; not there where a film keeps its pictures to itself. */
  picture?(): Promise<Blob | undefined>;
  close(): void;
}

/** Begins to load the film `id`, to be seen in `host`. */
export type OpenFilm = (id: string, host: HTMLElement) => FilmPlayer;
