import { userSettingGetBool, userSettingSet } from '#core/store/userSettings';
import { isFirstEvening } from '#ui/overlay/pace';

const BOUGHT = 'has_bought';
export const noteBought = (): void => userSettingSet(BOUGHT, true);

/** On their first evening nobody is told what they could buy, unless they have bought something by themselves. */
export const maySell = (): boolean => !isFirstEvening() || userSettingGetBool(BOUGHT);
