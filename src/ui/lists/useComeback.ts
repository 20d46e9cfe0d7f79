import { useEffect, useRef } from 'preact/hooks';
import { comebacks } from '#platform/connection/network';

/** Runs whenever the service may be had again: for what has failed meanwhile. */
export function useComeback(goOn: () => unknown): void {
  const latest = useRef(goOn);
  latest.current = goOn;
  useEffect(() => {
    const known = comebacks.peek();
    return comebacks.subscribe((count) => void (count !== known && latest.current()));
  }, []);
}
