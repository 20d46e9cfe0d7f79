/*
 * Checks the exact address of the wallet page, once with no options and once with a full set.
 */
import { expect, test } from 'vitest';
import { setServer } from '#core/rpc/endpoints';
import { type WalletWay, walletPageLink } from './openWallet';

// The queries are compared as text, so the order in which `walletPageLink` adds its parameters
// counts too.
test.each<[WalletWay, string]>([
  [{}, 'fullScreen=0'],
  [
    { half: true, source: 'playmate_order', currency: 'goldCoin', from: 'quickorder' },
    'currencyType=goldCoin&isMate=0&fromFunction=quickorder&from_function=quickorder&source_type=playmate_order&fullScreen=0' +
      '&display_type=half&display_head=true&home_icon_type=wallet',
  ],
])('%o leads to the wallet with %s', (way, query) => {
  setServer('https://vemo.test');
  expect(walletPageLink(way)).toBe(`https://vemo.test/omcCommonality/wallet/?${query}`);
});
