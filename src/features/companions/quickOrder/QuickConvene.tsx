/*
 * Puts a button in a room that starts a quick order or, while one runs, counts its time and offers
 * to end it. The server is asked whether one runs whenever the room page comes on top; the answer
 * is held in one signal, from which label, tap and countdown follow.
 */
import { useSignal, useSignalEffect } from '@preact/signals';
import { logWarn } from '#core/log';
import { openPage, topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { lookupMessage } from '#l10n';
import { FlashOrderService } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { countdownText } from './quickOrder';
import { keepRunningId } from './runningId';

interface Running {
  orderId: string;
  /** How long companions are asked, in seconds */
  length: number;
  /**
   * In milliseconds on this device's clock, unlike length.
   */
  until: number;
}

async function runningOrder(): Promise<Running | undefined> {
  const { matchingFlashOrder } = await unaryCall(FlashOrderService.method.getFlashOrderPage, {}, { silent: true });
  const { order, expireIn } = matchingFlashOrder ?? {};
  if (!order) return undefined;
  const length = Number((order.expireAt?.seconds ?? 0n) - (order.createAt?.seconds ?? 0n));
  // The end is reckoned from the time remaining, so a device clock that differs from the server's
  // does no harm: 45 seconds left means now plus 45000.
  return { orderId: order.orderId, length, until: Date.now() + Number(expireIn?.seconds ?? 0n) * 1000 };
}

/** Asks all companions at once, from within a room; while they are asked it tells for how long, and can end it. */
export default function QuickConvene() {
  const running = useSignal<Running | undefined>(undefined);
  const refresh = () =>
    runningOrder().then(
      (found) => {
        running.value = found;
      },
      (error) => logWarn('quick_order', 'whether one runs is not known', error),
    );
  useSignalEffect(() => {
    // Who comes back may have begun one, or have found somebody.
    if (topPage.value?.name === 'channel_live') void refresh();
  });
  const end = ({ orderId }: Running) =>
    showTwoButtonDialog({
      message: lookupMessage('channel_flash_order_cannel_confrim_content'),
      // Cancelling comes first; if it fails, the order goes on being shown as running.
      async onConfirm() {
        await unaryCall(FlashOrderService.method.cancelOrder, { orderId });
        running.value = undefined;
        keepRunningId('');
      },
    });
  const secondsLeft = useSecondsLeft(running.value?.until ?? 0);
  // At zero seconds the button offers a new order again without asking the server. Until then it
  // shows time passed, not time left: with a length of 120 and 45 left, that is 75 seconds.
  const order = secondsLeft ? running.value : undefined;
  return (
    <TapGuard
      onTap={() => (order ? end(order) : openPage('flashOrderMatch'))}
      class="touch-target flex min-h-6 shrink-0 items-center gap-1 rounded-full border border-[#8897B8] bg-linear-to-r from-[#455884] to-[#2B3856] pe-2 ps-0.5 font-bold text-2xs text-white italic"
    >
      <Picture name="assets/ladder_players/ic_flash.webp" class="size-5" />
      {order
        ? lookupMessage('channel_flash_order_matching_button', { time: countdownText(order.length - secondsLeft) })
        : lookupMessage('channel_flash_order_match_button')}
      {order && <Picture name="assets/channel/general_close_2.webp" class="size-3" />}
    </TapGuard>
  );
}
