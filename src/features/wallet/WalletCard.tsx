import { useEffect } from 'preact/hooks';
import { currentHomeTab } from '#core/pages/home';
import { lookupMessage } from '#l10n';
import { formatCoins } from '#ui/compactNumber';
import { Picture } from '#ui/pictures/Picture';
import { SectionList, SettingRow } from '#ui/rows';
import { balances, coins, refreshCoinsQuietly } from './balances';
import { openWallet } from './openWallet';

/** The coins and crystals that the person has, what they have earned from others, and the way to all of it. */
export function WalletCard() {
  const isShown = currentHomeTab.value === 'me';
  useEffect(() => {
    if (isShown) void refreshCoinsQuietly();
  }, [isShown]);
  const { amethyst, blueDiamonds } = balances.value;
  return (
    <SectionList class="shrink-0 overflow-hidden rounded-card-small">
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
        value={formatCoins(amethyst)}
        onTap={() => openWallet({ currency: 'crystal', from: 'me_crystal' })}
      />
      {blueDiamonds > 0 && (
        <SettingRow
          icon={<Picture name="assets/ladder_players/ico_diamond_blue.webp" class="size-6 shrink-0" />}
          title={lookupMessage('ladder_blue_diamond')}
          value={formatCoins(blueDiamonds)}
          onTap={() => openWallet({ currency: 'diamond', from: 'me_diamond' })}
        />
      )}
    </SectionList>
  );
}
