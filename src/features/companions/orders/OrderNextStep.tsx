/*
 * Draws the footer of an order with the buttons, or the waiting line, that fit whoever looks at
 * it. isBuyer decides the side first and the order's state then picks the content, except that on
 * the companion's side an open refund goes before the state. Two small helpers build the buttons
 * and waiting lines, so the branches mostly name a message and a step to run. No state is kept
 * here: a press hands the order to its step, and the footer shows whatever the order says at the
 * next render.
 */
import type { ComponentChildren } from 'preact';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { coins, refreshCoinsQuietly } from '#features/wallet/balances';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { CapsuleButton } from '#ui/press/CapsuleButton';
import { formatCoins } from '#ui/tell/compactNumber';
import { Amount } from '../skills/skillFacts';
import { type CompanionOrder, canAskForRefund, canReview, endOf, isBuyer, isRefundOpen } from './order';
import { accept, agreeToRefund, askForRefund, complete, orderAgain, pay, refuseRefund, reject, takeBack } from './orderSteps';
import { review } from './review';
import { TimeToAccept } from './TimeToAccept';

/** What the customer or the companion can do now, or waits for */
export function OrderNextStep({ order }: { order: CompanionOrder }) {
  // Asks for the balance once, when the footer appears, because a customer who has yet to pay sees
  // it beside the price. The void matters: an effect may return only a cleanup function or
  // nothing, not a promise.
  useEffect(() => void refreshCoinsQuietly(), []);
  // The message doubles as the element key, since the buttons are mostly returned in arrays. Two
  // buttons of one array must therefore not share a message.
  const button = (key: PlainMessageKey, onPress: () => unknown, look: 'accent' | 'quiet' = 'accent') => (
    <CapsuleButton key={key} class="min-w-0 flex-1 px-2!" look={look} onPress={onPress}>
      {lookupMessage(key)}
    </CapsuleButton>
  );
  const waiting = (key: PlainMessageKey) => (
    <p class="flex min-h-12 flex-1 items-center justify-center text-ink-quiet">{lookupMessage(key)}</p>
  );
  // Becomes false when no refund can be asked for. Preact draws nothing for false, so the value
  // can stand in the arrays below without another check.
  const refund = canAskForRefund(order) && button('order_detail_finished_user_refund', () => askForRefund(order), 'quiet');
  const forCustomer = (): ComponentChildren => {
    switch (order.orderState) {
      case OrderState.NEED_PAY:
        return [
          button('order_detail_need_accept_user_cancel', () => takeBack(order), 'quiet'),
          button('order_detail_need_pay_user_pay', () => void pay(order, 'orderDetail')),
        ];
      case OrderState.NEED_ACCEPT:
        return button('order_detail_need_accept_user_cancel', () => takeBack(order), 'quiet');
      case OrderState.TRANSACTION:
      case OrderState.NEED_CONFIRM:
        return [refund, button('order_detail_need_confirm_user_confirm', () => void complete(order))];
      default:
        // States without a case of their own land here, whether the order went well or not. Refund
        // and review appear only when their checks allow it, while the last button is there in
        // either form.
        return [
          refund,
          canReview(order) && button(order.evaluationAt ? 'order_list_my_rating' : 'order_list_rate', () => void review(order), 'quiet'),
          order.orderState === OrderState.INVALID_COMPANION // nobody offers it any more
            ? button('home_playmate_pros_more', () => void openPage('ladderPlayers'))
            : button('order_detail_finished_user_buy_it_again', () => void orderAgain(order, 'orderdetails_oncemore', true)),
        ];
    }
  };
  const forCompanion = (): ComponentChildren => {
    // An open refund has to be answered first, so the state is not even looked at: in TRANSACTION
    // the companion then sees refuse and agree instead of the confirm button.
    if (isRefundOpen(order)) {
      return [
        button('order_detail_need_accept_companion_refuse', () => refuseRefund(order), 'quiet'),
        button('order_detail_finished_user_refund', () => agreeToRefund(order)),
      ];
    }
    switch (order.orderState) {
      case OrderState.NEED_PAY:
        return waiting('order_detail_need_pay_companion_wait_for_pay');
      case OrderState.NEED_ACCEPT:
        // The accept button is written out because it holds a countdown beside its label, and the
        // helper takes just a message. It needs its own key for the same reason.
        return [
          button('order_detail_need_accept_companion_refuse', () => void reject(order), 'quiet'),
          <CapsuleButton key="accept" class="min-w-0 flex-1 px-2!" onPress={() => accept(order)}>
            {lookupMessage('order_detail_need_accept_companion_accept')} <TimeToAccept until={order.until} />
          </CapsuleButton>,
        ];
      case OrderState.TRANSACTION:
        return button('order_detail_transaction_companion_confirm', () => complete(order));
      case OrderState.NEED_CONFIRM:
        return waiting('order_detail_need_confirm_companion_wait_for_confirm');
      default:
        return waiting(endOf(order) === 'finished' ? 'order_detail_finished_companion' : 'order_detail_invalid_companion_invalid');
    }
  };
  // Only this case has a second row, with the sum and the balance above the buttons. The balance
  // is cut to whole coins before it is formatted, so 59.8 is passed on as 59 and not rounded up to
  // a price of 60.
  if (isBuyer(order) && order.orderState === OrderState.NEED_PAY) {
    return (
      <footer class="flex flex-col gap-2 px-4 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
        <p class="flex items-center justify-between gap-3 text-ink-quiet text-sm">
          <Amount value={order.totalPrice} class="text-ink text-xl" />
          {lookupMessage('order_confirm_balance', { balance: formatCoins(Math.floor(coins.value)) })}
        </p>
        <div class="flex gap-3">{forCustomer()}</div>
      </footer>
    );
  }
  return (
    <footer class="flex gap-3 px-4 pt-3 pb-[max(20px,env(safe-area-inset-bottom))]">
      {isBuyer(order) ? forCustomer() : forCompanion()}
    </footer>
  );
}
