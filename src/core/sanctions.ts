import { preferenceStore } from './store/settings';

const IS_ON = 'debug_enable_sanction';

/** Whether this device shows the ways to the page for sanctions. Who may do what there, that page decides. */
export const areSanctionsShown = (): boolean => preferenceStore.get(IS_ON, false);
export const showSanctions = (shown: boolean): void => preferenceStore.set(IS_ON, shown);
