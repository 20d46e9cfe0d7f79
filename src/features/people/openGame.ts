import { openOutside } from '#platform/openOutside';

const packages: Readonly<Record<string, string>> = { mobile_legends: 'com.mobile.legends', free_fire: 'com.dts.freefireth' };

/** A page can't start another app by itself: it leads to the game's own page in the shop, which can. */
export const openGame = (gameId: string): unknown => openOutside(`https://play.google.com/store/apps/details?id=${packages[gameId]}`);
