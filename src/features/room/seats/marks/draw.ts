import { signal } from '@preact/signals';
import { setScopedTimeout } from '#core/scope';
import type { Ground } from '../../ground/ground';

/** How long the light stays at a seat, slower in each round. */
const STEP_MS = [200, 250, 300, 300];
const SHOWN_MS = 6_000;

/** Draws one of those who sit, by a light that runs around the seats and stops at the one that the service chose. */
export function createDraw({ id: channelId, chat, on, scope, seats }: Pick<Ground, 'id' | 'chat' | 'on' | 'scope' | 'seats'>) {
  /** Where the light is; `isPicked` once it has stopped. */
  const light = signal<{ micId: number; isPicked: boolean } | undefined>(undefined);
  let stop = () => {};

  on('channelBallot', ({ channelId: where, micId }) => {
    if (where !== channelId) return;
    const position = seats.all.peek().findIndex((seat) => seat.micId === micId);
    const taken = seats.all.peek().flatMap((seat) => (seat.micUid ? seat.micId : []));
    const way = [...taken, ...taken, ...taken, ...taken.filter((number) => number <= micId)];
    stop();
    if (!way.length) return;
    chat.notice({ about: 'drawStarted' });
    step(0);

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
      chat.notice({ about: 'drawResult', position });
    }
  });

  return { light };
}
