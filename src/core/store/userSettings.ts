import { currentUserId } from '#core/session';
import { openSettings, preferenceStore, type Setting } from './settings';

/** One user's own values. What belongs to the device, whoever is signed in, is in `preferenceStore`. */
export const ownSettings = () => openSettings(`user/${currentUserId.value}/`);

/** Without a value, or with an empty text, the key is removed. */
export const userSettingSet = (key: string, value: Setting | undefined): void => ownSettings().set(key, value === '' ? undefined : value);
export const userSettingGetBool = (key: string, fallback = false): boolean => ownSettings().get(key, fallback);
export const userSettingGetInt = (key: string): number => ownSettings().get(key, 0);
export const userSettingGetId = (key: string): bigint => ownSettings().get(key, 0n);
export const userSettingGetText = (key: string): string => ownSettings().get(key, '');
export const userSettingGetList = (key: string): readonly string[] => ownSettings().get<readonly string[]>(key, []);

export const searchesOf = (uid: bigint): string => `searches/${uid}/`;
/** What the user looked for. It goes when they sign out. */
export function ownSearches() {
  takeOverSearches(currentUserId.peek());
  return openSettings(searchesOf(currentUserId.peek()));
}

/** Earlier versions kept them where they would have stayed. */
export function takeOverSearches(uid: bigint): void {
  const searches = openSettings(searchesOf(uid));
  const earlier = { _historyListKey: `_historyListKey-${uid}`, search_chat_history: `${uid}_search_chat_history` };
  for (const [key, before] of Object.entries(earlier)) {
    const words = preferenceStore.get(before);
    if (words !== undefined) searches.set(key, searches.get(key) ?? words);
    preferenceStore.remove(before);
  }
}
