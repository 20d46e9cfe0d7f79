import { useEffect } from 'preact/hooks';
import { openPage, topPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { TimeLeft } from '#ui/tell/TimeLeft';
import { coins } from './balances';
import { withPlace } from './openWallet';
import { refreshTopUpOffers, topUpOffers } from './topUpOffers';

/** Floats over a page while there is more for one's money, and counts the time until that ends. */
export function TopUpEntry({ place }: { place: string }) {
  // Home stays built: what was bought meanwhile, or on another page, changes what there is.
  const isInView = topPage.value?.name !== 'webview';
  useEffect(() => void (isInView && refreshTopUpOffers()), [isInView, coins.value]);
  const { firstTopUp, limitedTopUp, until } = topUpOffers.value;
  const seconds = useSecondsLeft(until);
  if (!seconds) return null;
  const address = (firstTopUp ?? limitedTopUp)?.tabUrl;
  return (
    <TapGuard
      class="absolute inset-e-2 bottom-20 flex w-14 flex-col items-center text-white"
      onTap={() => address && openPage('webview', { url: withPlace(address, { source: place }) })}
    >
      <span class="sr-only">{lookupMessage('present_recharge')}</span>
      {firstTopUp ? (
        <Picture name="assets/recharge/ic_home_active_first_recharge_28.webp" class="size-14" />
      ) : (
        <Picture name="assets/recharge/ic_recharge_chest.webp" class="-mb-3 size-14" />
      )}
      <span class="relative grid h-4 w-13 place-items-center rounded bg-gradient-warm deepened">
        <TimeLeft seconds={seconds} boxClass="bg-white/30" />
      </span>
    </TapGuard>
  );
}
