import { openPage } from '#core/pages';
import { refreshCoinsQuietly } from './balances';

export interface WalletWay {
  currency?: 'goldCoin' | 'crystal' | 'diamond';
  /** Which place of the app led there. */
  from: string;
  /** Comes as a sheet over what the person was doing. */
  half?: boolean;
}

/** The address of the wallet, a web page of the service. */
export function walletPageLink({ currency, from, half }: WalletWay): string {
  const address = new URL('/omcCommonality/wallet/', location.origin);
  address.search = `${new URLSearchParams({
    ...(currency && { currencyType: currency, isMate: '0' }),
    fromFunction: from,
    from_function: from,
    fullScreen: '0',
    ...(half && { display_type: 'half', display_head: 'true', home_icon_type: 'wallet' }),
  })}`;
  return address.href;
}

/** Opens the wallet, and counts the coins again when it closes. */
export async function openWallet(way: WalletWay): Promise<void> {
  await openPage('webview', { url: walletPageLink(way) });
  await refreshCoinsQuietly();
}
