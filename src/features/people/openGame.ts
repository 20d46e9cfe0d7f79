import { openInShop, type ShopEntry } from '#platform/openOutside';

const games: Readonly<Record<string, ShopEntry>> = {
  mobile_legends: { android: 'com.mobile.legends', apple: '1160056295' },
  free_fire: { android: 'com.dts.freefireth', apple: '1300146617' },
};

/** Leads to a game from outside of its rooms. False for one that the app doesn't know. */
export function openGame(gameId: string): boolean {
  const game = games[gameId];
  return game !== undefined && openInShop(game);
}
