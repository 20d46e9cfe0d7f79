import { type Signal, signal } from '@preact/signals';
import { preferenceStore, type Setting, type Settings, type Widened } from './settings';

/** A value that this device keeps: `const volume = keptSignal('channel_room_volume', 100)`. Whatever it is set to is there again after a restart. */
export function keptSignal<T extends Setting>(key: string, fallback: T, store: Settings = preferenceStore): Signal<Widened<T>> {
  const value = signal(store.get(key, fallback));
  let isRead = false;
  value.subscribe((next) => {
    if (isRead) store.set(key, next);
    isRead = true;
  });
  return value;
}
