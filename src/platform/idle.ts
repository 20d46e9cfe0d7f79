/** A page that nobody sees draws nothing, and would never be idle. */
const LONGEST_MS = 250;

/** Waits until the next picture is on the screen and the browser has nothing better to do, but never for long. */
export const whenIdle = (): Promise<void> =>
  new Promise((done) => {
    setTimeout(done, LONGEST_MS);
    globalThis.requestAnimationFrame?.(() => {
      if (typeof requestIdleCallback === 'function') requestIdleCallback(() => done());
      else setTimeout(done);
    });
  });
