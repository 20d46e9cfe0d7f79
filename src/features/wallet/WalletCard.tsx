/*
 * Shows the wallet on the person's own tab and leads from there to the pages where coins are got
 * or spent. The amounts are read from the shared signals in `balances`, so a push or a payment
 * under way changes them without a new request. The card asks for fresh balances when its tab
 * comes into view, and the wallet and shop pages ask once more after they close. The banner on top
 * fetches its own address and does not hold up the rest.
 */
import { useEffect } from 'preact/hooks';
import { currentHomeTab } from '#core/pages/home';
import { unaryCall } from '#core/rpc';
import { openLink, openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { GoldenBeanApi } from '#proto/kesto/activity/golden_bean_pb';
import { SectionList, SettingRow } from '#ui/lists/rows';
import { useFetched } from '#ui/lists/useFetched';
import type { PictureName } from '#ui/pictures/names';
import { Picture } from '#ui/pictures/Picture';
import { formatCoins } from '#ui/tell/compactNumber';
import { balances, coins, refreshCoinsQuietly } from './balances';
import { openWallet } from './openWallet';

const icon = (name: PictureName) => <Picture name={name} class="size-6 shrink-0" />;
/** A page on which coins are spent */
const openShop = (path: string) => openWebPage(`/omcCommonality/${path}/?fullScreen=0`).then(refreshCoinsQuietly);

/** The coins and crystals that the person has, what they have earned from others, how to get more, and what to spend them on. */
export function WalletCard() {
  const isShown = currentHomeTab.value === 'me';
  // The effect hangs on the boolean and not on the tab's name: moving between two other tabs asks
  // for nothing, while each return to this one asks again.
  useEffect(() => {
    // The quiet form logs a failure and leaves the last known amounts standing, so nothing has to
    // be caught here.
    if (isShown) void refreshCoinsQuietly();
  }, [isShown]);
  // Coins are not taken from here but from `coins`, which already leaves out what is being paid.
  // They may have a fraction, as the service counts in hundredths: 12345 becomes 123.45 and is
  // shown as 123. Blue diamonds get a row only above zero, crystals also at zero.
  const { amethyst, blueDiamonds } = balances.value;
  return (
    <SectionList class="shrink-0 overflow-hidden rounded-card-small">
      <EarnBanner />
      <button
        type="button"
        class="pressable flex w-full items-center gap-3 p-4 text-start"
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
        icon={icon('assets/championship/ic_game_crystal.webp')}
        title={lookupMessage('crystal')}
        value={formatCoins(amethyst)}
        onTap={() => openWallet({ currency: 'crystal', from: 'me_crystal' })}
      />
      {blueDiamonds > 0 && (
        <SettingRow
          icon={icon('assets/ladder_players/ico_diamond_blue.webp')}
          title={lookupMessage('ladder_blue_diamond')}
          value={formatCoins(blueDiamonds)}
          onTap={() => openWallet({ currency: 'diamond', from: 'me_diamond' })}
        />
      )}
      <SettingRow icon={icon('assets/home/ic_store.webp')} title={lookupMessage('my_store')} onTap={() => openShop('store')} />
      <SettingRow icon={icon('assets/home/ic_decoration.webp')} title={lookupMessage('my_decoration')} onTap={() => openShop('package')} />
    </SectionList>
  );
}

/** The way to what one gets for nothing, where the service has such a page. */
function EarnBanner() {
  // Until an address has come, or when it is empty, there is no row at all, so the card never
  // shows a banner that leads nowhere.
  const page = useFetched(() => unaryCall(GoldenBeanApi.method.getOnlineGoldenBeanWidget, {}, { silent: true }))?.earnH5Url;
  if (!page) return null;
  return (
    <SettingRow
      icon={
        <span class="thing-in-light grid size-9 shrink-0 place-items-center rounded-chip bg-linear-to-r from-[#FF8A98] to-[#FF4355] rtl:bg-linear-to-l">
          <Picture name="assets/my/profile_home_earn_ic.png" class="size-7" />
        </span>
      }
      title={lookupMessage('profile_home_tab_earn_title')}
      onTap={() => openLink(page)}
    />
  );
}
