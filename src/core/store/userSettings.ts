import { currentUserId } from '#core/session';
import { openSettings, type Setting } from './settings';

// One user's own values. What belongs to the device, whoever is signed in, is in `preferenceStore`.
const store = () => openSettings(`user/${currentUserId.value}/`);

/** Without a value, or with an empty text, the key is removed. */
export const userSettingSet = (key: string, value: Setting | undefined): void => store().set(key, value === '' ? undefined : value);
export const userSettingGetBool = (key: string, fallback = false): boolean => store().get(key, fallback);
export const userSettingGetInt = (key: string, fallback = 0): number => store().get(key, fallback);
export const userSettingGetId = (key: string): bigint => store().get(key, 0n);
export const userSettingGetText = (key: string): string => store().get(key, '');
export const userSettingGetList = (key: string): readonly string[] => store().get<readonly string[]>(key, []);

export const searchesOf = (uid: bigint): string => `searches/${uid}/`;
/** What the user looked for. It goes when they sign out. */
export const ownSearches = () => openSettings(searchesOf(currentUserId.peek()));
