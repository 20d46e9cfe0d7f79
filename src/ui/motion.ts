/** Whether the person asked the system for less motion. What moves by itself, stays still then. */
export const wantsStillness = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches;

const RESTED_MS = 150;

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
