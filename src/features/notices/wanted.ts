import { preferenceStore } from '#core/store/settings';

const SWITCH = 'PushHiveInAppAlertKey';

/** Whether news may show for a moment over whatever the person looks at. */
export const wantsNotices = (): boolean => preferenceStore.get(SWITCH, true);
export const setWantsNotices = (wanted: boolean): void => preferenceStore.set(SWITCH, wanted);
