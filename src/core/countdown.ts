import { type ReadonlySignal, signal } from '@preact/signals';
import { type Scope, watch } from './scope';

/**
 * The whole seconds until a moment, down to 0; they begin anew when `until` tells another one. They go by the clock, for
 * timers rest while the person is in another app.
 */
export function secondsUntil(until: () => number | undefined, scope: Scope): ReadonlySignal<number> {
  const seconds = signal(0);
  watch(scope, () => {
    const end = until() ?? 0;
    const count = () => {
      const left = (end - Date.now()) / 1000;
      seconds.value = left > 0 ? Math.max(1, Math.round(left)) : 0; // never 0 too early: who then looks what comes next would find nothing
      if (!seconds.peek()) clearInterval(timer);
    };
    const timer = setInterval(count, 1000);
    count();
    return () => clearInterval(timer);
  });
  return seconds;
}
