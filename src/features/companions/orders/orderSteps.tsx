/*
 * Carries out what the two sides can do with an order: accept, refuse, cancel, ask for a refund,
 * complete and pay. Steps that need consent or input ask for it first, then run their service call
 * inside told, whose boolean decides what follows. The calls refresh the order before they
 * resolve, so code after a successful step reads the new state from orderOf and not from the order
 * it was given, which may be out of date.
 */
import { useEffect } from 'preact/hooks';
import { clockText } from '#core/clock';
import { openPage } from '#core/pages';
import { isAnswerLost, ServiceError, unaryCall } from '#core/rpc';
import { canPay, coins, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { Order, RefundState } from '#proto/gameaccompany/order_pb';
import { showLocalizedToast, showSheet, showTwoButtonDialog } from '#ui/overlay';
import { Picture } from '#ui/pictures/Picture';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { CompactIconButton } from '#ui/press/CompactIconButton';
import { formatCoins } from '#ui/tell/compactNumber';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { showValueEditSheet } from '#ui/write/ValueEditSheet';
import { acceptOrder, type CompanionOrder, cancelOrder, confirmOrder, isBuyer, orderOf, payOrder, refreshOrder } from './order';
import { review } from './review';
import { told } from './told';

/**
 * Uses only the id, so an outdated order can be passed in. False means that it was not accepted,
 * for instance because the customer had cancelled just before.
 */
export const accept = ({ orderId }: CompanionOrder): Promise<boolean> => told(orderId, () => acceptOrder(orderId));
/** The customer may have the coins; a refusal is looked at by the service. */
export const agreeToRefund = accept;
/**
 * Refusing a refund is the same service call as cancelling an order; what it means depends on the
 * state the order is in.
 */
export async function refuseRefund({ orderId }: CompanionOrder): Promise<void> {
  if (!(await told(orderId, () => cancelOrder(orderId)))) return;
  // Read after the call, because cancelOrder has refreshed the order by then. The coins may have
  // been given back despite the refusal, and the toast has to say which it was.
  const isGranted = orderOf(orderId).peek()?.refundState === RefundState.ACCEPT;
  showLocalizedToast(isGranted ? 'order_detail_finished_user_refund_finished' : 'order_refund_refused');
}

/**
 * False covers both a person who decided against it and a call that didn't succeed, so callers
 * can't tell the two apart. Without a yes the service isn't contacted.
 */
async function cancelWhenSure({ orderId }: CompanionOrder, title: PlainMessageKey, yes: PlainMessageKey): Promise<boolean> {
  const sure = await showTwoButtonDialog({
    title: lookupMessage(title),
    confirmLabel: lookupMessage(yes),
    cancelLabel: lookupMessage('order_reject_pop_confirm_cancel'),
    danger: true,
  });
  return Boolean(sure) && told(orderId, () => cancelOrder(orderId));
}
/** The customer thinks better of it. */
export const takeBack = (order: CompanionOrder): Promise<boolean> =>
  cancelWhenSure(order, 'order_cancel_pop_confirm_title', 'order_cancel_pop_confirm_yes');
/** The companion doesn't want to play. */
export const reject = (order: CompanionOrder): Promise<boolean> =>
  cancelWhenSure(order, 'order_reject_pop_confirm_title', 'order_reject_pop_confirm_yes');

const LONGEST_REASON = 50;

/** Asks for the coins back, with a reason that the companion reads. */
export async function askForRefund({ orderId }: CompanionOrder): Promise<void> {
  const reason = await showValueEditSheet({
    title: lookupMessage('order_refund_pop_page_title'),
    hint: lookupMessage('order_refund_pop_page_hint_text'),
    value: '',
    kind: 'text',
    lines: 3,
    maxLength: LONGEST_REASON,
  });
  // A sheet that was dismissed and a reason left empty both end here, with nothing sent.
  if (!reason) return;
  // The refund call doesn't refresh by itself, unlike the actions of the order module, so that is
  // done here. Without it the order would go on looking as if no refund had been asked for.
  const asked = await told(orderId, async () => {
    await unaryCall(Order.method.refund, { orderId, reason });
    await refreshOrder(orderId);
  });
  if (asked) showLocalizedToast('order_refund_pop_page_applied_toast');
}

/** Orders the same once more. */
export const orderAgain = ({ companionUid: uid, skillSnapshot }: CompanionOrder, from_function: string, replace = false) =>
  openPage('orderConfirm', { uid, id: skillSnapshot?.collectionId, from_function }, { replace });

/** The companion has played, or the customer agrees: that pays for it, so they are asked before, and then how it was. */
export async function complete(order: CompanionOrder): Promise<void> {
  // Only the customer is asked, since their confirmation pays the companion; the companion's goes
  // out at once. The review likewise opens for the customer alone, and only after the confirmation
  // went through.
  if (isBuyer(order) && !(await showTwoButtonDialog({ message: lookupMessage('order_finished_confirm_end') }))) return;
  if ((await told(order.orderId, () => confirmOrder(order.orderId))) && isBuyer(order)) await review(order);
}

/**
 * The promise doesn't say whether the order was paid; callers see that from the order's signal.
 */
export function pay(order: CompanionOrder, from: 'orderDetail' | 'orderList'): Promise<void> {
  return showSheet((sheet) => <PaySheet order={order} from={from} close={sheet.close} />, {
    name: 'order_confirm_sheet',
    label: 'order_confirm_pay',
  });
}

/** Asks to pay an order from what the person has, as long as there is time. */
function PaySheet({ order, from, close }: { order: CompanionOrder; from: string; close: () => void }) {
  const seconds = useSecondsLeft(order.until);
  // Runs once when the sheet opens, so the balance shown is fresh. The void keeps the promise from
  // being returned to useEffect, which expects a cleanup function or nothing.
  useEffect(() => void refreshCoinsQuietly(), []);
  async function confirm() {
    // With the time run out nothing is sent: a toast explains it and the sheet closes. Too few
    // coins also stop the payment, but leave the sheet open.
    if (!seconds) {
      showLocalizedToast('order_confirm_pop_page_pay_expired');
      return close();
    }
    if (!(await canPay(order.totalPrice))) return showLocalizedToast('order_not_enough_money');
    // What the service refuses is told, and the order's own page offers what comes next. Without an answer one tries again.
    let isLost = false;
    // Notes whether the answer was lost and throws the same error again, so that told still gets
    // to handle it. Swallowing it here would make a failed payment look like a success.
    const noteLost = (error: unknown) => {
      isLost = error instanceof ServiceError && isAnswerLost(error);
      throw error;
    };
    // The balance is fetched again after success and failure alike, and finally waits for it, so
    // the sheet closes only afterwards. After a lost answer it stays open with the same order,
    // ready for another try.
    await told(order.orderId, () => payOrder(order).catch(noteLost).finally(refreshCoinsQuietly));
    if (!isLost) close();
  }
  // The balance is rounded down, so 59.9 coins show as 59 and never as more than there is. At zero
  // seconds the confirm button only looks quiet; it can still be pressed, and confirm then tells
  // that the time is over.
  return (
    <div class="px-6 pb-6 text-center">
      <div class="flex items-center justify-between">
        <button
          type="button"
          class="pressable touch-target flex min-h-6 items-center gap-1 rounded-full bg-ink/10 ps-1 pe-2 font-semibold text-sm"
          onClick={() => void openWallet({ from })}
        >
          <Picture name="assets/ladder_players/ico_diamond.webp" class="size-4" />
          {formatCoins(Math.floor(coins.value))}
        </button>
        <CompactIconButton label={lookupMessage('cancel')} class="size-10" onPress={close}>
          <Picture name="assets/order/ic_popup_close.webp" class="size-6" />
        </CompactIconButton>
      </div>
      <p class="mt-2 flex items-center justify-center gap-2 font-bold text-5xl">
        <Picture name="assets/ladder_players/ico_diamond.webp" class="size-6" />
        {order.totalPrice}
      </p>
      <p class="mt-2.5 text-sm">{lookupMessage('order_confirm_pop_number_desc', { number: order.orderId })}</p>
      <p class="mt-2.5 text-ink-quiet text-xs">
        {lookupMessage('order_confirm_pop_desc')} <span class="font-semibold text-danger tabular-nums">{clockText(seconds)}</span>
      </p>
      <CapsuleButton wide look={seconds ? 'accent' : 'quiet'} class="mt-8" onPress={confirm}>
        {lookupMessage('confirm')}
      </CapsuleButton>
    </div>
  );
}
