/*
 * Shows a strip for the first waiting order, with a ring and a text that run down together, and
 * the running quick order below it. The waiting ids lead to the order, and the order's deadline
 * drives the countdown; a tap opens its detail page.
 */
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { Picture } from '#ui/pictures/Picture';
import { TapGuard } from '#ui/press/TapGuard';
import { ProgressRing } from '#ui/tell/ProgressRing';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { RunningQuickOrder } from '../quickOrder/RunningQuickOrder';
import { type CompanionOrder, isBuyer, orderOf, otherSide } from './order';
import { waitingOrderIds } from './waitingOrderIds';

/** Says at home how long an order can still be paid, or accepted. */
export default function OrderReminder() {
  // Only the first id is used, so further orders wait until it leaves the list. With an empty list
  // both values are undefined and no strip is drawn.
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
  // The hook must run before the early return, as hooks need the same order at each render. At
  // zero the strip disappears by itself.
  const seconds = useSecondsLeft(order.until);
  if (!seconds) return null;
  // 125 seconds become 2 minutes and 5 seconds.
  const time = lookupMessage('order_left_time_left_minutes', { minutes: Math.floor(seconds / 60), seconds: seconds % 60 });
  const { uid, name } = otherSide(order);
  /** Since when it waits, for the ring that runs out */
  const since = Number(order.paidAt || order.createAt);
  // The deadline is in milliseconds but the start is in seconds, hence the division by 1000. With
  // 900 seconds between them and 225 left, the ring is at 0.25. The cap at 1 covers a device clock
  // that runs behind, where more time seems left than there ever was. An order without a payment
  // time counts from its creation.
  return (
    <TapGuard
      class="relative mx-4 my-2 flex min-h-14 w-[calc(100%-32px)] shrink-0 items-center gap-3 rounded-card-small bg-white/10 px-3 py-2 text-start text-white text-xs"
      onTap={() => void openPage('orderDetail', { orderId: order.orderId })}
    >
      <ProgressRing part={Math.min(1, seconds / (order.until / 1000 - since))} class="size-11 text-gold">
        <AvatarImage uid={uid} size={36} class="rounded-full" />
      </ProgressRing>
      <span class="min-w-0 flex-1">
        <span class="block truncate font-semibold text-sm">
          {order.skillSnapshot?.skillLocalizedName} · <bdi>{name}</bdi>
        </span>
        {lookupMessage(isBuyer(order) ? 'order_detail_desc_need_pay_user' : 'order_detail_desc_need_accept_companion', { time })}
      </span>
      <Picture name="assets/my/ic_arrow_gray_normal_bright.webp" class="size-4 shrink-0" />
    </TapGuard>
  );
}
