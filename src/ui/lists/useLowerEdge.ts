import { type ReadonlySignal, useSignal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';

/** Where an element ends inside the one that it is placed in, also when it grows. */
export function useLowerEdge(element: RefObject<HTMLElement | null>): ReadonlySignal<number> {
  const edge = useSignal(0);
  useLayoutEffect(() => {
    const measure = () => {
      edge.value = element.current!.offsetTop + element.current!.offsetHeight;
    };
    const observer = new ResizeObserver(measure);
    observer.observe(element.current!);
    return () => observer.disconnect();
  }, []);
  return edge;
}
