import { useEffect, useRef } from 'preact/hooks';
import { isForeground } from '#platform/foreground';

/** Runs whenever the person comes back to the app from another one: what they see may have changed meanwhile. */
export function useReturn(look: () => unknown): void {
  const latest = useRef(look);
  latest.current = look;
  useEffect(() => {
    let wasAway = false;
    return isForeground.subscribe((isHere) => {
      if (isHere && wasAway) latest.current();
      wasAway = !isHere;
    });
  }, []);
}
