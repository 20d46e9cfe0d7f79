import { useEffect, useMemo } from 'preact/hooks';
import { secondsUntil } from '#core/countdown';
import { createScope } from '#core/scope';

/** The whole seconds that are left until a moment, drawn anew with each of them. Calls `onEnd` when there are none. */
export function useSecondsLeft(until: number, onEnd?: () => void): number {
  const scope = useMemo(() => createScope('countdown'), [until]);
  useEffect(() => () => scope.end(), [scope]);
  const seconds = useMemo(() => secondsUntil(() => until, scope), [scope]).value;
  const isOver = seconds === 0;
  useEffect(() => {
    if (isOver) onEnd?.();
  }, [isOver]);
  return seconds;
}
