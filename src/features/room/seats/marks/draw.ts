import { type ReadonlySignal, signal } from '@preact/signals';
import { defineEvent, postEvent, subscribeEvent } from '#core/events';
import { type Scope, setScopedTimeout } from '#core/scope';
import type { MicSpace } from '#proto/channel/mic_space_pb';
import type { OnRoomEvent } from '../../roomEvents';

/** How long the light stays at a seat, slower in each round. */
const STEP_MS = [200, 250, 300, 300];
const SHOWN_MS = 6_000;

interface Surroundings {
  on: OnRoomEvent;
  scope: Scope;
  seats: ReadonlySignal<readonly MicSpace[]>;
}

/** Draws one of those who sit, by a light that runs around the seats and stops at the one that the service chose. */
export function createDraw(channelId: bigint, { on, scope, seats }: Surroundings) {
  /** Where the light is; `isPicked` once it has stopped. */
  const light = signal<{ micId: number; isPicked: boolean } | undefined>(undefined);
  const drawn = defineEvent<number>('drawn');
  let stop = () => {};

  on('channelBallot', ({ channelId: where, micId }) => {
    if (where !== channelId) return;
    const taken = seats.peek().flatMap((seat) => (seat.micUid ? seat.micId : []));
    const way = [...taken, ...taken, ...taken, ...taken.filter((number) => number <= micId)];
    stop();
    if (way.length) step(0);

    function step(count: number) {
      const isPicked = count === way.length - 1;
      light.value = { micId: way[count]!, isPicked };
      stop = setScopedTimeout(
        scope,
        () => (isPicked ? finish() : step(count + 1)),
        isPicked ? SHOWN_MS : STEP_MS[Math.floor(count / taken.length)]!,
      );
    }
    function finish() {
      light.value = undefined;
      postEvent(drawn, micId);
    }
  });

  return {
    light,
    /** Once it is known whose seat it is. */
    onDrawn: (handler: (micId: number) => void) => subscribeEvent(drawn, handler, scope),
  };
}

export type Draw = ReturnType<typeof createDraw>;
