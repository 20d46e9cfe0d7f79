import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { RunningQuickOrder } from '../quickOrder/RunningQuickOrder';
import { type CompanionOrder, isBuyer, orderOf, otherSide } from './order';
import { waitingOrderIds } from './waitingOrderIds';

/** Says at home how long an order can still be paid, or accepted. */
export default function OrderReminder() {
  const [orderId] = waitingOrderIds.value;
  const order = orderId && orderOf(orderId).value;
  return (
    <>
      {order && <Reminder key={order.orderId} order={order} />}
      <RunningQuickOrder />
    </>
  );
}

function Reminder({ order }: { order: CompanionOrder }) {
  const seconds = useSecondsLeft(order.until);
  if (!seconds) return null;
  const time = lookupMessage('order_left_time_left_minutes', { minutes: Math.floor(seconds / 60), seconds: seconds % 60 });
  return (
    <TapGuard
      class="relative mx-4 my-2 min-h-11 shrink-0 rounded-card-small bg-gold px-3 py-2 text-center! text-night text-xs"
      onTap={() => void openPage('orderDetail', { orderId: order.orderId })}
    >
      <span class="block truncate font-semibold">
        {order.skillSnapshot?.skillLocalizedName} · <bdi>{otherSide(order).name}</bdi>
      </span>
      {lookupMessage(isBuyer(order) ? 'order_detail_desc_need_pay_user' : 'order_detail_desc_need_accept_companion', { time })}
    </TapGuard>
  );
}
