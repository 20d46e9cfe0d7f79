let wanted = false;
let lock: Promise<WakeLockSentinel | undefined> | undefined;
let timer: ReturnType<typeof setTimeout> | undefined;

/** The browser gives the lock up whenever the page is hidden. */
function hold() {
  if (wanted && globalThis.document?.visibilityState === 'visible') {
    lock = navigator.wakeLock?.request('screen').catch(() => undefined); // a low battery may refuse it
  }
}
globalThis.document?.addEventListener('visibilitychange', hold);

/** Keeps the screen on for so long from now, instead of what was asked before. */
export function keepScreenOn(ms: number): void {
  clearTimeout(timer);
  timer = setTimeout(letScreenSleep, ms);
  if (wanted) return;
  wanted = true;
  hold();
}

export function letScreenSleep(): void {
  clearTimeout(timer);
  wanted = false;
  void lock?.then((held) => held?.release());
  lock = undefined;
}
