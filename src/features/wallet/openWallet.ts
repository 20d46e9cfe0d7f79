import { serviceUrl } from '#core/rpc/endpoints';
import { openWebPage } from '#features/web';
import { refreshCoinsQuietly } from './balances';

export interface WalletWay {
  currency?: 'goldCoin' | 'crystal' | 'diamond';
  /** Which place of the app led there. */
  from?: string;
  /** What the person was about to pay for. */
  source?: string;
  /** It is about paying a game companion. */
  isMate?: boolean;
  /** Comes as a sheet over what the person was doing. */
  half?: boolean;
  /** The person left a purchase half-way before. */
  isAborted?: boolean;
}

/** The address of the wallet, a web page of the service. */
export function walletPageLink({ currency, from, source, isMate = false, half, isAborted }: WalletWay = {}): string {
  const query = new URLSearchParams({
    ...(currency && { currencyType: currency, isMate: isMate ? '1' : '0' }),
    ...(from && { fromFunction: from, from_function: from }),
    ...(source && { source_type: source }),
    fullScreen: '0',
    ...(half && { display_type: 'half', display_head: 'true', home_icon_type: 'wallet' }),
    ...(isAborted && { recharge_abort: 'true' }),
  });
  return serviceUrl(`/omcCommonality/wallet/?${query}`);
}

/** Opens the wallet, and counts the coins again when it closes. */
export async function openWallet(way: WalletWay): Promise<void> {
  await openWebPage(walletPageLink(way));
  await refreshCoinsQuietly();
}
