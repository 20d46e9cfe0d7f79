import { userSettingGetList, userSettingSet } from '#core/store/userSettings';

const keyOf = (tabId: number) => `matchSelectSecondaryIdList${tabId}`;

/** In which mode and among which ranks the person wanted to play last, in rooms of one kind */
export const lastModes = (tabId: number): number[] => userSettingGetList(keyOf(tabId)).map(Number);
export const keepModes = (tabId: number, ids: readonly number[]): void => userSettingSet(keyOf(tabId), ids.map(String));
/** Whoever has another rank now chooses anew. */
export const forgetModes = (tabId: number): void => userSettingSet(keyOf(tabId), undefined);
