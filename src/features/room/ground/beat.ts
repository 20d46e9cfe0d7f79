import { batch, type ReadonlySignal, signal } from '@preact/signals';
import { performanceLimits } from '#core/performance';
import { type Scope, setScopedTimeout, watch } from '#core/scope';

export type Beat = (change: () => void) => void;

/** Where drawing what has changed takes long, so much longer is the rest before the next time. */
const REST = 8;
const LONGEST_REST_MS = 400;

/** Tells how long it takes until the screen shows what changes now. */
function timeDrawing(tell: (ms: number) => void): void {
  const began = performance.now();
  globalThis.requestAnimationFrame?.(() => setTimeout(() => tell(performance.now() - began)));
}

/**
 * Lets changes reach the screen together and a few times a second at most, the first one at once: each time costs a
 * whole frame, however little has changed. A change that waits already isn't made twice.
 */
export function createBeat(scope: Scope): Beat {
  const waiting = new Set<() => void>();
  let isResting = false;
  let drawing = 0;

  function show() {
    const changes = [...waiting];
    waiting.clear();
    isResting = changes.length > 0;
    if (!isResting) return;
    timeDrawing((ms) => {
      drawing = ms;
    });
    batch(() => {
      for (const change of changes) change();
    });
    const rest = Math.min(drawing * REST, LONGEST_REST_MS);
    setScopedTimeout(scope, show, Math.max(rest, performanceLimits.peek().roomMsgNotifyThrottleMs));
  }
  return (change) => {
    waiting.add(change);
    if (!isResting) show();
  };
}

/** Follows a signal in the beat. */
export function followInBeat<T>(source: ReadonlySignal<T>, beat: Beat, scope: Scope): ReadonlySignal<T> {
  const shown = signal(source.peek());
  const follow = () => {
    shown.value = source.peek();
  };
  watch(scope, () => {
    if (source.value !== shown.peek()) beat(follow);
  });
  return shown;
}
