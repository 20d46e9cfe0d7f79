import { useEffect } from 'preact/hooks';
import type { Room } from '#features/room/room';

/** Nothing can be given any more in a room that the person has left. */
export function useCloseWithRoom({ scope: { signal } }: Room, close: () => void): void {
  useEffect(() => {
    signal.addEventListener('abort', close);
    return () => signal.removeEventListener('abort', close);
  }, []);
}
