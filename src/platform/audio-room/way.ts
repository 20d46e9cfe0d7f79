import type { ReadonlySignal } from '@preact/signals';
import type { ConnectionState } from './lastingConnection';

/** How faithfully the own sound is sent, in bits per second. */
export const bitRates = { speech: 24_000, standard: 48_000, music: 96_000 };
export type Quality = keyof typeof bitRates;

/** Whom the person hears: these people alone, or all others. */
export interface Heard {
  uids: readonly bigint[];
  only: boolean;
}

/** What the person lets others hear now */
export interface Outgoing {
  /** Nothing for who only listens */
  readonly sound: ReadonlySignal<MediaStreamTrack | undefined>;
  readonly quality: ReadonlySignal<Quality>;
  log(text: string, error?: unknown): void;
}

/** The way that sound takes from one to all others: through Vemo's own service, or through somebody who does nothing else. */
export interface Way {
  readonly state: ReadonlySignal<ConnectionState>;
  /** Who of the others is heard now, and how loudly from 0 to 100 */
  heardNow(): Iterable<readonly [uid: bigint | number, level: number]>;
  /** Of all others, from 0 to 100. */
  setVolume(volume: number): void;
  /** Nothing is heard until the person touches the page. */
  readonly isBlocked: ReadonlySignal<boolean>;
  close(): void;
}
