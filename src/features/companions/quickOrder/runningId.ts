import { userSettingGetText, userSettingSet } from '#core/store/userSettings';

const KEY = 'flash_order_id';

/** The quick order that runs, or nothing. The device remembers it, to show it again after the app was closed. */
export const runningId = (): string => userSettingGetText(KEY);
export const keepRunningId = (orderId: string): void => userSettingSet(KEY, orderId);
