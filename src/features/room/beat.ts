import { batch, type ReadonlySignal, signal } from '@preact/signals';
import { performanceLimits } from '#core/performance';
import { type Scope, setScopedTimeout, watch } from '#core/scope';

export type Beat = (change: () => void) => void;

/**
 * Lets changes reach the screen together and a few times a second at most, the first one at once: each time costs a
 * whole frame, however little has changed. A change that waits already isn't made twice.
 */
export function createBeat(scope: Scope): Beat {
  const waiting = new Set<() => void>();
  let isResting = false;

  function show() {
    const changes = [...waiting];
    waiting.clear();
    isResting = changes.length > 0;
    if (!isResting) return;
    batch(() => {
      for (const change of changes) change();
    });
    setScopedTimeout(scope, show, performanceLimits.peek().roomMsgNotifyThrottleMs);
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
