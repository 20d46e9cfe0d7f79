import { ownSettings } from './userSettings';

const today = () => new Date().toDateString();

/** What was kept today under the key; nothing of what was kept before midnight. */
export function keptToday(key: string, store = ownSettings()): readonly string[] {
  const [day, ...values] = store.get<readonly string[]>(key, []);
  return day === today() ? values : [];
}
export const keepForToday = (key: string, values: readonly string[], store = ownSettings()): void => store.set(key, [today(), ...values]);

export const timesToday = (key: string, store = ownSettings()): number => Number(keptToday(key, store)[0] ?? 0);
export const setTimesToday = (key: string, times: number, store = ownSettings()): void => keepForToday(key, [`${times}`], store);
