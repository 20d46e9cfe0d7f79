/*
 * Shows a bar with a countdown on the main page while a quick order is still matching, and opens
 * the order's page on a tap. The device only remembers an id, so each time the main page comes to
 * the top the server is asked whether that order still runs. The answer becomes a deadline in
 * `until`, from which the seconds are counted.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { clockText } from '#core/clock';
import { logWarn } from '#core/log';
import { openPage, topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { FlashOrderMatchStatus, FlashOrderService } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { keepRunningId, runningId } from './runningId';

/** Says at home that companions are still being asked, also after the app was closed. */
export function RunningQuickOrder() {
  // The deadline in milliseconds since the epoch; 0 means that no order runs and hides the bar.
  const until = useSignal(0);
  async function look() {
    const orderId = runningId();
    if (!orderId) {
      until.value = 0;
      return;
    }
    const { matchingFlashOrder: match } = await unaryCall(FlashOrderService.method.getFlashOrderMatch, { orderId }, { silent: true });
    const runs = match?.order?.status === FlashOrderMatchStatus.FLASH_ORDER_MATCH_STATUS_MATCHING;
    // Forgetting an order that has ended spares the request on the next visit to the main page.
    if (!runs) keepRunningId('');
    // The server gives a remaining time, which is turned into a moment on this device's clock: 120
    // seconds left becomes now plus 120000.
    until.value = runs ? Date.now() + Number(match.expireIn?.seconds ?? 0n) * 1000 : 0;
  }
  useSignalEffect(() => {
    // Reading `topPage.value` here makes the effect run again on each page change. If the request
    // fails, the id and the deadline stay as they were, and the next return to the main page tries
    // again.
    if (topPage.value?.name === 'main') void look().catch((error) => logWarn('quick_order', 'whether one runs is not known', error));
  });
  const seconds = useSecondsLeft(until.value);
  if (!seconds) return null;
  return (
    <TapGuard
      class="relative mx-4 my-2 min-h-11 shrink-0 rounded-card-small bg-gold px-3 py-2 text-center! text-night text-xs"
      onTap={() => void openPage('flashOrderMatch')}
    >
      {lookupMessage('flash_order_match_page_title')} · <span class="font-semibold tabular-nums">{clockText(seconds)}</span>
    </TapGuard>
  );
}
