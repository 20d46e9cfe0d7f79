import { signal } from '@preact/signals';
import { useRef } from 'preact/hooks';
import { openPages, topPage } from '#core/pages';
import { isReading, userPeer } from '#features/chat';
import { lookupMessage } from '#l10n';
import { Picture } from '#ui/pictures/Picture';
import { CountBadge } from '#ui/tell/badges';
import { NEW_ORDERS, ordersToAccept, showNewOrders } from './NewOrders';

/** Pixels from where the press began: less is a tap. */
const DRAG_FROM = 8;
const [HIGHEST, LOWEST] = [50, 150];

/** Where the person has put it, out of the way of what lies below; it stays there while the app is open. */
const top = signal<number | undefined>(undefined);

/** At the edge of all pages: orders still wait for their companion. */
export function OrderBubble() {
  const start = useRef<{ y: number; top: number }>(undefined);
  const isDragged = useRef(false);
  // The conversation with a customer shows their orders itself, and so does the list of all.
  const { length } = ordersToAccept().filter(({ uid }) => !isReading(userPeer(uid)));
  // On questions and sheets it would lie over what they say.
  const isCovered = openPages.value.at(-1)?.look.kind !== 'page' || openPages.value.some(({ name }) => name === NEW_ORDERS);
  const page = topPage.value?.name;
  if (!length || isCovered || page === 'orderList') return null;
  return (
    <button
      type="button"
      aria-label={lookupMessage('ladder_order_has_new_order')}
      // Below the orders that stand over a conversation, and above the switch that says whether new ones come
      class={`pressable fixed inset-e-0 ${page === 'ladderPlayers/center' ? 'top-31.5' : 'top-51'} z-10 grid h-12 touch-none w-15 place-items-center rounded-s-full bg-[#1D2D46]/90 shadow-float ring-1 ring-white/30`}
      style={{ top: top.value }}
      onClick={() => !isDragged.current && void showNewOrders()}
      onPointerDown={({ clientY: y, currentTarget, isPrimary, pointerId }) => {
        isDragged.current = false;
        if (!isPrimary) return;
        start.current = { y, top: Number.parseFloat(getComputedStyle(currentTarget).top) };
        currentTarget.setPointerCapture(pointerId);
      }}
      onPointerMove={({ clientY, isPrimary }) => {
        if (!start.current || !isPrimary) return;
        const way = clientY - start.current.y;
        if (!isDragged.current && Math.abs(way) < DRAG_FROM) return;
        isDragged.current = true;
        top.value = Math.min(Math.max(start.current.top + way, HIGHEST), innerHeight - LOWEST);
      }}
      onLostPointerCapture={() => {
        start.current = undefined;
      }}
    >
      <Picture name="assets/ladder_players/ic_sk_list_order.webp" class="size-6 brightness-0 invert" />
      <CountBadge count={length} class="absolute inset-e-1 top-0" />
    </button>
  );
}
