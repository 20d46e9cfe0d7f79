export const lessMotion = () => matchMedia('(prefers-reduced-motion: reduce)');

/** Whether the person asked the system for less motion. What moves by itself, stays still then. */
export const wantsStillness = (): boolean => lessMotion().matches;

/** Longer than from one swipe to the next: to stop and go costs a frame each time. */
const RESTED_MS = 1000;

/** Marks the page while something scrolls. What moves by itself waits then (`theme.css`), so that no frame comes late. */
export function restWhileScrolling(): void {
  const { dataset } = document.documentElement;
  let timer: ReturnType<typeof setTimeout> | undefined;
  function rest() {
    timer = undefined;
    delete dataset.scrolls;
  }
  addEventListener(
    'scroll',
    () => {
      if (timer === undefined) dataset.scrolls = '';
      clearTimeout(timer);
      timer = setTimeout(rest, RESTED_MS);
    },
    { capture: true, passive: true },
  );
}

/** Sends what scrolls to a place at once. While it still glides, the browser would go the rest of that way from there: closed for a moment, it stands. */
export function jumpTo(element: HTMLElement, top: number): void {
  element.style.overflowY = 'hidden';
  element.scrollTo({ top, behavior: 'instant' });
  element.style.overflowY = '';
}

/** Whether something scrolls, or has just done. */
export const isScrolling = (): boolean => document.documentElement.dataset.scrolls !== undefined;
