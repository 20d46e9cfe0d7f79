import { type ReadonlySignal, signal } from '@preact/signals';
import { useEffect, useMemo } from 'preact/hooks';
import { createScope, type Scope, setScopedInterval } from '#core/scope';

/** Counts the whole seconds down to a moment, and stays at 0. */
export function countDown(until: number, scope: Scope): ReadonlySignal<number> {
  const left = () => Math.max(0, Math.round((until - Date.now()) / 1000));
  const seconds = signal(left());
  if (seconds.peek()) {
    const stop = setScopedInterval(
      scope,
      () => {
        seconds.value = left();
        if (!seconds.peek()) stop();
      },
      1000,
    );
  }
  return seconds;
}

/** The whole seconds that are left until a moment, drawn anew with each of them. */
export function useSecondsLeft(until: number): number {
  const scope = useMemo(() => createScope('countdown'), [until]);
  useEffect(() => () => scope.end(), [scope]);
  return useMemo(() => countDown(until, scope), [scope]).value;
}
