import { openOutside } from '#platform/openOutside';

/** A page can't start another app by itself: it leads to the game's own page in the shop, which can. */
export const openRankedGame = (): unknown => openOutside('https://play.google.com/store/apps/details?id=com.mobile.legends');
