/*
 * Shows a companion the orders that wait for an answer, in one dialog with a card for each. The
 * list is computed from waitingOrderIds and the signal of each order, so the open dialog follows
 * their changes and closes itself once nothing is left. A card marks its order as seen when it
 * appears and, when it goes, says so if the order was cancelled or timed out. Accepting closes the
 * dialog and opens the chat with the customer.
 */
import { useEffect } from 'preact/hooks';
import type { OpenPage } from '#core/pages';
import { toChatByUid } from '#features/chat';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { showAppDialog, showLocalizedToast } from '#ui/overlay';
import { AvatarImage } from '#ui/pictures/AvatarImage';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { Amount, percentOff } from '../skills/skillFacts';
import { type CompanionOrder, isBuyer, orderOf } from './order';
import { accept, reject } from './orderSteps';
import { TimeToAccept } from './TimeToAccept';
import { waitingOrderIds } from './waitingOrderIds';

export const NEW_ORDERS = 'new_order';

/** Those that the companion has looked at, and left for later */
export const seenOrders = new Set<string>();

/** Shows a companion all orders that wait to be accepted. Who closes it finds them again behind a bubble. */
export const showNewOrders = (): Promise<void> =>
  showAppDialog((dialog) => <NewOrders dialog={dialog} />, { name: NEW_ORDERS, label: lookupMessage('ladder_order_has_new_order') });

/** How an order can end while its companion looks at it */
const withdrawn: { readonly [State in OrderState]?: PlainMessageKey } = {
  [OrderState.INVALID_CANCELLED]: 'order_detail_desc_invalid_cancelled_companion',
  [OrderState.INVALID_TIMEOUT]: 'order_detail_desc_invalid_no_accept_companion',
};

/** The newest first. Kept in step as long as they are shown. */
export const ordersToAccept = (): readonly CompanionOrder[] =>
  waitingOrderIds.value
    .flatMap((id) => {
      // An id gives no entry while its order is unknown, or if the user is its buyer. Reading
      // value here makes a component that calls this draw again when the order arrives or changes.
      const order = orderOf(id).value;
      return order && !isBuyer(order) ? [order] : [];
    })
    .sort((a, b) => Number(b.createAt - a.createAt));

function NewOrders({ dialog: { close, isOnTop } }: { dialog: OpenPage<void> }) {
  const orders = ordersToAccept();
  // Both values are dependencies, so a list that ran empty while the dialog was covered still
  // closes it later, when it is on top again.
  useEffect(() => {
    // While a conversation lies over it, that would go as well.
    if (!orders.length && isOnTop.value) close();
  }, [orders.length, isOnTop.value]);
  return (
    <div class="mx-8 flex max-h-[80dvh] flex-col gap-4 overflow-y-auto rounded-sheet bg-surface px-5 pt-6 pb-5">
      <h2 class="text-center font-semibold text-base">{lookupMessage('ladder_order_has_new_order')}</h2>
      {orders.map((order) => (
        <NewOrder key={order.orderId} order={order} close={close} />
      ))}
    </div>
  );
}

function NewOrder({ order, close }: { order: CompanionOrder; close: () => void }) {
  const { orderId, uid, customerName: name, skillSnapshot, times, blueDiamond, until } = order;
  // The discount is mentioned on the card only if this is above zero.
  const off = percentOff(skillSnapshot?.price?.discount);
  useEffect(() => {
    seenOrders.add(orderId);
    // It was taken back, or came too late.
    return () => {
      // Read anew by id, because the order captured by this effect is the one from the first
      // render. States without an entry in withdrawn end silently.
      const now = orderOf(orderId).peek();
      const reason = now && withdrawn[now.orderState];
      if (reason) showLocalizedToast(reason);
    };
  }, []);
  async function take() {
    // Unless accept succeeds, the dialog stays as it is. Otherwise it closes before the chat
    // opens, even if other orders still wait. Refusing has no such step: there the dialog goes
    // when the list runs empty.
    if (!(await accept(order))) return;
    close();
    void toChatByUid(uid, { name });
  }
  return (
    <article class="flex flex-col gap-3 rounded-card bg-fill p-3">
      <div class="flex items-center gap-3">
        <AvatarImage uid={uid} size={48} />
        <div class="flex min-w-0 flex-col gap-0.5 text-xs">
          <p class="truncate font-semibold text-sm">
            <bdi>{name}</bdi>
          </p>
          <p class="truncate text-ink-quiet">
            {skillSnapshot?.skillLocalizedName} · {lookupMessage('ladder_qty', { count: times })}
            {off > 0 && ` · ${lookupMessage('play_mate_discounted_price', { n: off })}`}
          </p>
          <p class="flex flex-wrap items-center gap-1">
            {lookupMessage('ladder_expected_income')} <Amount value={blueDiamond} income class="text-sm" />
          </p>
        </div>
      </div>
      <div class="flex gap-2">
        <CapsuleButton look="outline" size="medium" class="px-3! text-sm!" onPress={() => void reject(order)}>
          {lookupMessage('ladder_player_refuse_the_order')}
        </CapsuleButton>
        <CapsuleButton size="medium" class="flex-1 px-2! text-sm!" onPress={take}>
          {lookupMessage('ladder_player_accept_the_order')} <TimeToAccept until={until} />
        </CapsuleButton>
      </div>
    </article>
  );
}
