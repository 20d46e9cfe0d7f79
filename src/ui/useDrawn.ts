import { type ReadonlySignal, useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';

/** True once the first picture of the component is on the screen. What can follow right behind it, doesn't hold it up. */
export function useDrawn(): ReadonlySignal<boolean> {
  const drawn = useSignal(false);
  useEffect(() => {
    drawn.value = true;
  }, []);
  return drawn;
}
