/*
 * Shows a bubble about the extra that comes with buying coins, in one of three forms or not at
 * all. On mount it asks the server to make an offer for this companion and then refreshes the
 * shared top-up offers, from which the bubble is drawn. A first top-up goes before a limited one,
 * and whether time is still running decides between the two forms of the first.
 */
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { openWallet, withPlace } from '#features/wallet/openWallet';
import { refreshTopUpOffers, topUpOffers } from '#features/wallet/topUpOffers';
import { lookupMessage } from '#l10n';
import { LimitedTopUp } from '#proto/limitedtopup/limitedtopup_pb';
import { MarkupView } from '#ui/markup/MarkupView';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { TimeLeft } from '#ui/tell/TimeLeft';

/**
 * Used both as the tap of the limited offer and as the way out when a first top-up has no page
 * address.
 */
const toWallet = () => openWallet({ from: 'playmate_order' });

/** Tells whoever is short of coins what comes on top when they buy some now. */
export function RechargeBonusTips({ companionUid: gameAccompanyUid }: { companionUid: bigint }) {
  // The order matters: the offers are fetched again only after the server has answered, so that a
  // package it has just made is among them. A failure is logged and swallowed before that, so the
  // refresh runs either way. The request goes out once per mount, for the companion given at that
  // time.
  useEffect(() => {
    unaryCall(LimitedTopUp.method.tryCreatePackageForGameAccompanyOrder, { gameAccompanyUid }, { silent: true })
      .catch((error) => logWarn('order_confirm_page', 'no offer is made', error))
      .finally(refreshTopUpOffers);
  }, []);
  const { firstTopUp, limitedTopUp, until } = topUpOffers.value;
  const seconds = useSecondsLeft(until);
  const address = firstTopUp?.gameAccompanyOrderUrl;
  // A first top-up with time left shows the countdown. Its tap opens the offer's own page, or the
  // wallet if there is no address.
  if (firstTopUp && seconds) {
    return (
      <Bubble
        colours="from-[#FF4D20] to-[#FFD88A]"
        pointer="#FFD98A"
        onTap={() => (address ? openPage('webview', { url: address }) : toWallet())}
      >
        <Picture name="assets/recharge/ic_recharge_gift.webp" class="size-12 shrink-0" />
        <span class="flex w-47.5 flex-col gap-2">
          <MarkupView html={lookupMessage('playmate_order_tips_composite_desc')} class="font-bold text-white text-xs" />
          <Limit seconds={seconds} />
        </span>
      </Bubble>
    );
  }
  // The same offer without a running time shows the server's own text in place of the countdown.
  // Here a tap without an address does nothing.
  if (firstTopUp) {
    return (
      <Bubble
        colours="from-[#FF4D20] to-[#FFD88A]"
        pointer="#FFD98A"
        onTap={() => address && openPage('webview', { url: withPlace(address, { from_function: '9' }) })}
      >
        <Picture name="assets/recharge/ic_recharge_gift.webp" class="size-12 shrink-0" />
        <span class="max-w-50 font-semibold text-xs">{firstTopUp.gameAccompanyOrderTips?.value}</span>
      </Bubble>
    );
  }
  // No first top-up is left at this point, so without remaining time there is nothing to tell.
  // Past this line a limited offer is still running.
  if (!seconds) return null;
  return (
    <Bubble colours="from-[#FF49DF] to-[#FF5B88]" pointer="#FF5C8A" onTap={toWallet}>
      <Picture name="assets/recharge/ic_recharge_chest.webp" class="h-9 w-12.5 shrink-0" />
      <span class="flex flex-col gap-1">
        <span class="flex items-center gap-1 font-semibold text-xs">
          {lookupMessage('playmate_order_tips_limited_desc')}
          <Picture name="assets/ladder_players/ico_diamond.webp" class="size-3.5" />
          <b class="text-gift">{limitedTopUp?.package?.description?.packageValue}!</b>
        </span>
        <Limit seconds={seconds} />
      </span>
    </Bubble>
  );
}

/**
 * The colours are gradient classes and have to be written out whole by the caller, because
 * Tailwind finds class names by scanning the source. The pointer is a plain CSS colour, set as a
 * style, and should match the gradient's lighter or upper end that it touches.
 */
interface BubbleProps {
  colours: string;
  pointer: string;
  onTap: () => unknown;
  children: ComponentChildren;
}

/**
 * The small span is a box clipped to a triangle that sticks out above the top edge, which is why
 * the bubble itself must be positioned relative.
 */
const Bubble = ({ colours, pointer, onTap, children }: BubbleProps) => (
  <TapGuard
    class={`relative mb-2 flex min-h-15 items-center gap-2 rounded-card bg-linear-to-b px-3 py-2 text-white ${colours}`}
    onTap={() => void onTap()}
  >
    <span
      class="absolute inset-s-6 -top-2 h-2 w-3 [clip-path:polygon(50%_0,100%_100%,0_100%)]"
      style={{ background: pointer }}
      aria-hidden="true"
    />
    {children}
  </TapGuard>
);

/** "LIMITED TIME 01 : 02 : 05" */
function Limit({ seconds }: { seconds: number }) {
  return (
    <span class="flex items-center gap-1 font-semibold text-2xs">
      <span class="text-white/80">{lookupMessage('playmate_order_tips_limited_second_desc')}</span>
      <TimeLeft seconds={seconds} boxClass="bg-white text-[#FF5C33]" />
    </span>
  );
}
