/** Waits until the browser has nothing better to do, such as drawing or answering a tap; but never for long. */
export const whenIdle = (): Promise<void> =>
  new Promise((done) => {
    if (typeof requestIdleCallback === 'function') requestIdleCallback(() => done(), { timeout: 200 });
    else setTimeout(done, 50);
  });
