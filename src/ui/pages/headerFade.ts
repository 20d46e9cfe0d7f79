import { type Signal, useSignal } from '@preact/signals';
import type { RefObject } from 'preact';
import { useEffect } from 'preact/hooks';

const SMALLEST_STEP = 0.05;

/** How solid a header is over a page that was scrolled so far, from 0 to 1; steps that nobody would see are left out. */
export function nextFade(before: number, scrolled: number, start: number, distance: number): number {
  const next = Math.min(1, Math.max(0, (scrolled - start) / distance));
  return next > 0 && next < 1 && Math.abs(next - before) < SMALLEST_STEP ? before : next;
}

/**
 * Follows what scrolls in the page around a header that lies over the page's own top: clear at first, solid once that has
 * gone. `start` and `distance` are pixels; the phone's status bar is taken off the start.
 */
export function useHeaderFade(header: RefObject<HTMLElement | null>, start: number, distance: number): Signal<number> {
  const fade = useSignal(0);
  useEffect(() => {
    const page = header.current!.parentElement!;
    const statusBar = Number.parseFloat(getComputedStyle(header.current!.firstElementChild!).paddingTop) || 0;
    const follow = ({ target }: Event) => {
      const { scrollTop, scrollHeight, clientHeight } = target as Element;
      if (scrollHeight > clientHeight) fade.value = nextFade(fade.peek(), scrollTop, start - statusBar, distance);
    };
    page.addEventListener('scroll', follow, { capture: true, passive: true });
    return () => page.removeEventListener('scroll', follow, { capture: true });
  }, []);
  return fade;
}
