import { signal } from '@preact/signals';

/** Whether the device has a network at all; says nothing about the server. */
export const isOnline = signal(globalThis.navigator?.onLine ?? true);

/** Whether each megabyte may cost the person something, or they want to save them. Few browsers tell. */
export function isDataCostly(): boolean {
  const { connection } = navigator as { connection?: { type?: string; saveData?: boolean } };
  return connection?.type === 'cellular' || connection?.saveData === true;
}

/** When the network last came back, in milliseconds since the epoch; 0 when it was never away. */
let backOnlineAt = 0;

/** Grows whenever the service may be had again. */
export const comebacks = signal(0);
export const noteComeback = (): void => {
  comebacks.value++;
};

globalThis.addEventListener?.('offline', () => {
  isOnline.value = false;
});
globalThis.addEventListener?.('online', () => {
  if (!isOnline.value) backOnlineAt = Date.now();
  isOnline.value = true;
  noteComeback();
});

/** A service that is back should be found soon, also by somebody who only looks on. */
const longestPause = 10_000;

/** How long to wait before the next try to connect, in milliseconds. */
export function reconnectBackoff(previous?: number, now = Date.now()): number {
  if (now - backOnlineAt <= 30_000) return 200;
  if (previous === undefined) return 1000;
  return Math.min(previous * (1.4 + Math.random() * 0.4), longestPause);
}
