import { signal } from '@preact/signals';
import { preferenceStore } from './settings';
import { ownSettings } from './userSettings';

export interface NewMark {
  isDue(): boolean;
  clear(): void;
}

const changes = signal(0);

/** A red dot or a hint that comes until the person, or whoever else uses this device, has once seen what it stands at. */
export function createNewMark(key: string | (() => string), { ofDevice = false } = {}): NewMark {
  const place = () => (typeof key === 'string' ? key : key());
  const store = () => (ofDevice ? preferenceStore : ownSettings());
  return {
    isDue() {
      void changes.value;
      // Some were once kept as "seen", others as "new", and either only when they had been seen.
      return store().get(place()) === undefined;
    },
    clear() {
      if (store().get(place()) !== undefined) return;
      store().set(place(), true);
      changes.value++;
    },
  };
}
