import { useState } from 'preact/hooks';
import { clockText } from '#core/clock';
import { secondsUntil } from '#core/countdown';
import { onThisClock } from '#core/serverClock';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import type { Call } from './call';

/** So many seconds before the coins end, the payer is asked for more. */
const SOON_S = 60;

/** Of a paid call: how long the coins last, for both; and what it has brought, for the one who is paid. */
export function CallMoney({ call }: { call: Call }) {
  const [left] = useState(() => secondsUntil(() => onThisClock(Number(call.info.value.paidUntil) * 1000), call.scope));
  if (!call.price || !call.info.value.paidUntil) return null;
  return (
    <p class="flex min-h-6 items-center justify-center gap-2 text-white text-xs">
      {!call.isPaying && <Earned call={call} />}
      <span class={`tabular-nums ${left.value <= SOON_S ? 'font-semibold text-gold' : ''}`}>
        {lookupMessage('call_time_left', { time: clockText(left.value) })}
      </span>
      {call.isPaying && (
        <button
          type="button"
          class="pressable touch-target relative rounded-full bg-white/20 px-3 py-0.5 font-semibold"
          onClick={() => void openWallet({ currency: 'goldCoin', from: 'call', half: true })}
        >
          {lookupMessage('am_fix_translation_303')}
        </button>
      )}
    </p>
  );
}

const Earned = ({ call }: { call: Call }) => (
  <span class="inline-flex items-center gap-1">
    {lookupMessage('pay_call_earn')} {String(call.info.value.diamondFen / 100n)}
    <Picture name="assets/ladder_players/ico_diamond_blue.webp" class="size-4" />
  </span>
);
