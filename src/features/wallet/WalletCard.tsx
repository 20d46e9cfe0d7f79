import { useEffect } from 'preact/hooks';
import { currentHomeTab } from '#core/pages/home';
import { lookupMessage } from '#l10n';
import { formatCoins } from '#ui/compactNumber';
import { Picture } from '#ui/pictures/Picture';
import { coins, refreshCoinsQuietly } from './balances';
import { openWallet } from './openWallet';

/** The coins that the person has, and the way to more. */
export function WalletCard() {
  const isShown = currentHomeTab.value === 'me';
  useEffect(() => {
    if (isShown) void refreshCoinsQuietly();
  }, [isShown]);
  return (
    <button
      type="button"
      class="pressable flex shrink-0 items-center gap-3 rounded-card-small bg-linear-to-r from-gold/30 to-gold/10 bg-surface p-4 text-start rtl:bg-linear-to-l"
      onClick={() => void openWallet({ currency: 'goldCoin', from: 'me_goldcoin' })}
    >
      <Picture name="assets/channel/ico_goldcoin.webp" class="size-9 shrink-0" />
      <span class="min-w-0 flex-1">
        <span class="block text-ink-quiet text-xs">{lookupMessage('my_wallet')}</span>
        <span class="block truncate font-bold text-xl">{formatCoins(Math.floor(coins.value))}</span>
      </span>
      <span class="shrink-0 rounded-full bg-ink px-4 py-2 font-semibold text-surface text-xs">{lookupMessage('present_recharge')}</span>
    </button>
  );
}
