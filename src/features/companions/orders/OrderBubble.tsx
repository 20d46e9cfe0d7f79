import { openPages, topPage } from '#core/pages';
import { isReading, userPeer } from '#features/chat';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CountBadge } from '#ui/tell/badges';
import { NEW_ORDERS, ordersToAccept, showNewOrders } from './NewOrders';

/** At the edge of all pages: orders still wait for their companion. */
export function OrderBubble() {
  // The conversation with a customer shows their orders itself, and so does the list of all.
  const { length } = ordersToAccept().filter(({ uid }) => !isReading(userPeer(uid)));
  if (!length || openPages.value.some(({ name }) => name === NEW_ORDERS) || topPage.value?.name === 'orderList') return null;
  return (
    <button
      type="button"
      aria-label={lookupMessage('ladder_order_has_new_order')}
      class="pressable fixed inset-e-0 top-31.5 z-10 grid h-12 w-15 place-items-center rounded-s-full bg-[#1D2D46]/90 shadow-float ring-1 ring-white/30"
      onClick={() => void showNewOrders()}
    >
      <Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6 brightness-0 invert" />
      <CountBadge count={length} class="absolute inset-e-1 top-0" />
    </button>
  );
}
