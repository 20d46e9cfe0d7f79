/** Tells of each picture that came late on the screen how long it took, where the browser measures it. Returns how to stop. */
export function watchLateFrames(onLate: (ms: number) => void): () => void {
  const type = 'long-animation-frame';
  if (!globalThis.PerformanceObserver?.supportedEntryTypes.includes(type)) return () => {};
  const observer = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) onLate(duration);
  });
  observer.observe({ type });
  return () => observer.disconnect();
}
