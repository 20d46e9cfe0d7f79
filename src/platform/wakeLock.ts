import { effect } from '@preact/signals';
import { isForeground } from './foreground';

/** Keeps the screen from going dark until the returned function is called. Browsers let go of it whenever the page is hidden. */
export function keepScreenOn(): () => void {
  let lock: WakeLockSentinel | undefined;
  let isWanted = true;
  async function take() {
    const taken = await globalThis.navigator?.wakeLock?.request('screen').catch(() => undefined); // refused when the battery is low
    if (isWanted) lock = taken;
    else void taken?.release();
  }
  const stop = effect(() => {
    if (isForeground.value) void take();
  });
  return () => {
    isWanted = false;
    stop();
    void lock?.release();
  };
}
