import { useSignal, useSignalEffect } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { logWarn } from '#core/log';
import { openPage, topPage } from '#core/pages';
import { unaryCall } from '#core/rpc';
import { userSettingSet } from '#core/store/userSettings';
import { lookupMessage } from '#l10n';
import { FlashOrderService } from '#proto/gameaccompany/flashorder/flashorder_pb';
import { showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { RUNNING } from '../orders/waitingOrderIds';
import { countdownText } from './quickOrder';

interface Running {
  orderId: string;
  since: number;
  until: number;
}

async function runningOrder(): Promise<Running | undefined> {
  const { matchingFlashOrder } = await unaryCall(FlashOrderService.method.getFlashOrderPage, {}, { silent: true });
  const { order, expireIn } = matchingFlashOrder ?? {};
  if (!order) return undefined;
  const until = Date.now() + Number(expireIn?.seconds ?? 0n) * 1000;
  const lengthMs = Number((order.expireAt?.seconds ?? 0n) - (order.createAt?.seconds ?? 0n)) * 1000;
  return { orderId: order.orderId, since: until - lengthMs, until };
}

/** Asks all companions at once, from within a room; while they are asked it tells for how long, and can end it. */
export default function QuickConvene() {
  const running = useSignal<Running | undefined>(undefined);
  const now = useSignal(Date.now());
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
  const until = running.value?.until;
  useEffect(() => {
    if (!until) return undefined;
    const timer = setInterval(() => {
      now.value = Date.now();
      if (now.value >= until) running.value = undefined;
    }, 1000);
    return () => clearInterval(timer);
  }, [until]);

  const end = ({ orderId }: Running) =>
    showTwoButtonDialog({
      message: lookupMessage('channel_flash_order_cannel_confrim_content'),
      async onConfirm() {
        await unaryCall(FlashOrderService.method.cancelOrder, { orderId });
        running.value = undefined;
        userSettingSet(RUNNING, '');
      },
    });
  const order = running.value;
  const time = order && countdownText(Math.max(0, Math.floor((Math.max(now.value, Date.now()) - order.since) / 1000)));
  return (
    <TapGuard
      onTap={() => (order ? end(order) : openPage('flashOrderMatch'))}
      class="touch-target flex min-h-6 shrink-0 items-center gap-1 rounded-full border border-[#8897B8] bg-linear-to-r from-[#455884] to-[#2B3856] pe-2 ps-0.5 font-bold text-2xs text-white italic"
    >
      <Picture name="assets/ladder_players/ic_flash.webp" class="size-5" />
      {time ? lookupMessage('channel_flash_order_matching_button', { time }) : lookupMessage('channel_flash_order_match_button')}
      {order && <Picture name="assets/channel/general_close_2.webp" class="size-3" />}
    </TapGuard>
  );
}
