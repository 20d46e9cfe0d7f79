/*
 * Draws what a call costs and brings while it lasts: the remaining time, the warning before the
 * coins end, and the list of rewards. The components read `call.info` and `call.timeTips`, which
 * pushes from the service change, and draw again when these signals do. Which side sees what
 * follows from `call.price` and `call.isPaying`; without a price, the caller is the one rewarded.
 * The time line and the warning share one way to top up.
 */
import { useState } from 'preact/hooks';
import { clockText } from '#core/clock';
import { secondsUntil } from '#core/countdown';
import { onThisClock } from '#core/serverClock';
import { currentUserId } from '#core/session';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { formatIgnoringPound } from '#l10n/serverText';
import type { OrderRewardItem } from '#proto/messenger/ovorecommend/ovorecommend_pb';
import { NetworkImageView } from '#ui/pictures/NetworkImageView';
import { Picture } from '#ui/pictures/Picture';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import type { Call } from './call';

/** So many seconds before the coins end, the payer is asked for more. */
const SOON_S = 60;

/** Of a paid call: how long the coins last, for both; and what it has brought, for the one who is paid. */
export function CallMoney({ call }: { call: Call }) {
  // The initializer runs once per mount, so there is one countdown, tied to the call's scope. It
  // gets a function instead of a fixed time, so that a later `paidUntil` can be read. `paidUntil`
  // counts seconds, hence the factor 1000.
  const [left] = useState(() => secondsUntil(() => onThisClock(Number(call.info.value.paidUntil) * 1000), call.scope));
  // Hooks have to run on every render, so this return comes after `useState`. A `paidUntil` of 0
  // means there is no time to show.
  if (!call.price || !call.info.value.paidUntil) return null;
  return (
    <p class="flex min-h-6 items-center justify-center gap-2 text-white text-xs">
      {!call.isPaying && <Earned call={call} />}
      <span class={`tabular-nums ${left.value <= SOON_S ? 'font-semibold text-gold' : ''}`}>
        {lookupMessage('call_time_left', { time: clockText(left.value) })}
      </span>
      {call.isPaying && <TopUp />}
    </p>
  );
}

/** Warns the payer before the coins end. Only closing it hides it. */
export function CallTimeTips({ call }: { call: Call }) {
  const text = formatIgnoringPound(call.timeTips.value);
  if (!text) return null;
  return (
    <div
      role="status"
      class="relative mx-auto flex w-55 max-w-full flex-col items-start gap-2 rounded-card bg-gradient-deep p-4 text-white shadow-float"
    >
      <CompactIconButton
        label={lookupMessage('cancel')}
        class="absolute! inset-e-2 top-2"
        onPress={() => {
          // This clears the signal on the call, not a state of this box, so the next warning from
          // the service shows it again.
          call.timeTips.value = undefined;
        }}
      >
        <Picture name="assets/video_1v1/video_1v1_page_charge_time_close_btn.png" class="size-4.5" />
      </CompactIconButton>
      <p class="line-clamp-3 pe-5 font-semibold text-sm">{text}</p>
      <TopUp />
    </div>
  );
}

export const topUp = (): Promise<void> => openWallet({ currency: 'goldCoin', from: 'call', half: true });

const TopUp = () => (
  <button
    type="button"
    class="pressable touch-target rounded-full bg-white/20 px-3 py-0.5 font-semibold text-xs"
    onClick={() => void topUp()}
  >
    {lookupMessage('present_recharge')}
  </button>
);

/** Tells who is paid in a video call, or promised a gift for it, what it brings. */
export function RewardPanel({ call }: { call: Call }) {
  const { rewardTips, diamondFen, reward: gift, inviteUser } = call.info.value;
  // The gift is for who has called.
  const isForOther = call.price ? call.isPaying : inviteUser?.user?.uid !== currentUserId.value;
  // With a price, the payer sees nothing here. With a price of 0, the panel is hidden from whoever
  // isn't `inviteUser`, and the caller sees it. Without `rewardTips` it stays hidden, even if a
  // gift is set.
  if (!rewardTips.length || isForOther) return null;
  return (
    <dl class="-ms-4 flex w-28 flex-col gap-1 rounded-e-card-small bg-black/80 p-2 text-center text-2xs text-white/80">
      <dt>{lookupMessage('am_fix_translation_299')}</dt>
      {rewardTips.map(({ localizableString, reward }) => (
        <dd key={localizableString?.id} class="flex items-center justify-between gap-1 text-white">
          <span class="text-start leading-tight">{formatIgnoringPound(localizableString)}</span>
          {reward && <Reward reward={reward} />}
        </dd>
      ))}
      {(call.price > 0 || gift) && <dt class="mt-1">{lookupMessage('am_fix_translation_300')}</dt>}
      {gift && (
        <dd class="flex justify-center">
          <Reward reward={gift} />
        </dd>
      )}
      {call.price > 0 && (
        <dd class="flex justify-center">
          <Diamonds amount={diamondFen / 100n} />
        </dd>
      )}
    </dl>
  );
}

/** A gift, or else blue diamonds */
export const Reward = ({ reward: { img, amount } }: { reward: OrderRewardItem }) =>
  img ? (
    <span class="inline-flex shrink-0 items-center gap-0.5 font-semibold text-gold">
      <NetworkImageView address={img} fit="contain" class="size-6" />x{String(amount)}
    </span>
  ) : (
    <Diamonds amount={amount} />
  );

/**
 * Draws the amount as it is, so whoever holds a `diamondFen` has to divide it by 100 first.
 */
const Diamonds = ({ amount }: { amount: bigint }) => (
  <span class="inline-flex items-center gap-0.5 font-semibold text-gold">
    <Picture name="assets/ladder_players/ico_diamond_blue.webp" class="size-3" />
    {String(amount)}
  </span>
);

/**
 * The bigint division drops the rest: a `diamondFen` of 250 shows as 2, and 99 as 0.
 */
const Earned = ({ call }: { call: Call }) => (
  <span class="inline-flex items-center gap-1">
    {lookupMessage('pay_call_earn')} {String(call.info.value.diamondFen / 100n)}
    <Picture name="assets/ladder_players/ico_diamond_blue.webp" class="size-4" />
  </span>
);
