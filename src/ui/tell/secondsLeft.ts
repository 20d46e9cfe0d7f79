import { useEffect, useMemo } from 'preact/hooks';
import { secondsUntil } from '#core/countdown';
import { createScope } from '#core/scope';

/** The whole seconds that are left until a moment, drawn anew with each of them. */
export function useSecondsLeft(until: number): number {
  const scope = useMemo(() => createScope('countdown'), [until]);
  useEffect(() => () => scope.end(), [scope]);
  return useMemo(() => secondsUntil(() => until, scope), [scope]).value;
}
