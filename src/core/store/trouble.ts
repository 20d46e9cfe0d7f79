import { signal } from '@preact/signals';

/**
 * - `full`: the device has no room left; what was stored stays, new things last until the app is closed
 * - `repaired`: stored messages were damaged; what could be read was kept
 * - `busy`: another tab does not let go of the stored messages
 * - `lost`: the browser has removed the stored messages under the open app; they have to be fetched anew
 * - `outdated`: a newer version of the app has changed the stored messages; this page has to load anew
 */
export type StorageTrouble = 'full' | 'repaired' | 'lost' | 'busy' | 'outdated';

/** What the person has to know about the stores of this device. */
export const storageTrouble = signal<StorageTrouble | undefined>();

/** Tells the person when something could not be written because the device is full. Gives whether that was it. */
export function tellWhenFull(error: unknown): boolean {
  const isFull = error instanceof DOMException && error.name === 'QuotaExceededError';
  if (isFull) storageTrouble.value = 'full';
  return isFull;
}
