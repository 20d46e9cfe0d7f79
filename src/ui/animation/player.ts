import type { Scope } from '#core/scope';
import { wantsStillness } from '../motion';
import type { Slots } from './slots';

export type Fit = 'contain' | 'cover' | 'fill';

export interface PlayerOptions {
  loop: boolean;
  fit: Fit;
  slots: Slots;
  /** The player and all that it holds end with it. */
  scope: Scope;
  /** The last frame of an animation that doesn't repeat was drawn. */
  onEnd(): void;
}

export interface Player {
  play(): void;
  pause(): void;
}

/** Loads the file, draws its first frame into `host`, and waits for `play`. Throws when it can't be shown. */
export type OpenPlayer = (host: HTMLElement, address: string, options: PlayerOptions) => Promise<Player>;

export async function fetchBytes(address: string, { signal }: Scope): Promise<Uint8Array<ArrayBuffer>> {
  const response = await fetch(address, { signal });
  if (!response.ok) throw new Error(`${address} answers ${response.status}`);
  return new Uint8Array(await response.arrayBuffer());
}

/** Where an animation rests, as a part of its length. Who wants no motion sees its middle: many begin and end with nothing. */
export const restingPart = (): number => (wantsStillness() ? 0.45 : 0);

/** Calls `draw` with the frame that is due, at the file's own rate, whatever the screen's. */
export function createFrameClock(frames: number, framesPerSecond: number, options: PlayerOptions, draw: (frame: number) => void): Player {
  let frame = Math.floor(frames * restingPart());
  let request = 0;
  let begin = 0;

  function tick(now: number) {
    const due = Math.floor(((now - begin) * framesPerSecond) / 1000);
    if (due >= frames && !options.loop) {
      request = 0;
      if (frame !== frames - 1) show(frames - 1);
      return options.onEnd();
    }
    request = requestAnimationFrame(tick);
    if (due % frames !== frame) show(due % frames);
  }
  function show(next: number) {
    frame = next;
    draw(frame);
  }
  function pause() {
    cancelAnimationFrame(request);
    request = 0;
  }

  draw(frame);
  options.scope.own(pause);
  return {
    play() {
      if (request) return;
      begin = performance.now() - (frame * 1000) / framesPerSecond;
      request = requestAnimationFrame(tick);
    },
    pause,
  };
}
