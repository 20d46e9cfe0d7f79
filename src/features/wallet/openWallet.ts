import { serviceUrl } from '#core/rpc/serviceUrl';
import { openWebPage } from '#features/web';
import { refreshCoinsQuietly } from './balances';

export interface WalletWay {
  currency?: 'goldCoin' | 'crystal' | 'diamond';
  /** Which place of the app led there. */
  from?: string;
  /** What the person was about to pay for. */
  source?: string;
  /** Comes as a sheet over what the person was doing. */
  half?: boolean;
}

/** The address of the wallet, a web page of the service. */
export function walletPageLink({ currency, from, source, half }: WalletWay = {}): string {
  const query = new URLSearchParams({
    // Diamonds are what playmates earn.
    ...(currency && { currencyType: currency, isMate: currency === 'diamond' ? '1' : '0' }),
    ...(from && { fromFunction: from, from_function: from }),
    ...(source && { source_type: source }),
    fullScreen: '0',
    ...(half && { display_type: 'half', display_head: 'true', home_icon_type: 'wallet' }),
  });
  return serviceUrl(`/omcCommonality/wallet/?${query}`);
}

/** An address that the service gave, and in it which place of the app led there. */
export function withPlace(address: string, place: Readonly<Record<string, string>>): string {
  const url = new URL(address, serviceUrl('/'));
  for (const [name, value] of Object.entries(place)) url.searchParams.set(name, value);
  return url.href;
}

/** Opens the wallet, and counts the coins again when it closes. */
export async function openWallet(way: WalletWay): Promise<void> {
  await openWebPage(walletPageLink(way));
  await refreshCoinsQuietly();
}
