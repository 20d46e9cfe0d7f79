/*
 * Shows the balance in the currency of the chosen gift, lets the person pick a count and starts
 * the sending. Everything shown is worked out from the shared choice on each render, so another
 * gift, count or number of receivers changes the sum at once. The sending itself belongs to
 * onSend, whose answer decides whether the panel closes. Topping up closes the panel first and
 * then goes on by itself.
 */
import type { ComponentChildren } from 'preact';
import { useRef } from 'preact/hooks';
import { unaryCall } from '#core/rpc';
import { balances, coins, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet, walletPageLink, withPlace } from '#features/wallet/openWallet';
import { openWebPage } from '#features/web';
import { lookupMessage } from '#l10n';
import { GiftPayType } from '#proto/gift/enums_pb';
import { GiftType } from '#proto/gift/gift_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { usePress } from '#ui/press/press';
import { showAnchoredPopup } from '#ui/tell/anchoredPopup';
import { formatCoins } from '#ui/tell/compactNumber';
import type { Choice } from '../choice';

/** Opens where the service wants coins to be bought from here, or else the wallet. */
async function openRecharge(): Promise<void> {
  // A failed call counts as an answer without an address, so the wallet page opens instead and the
  // tap is not lost.
  const { url = '' } = await unaryCall(GiftSrv.method.getGiftDashboardTips, {}, { silent: true }).catch(() => ({ url: '' }));
  const page = url || walletPageLink({ from: 'recharge_room_giftboard', half: true });
  await openWebPage(withPlace(page, { from_function: '3', source: 'gift' }));
  // This waits until openWebPage has resolved, so that coins bought by then are in the balance.
  await refreshCoinsQuietly();
}

interface SendBarProps {
  choice: Choice;
  /** How many get as many each. */
  receivers?: number;
  /**
   * Keeps the list of counts from opening; the gift panel sets it while points are being
   * exchanged.
   */
  onlyOne?: boolean;
  /** Tells whether the panel has done its work. */
  onSend: () => Promise<'done' | 'stay'>;
  close: () => void;
  /** Stands where the button is, while a row of gifts is running */
  instead?: ComponentChildren;
}

/** What the person has, how many they give, and the button that gives them. */
export function SendBar({ choice, receivers = 1, onlyOne, onSend, close, instead }: SendBarProps) {
  // Until a gift is chosen this is undefined: the bar then shows coins, and the price comes to 0
  // and is hidden.
  const gift = choice.gift.value;
  const isCrystal = gift?.payType === GiftPayType.AMETHYST;
  const currency = isCrystal ? 'assets/channel/ico_crystal.webp' : 'assets/channel/ico_goldcoin.webp';
  // Rounding down keeps the bar from promising more than there is: 99.7 shows as 99.
  const balance = Math.floor(isCrystal ? balances.value.amethyst : coins.value);
  // A price of 10 with a count of 5 for 3 receivers makes 150, and without receivers it makes 0.
  // Owned gifts cost nothing here; the button shows how many leave the backpack instead, 5 for
  // each of 3 being "× 15". For one receiver that number is left out, since the count beside it
  // says the same.
  const price = choice.isOwned.value ? 0 : (gift?.price ?? 0) * choice.count.value * receivers;
  /** What is paid for shows it by its price. */
  const leaving = choice.isOwned.value && receivers > 1 ? choice.count.value * receivers : 0;
  // A fast answer can come between the two halves of a double tap.
  const { press, busy } = usePress(
    async () => {
      // An answer of 'stay' keeps the panel open, and so does a rejected promise, because close is
      // then never reached.
      if ((await onSend()) === 'done') close();
    },
    { throttle: true },
  );
  const topUp = () => {
    close();
    // Nothing here depends on the component, so the work goes on after the panel has closed.
    void (isCrystal ? openWallet({ currency: 'crystal', from: 'recharge_room_giftboard' }) : openRecharge());
  };
  return (
    <div class="flex min-h-15 items-center gap-1.5 px-4 @max-[260px]:flex-wrap">
      <Picture name={currency} class="size-4 shrink-0" />
      <output class="font-semibold text-base">{formatCoins(balance)}</output>
      <button type="button" class="pressable touch-target me-auto min-w-0 px-0.5 text-white/50 text-xs" onClick={topUp}>
        {/* The arrow gives way first. */}
        <span class="flex h-[1lh] flex-wrap gap-x-1 overflow-hidden">
          <span class="max-w-full truncate">{lookupMessage(isCrystal ? 'text_check' : 'present_recharge')}</span>
          <span class="rtl:-scale-x-100">&gt;</span>
        </span>
      </button>
      {instead ?? (
        <div class="flex h-8 shrink-0 rounded-full border border-[#F5D90A]">
          <CountPicker choice={choice} onlyOne={onlyOne} />
          <button
            type="button"
            aria-busy={busy}
            class="pressable touch-target flex min-w-16 items-center justify-center gap-1.5 rounded-e-full bg-gift px-3 font-semibold text-on-accent text-sm"
            onClick={press}
          >
            {lookupMessage(gift?.giftType === GiftType.GIFT_TYPE_SELF_OPEN ? 'present_box_open' : 'send')}
            {leaving > 0 && <bdi>× {leaving}</bdi>}
            {price > 0 && (
              <span class="flex items-center gap-0.5 text-xs">
                <Picture name={currency} class="size-3.5" />
                {formatCoins(price)}
              </span>
            )}
          </button>
        </div>
      )}
    </div>
  );
}

/** What each receiver gets, also while other gifts are looked at, and how many. */
function CountPicker({ choice, onlyOne }: { choice: Choice; onlyOne?: boolean }) {
  const button = useRef<HTMLButtonElement>(null);
  const picture = choice.gift.value?.imageUri;
  const counts = choice.counts.value;
  const choose = () => {
    // With fewer than two counts there is nothing to pick, so the tap does nothing.
    if (onlyOne || counts.length < 2) return;
    // The ref is filled by the time a tap can arrive, which is why it is read here and not during
    // render. The column is reversed: of 1, 10 and 50, the 1 stands at the bottom.
    showAnchoredPopup(
      button.current!,
      <div class="-my-1 flex w-15 flex-col-reverse divide-y divide-y-reverse divide-white/10">
        {counts.map((count) => (
          <button key={count} type="button" class="pressable h-8 text-sm text-white/90" onClick={() => choice.setCount(count)}>
            {count}
          </button>
        ))}
      </div>,
      { class: 'bg-deep text-white' },
    );
  };
  // The count is passed as a signal, not as its value, so Preact can update that text without
  // rendering the picker again.
  return (
    <button
      ref={button}
      type="button"
      aria-haspopup="menu"
      class="pressable touch-target flex min-w-12 items-center justify-center gap-0.75 px-2 text-sm"
      onClick={choose}
    >
      {picture && <NetworkImageView address={picture} fit="contain" class="size-5" />}
      <span class="sr-only">{lookupMessage('red_packet_quantity')}</span>
      {choice.count}
      <Picture name="assets/channel/ico_all_forward_s.webp" class="size-2 -rotate-90" />
    </button>
  );
}
