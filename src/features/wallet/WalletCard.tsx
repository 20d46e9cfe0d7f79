import { useEffect } from 'preact/hooks';
import { currentHomeTab } from '#core/pages/home';
import { lookupMessage } from '#l10n';
import { formatCoins, formatCompactNumber } from '#ui/compactNumber';
import { Picture } from '#ui/pictures/Picture';
import { SettingRow } from '#ui/rows';
import { balances, coins, refreshCoinsQuietly } from './balances';
import { openWallet } from './openWallet';

/** The coins and crystals that the person has, and the way to more. */
export function WalletCard() {
  const isShown = currentHomeTab.value === 'me';
  useEffect(() => {
    if (isShown) void refreshCoinsQuietly();
  }, [isShown]);
  return (
    <div class="shrink-0 overflow-hidden rounded-card-small bg-surface">
      <button
        type="button"
        class="pressable flex w-full items-center gap-3 bg-linear-to-r from-gold/30 to-gold/10 p-4 text-start rtl:bg-linear-to-l"
        onClick={() => void openWallet({ currency: 'goldCoin', from: 'me_goldcoin' })}
      >
        <Picture name="assets/channel/ico_goldcoin.webp" class="size-9 shrink-0" />
        <span class="min-w-0 flex-1">
          <span class="block text-ink-quiet text-xs">{lookupMessage('my_wallet')}</span>
          <span class="block truncate font-bold text-xl">{formatCoins(Math.floor(coins.value))}</span>
        </span>
        <span class="shrink-0 rounded-full bg-ink px-4 py-2 font-semibold text-surface text-xs">{lookupMessage('present_recharge')}</span>
      </button>
      <SettingRow
        icon={<Picture name="assets/championship/ic_game_crystal.webp" class="size-6 shrink-0" />}
        title={lookupMessage('crystal')}
        value={formatCompactNumber(balances.value.amethyst)}
        onTap={() => openWallet({ currency: 'crystal', from: 'me_crystal' })}
      />
    </div>
  );
}
