/*
 * Moves an existing order along at the request of its customer or its companion. Each call loads
 * the order for the caller, works out which side the caller is on, checks the state and then
 * leaves the change to a function of orders or refunds. A call that doesn't fit the side or the
 * state throws before anything is handed on.
 */
import { Code } from '@connectrpc/connect';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { callerOf } from '#server/base/caller';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { accept, close, currentOrderOf, finish, pay, serve, wrongState } from './orders';
import { askForRefund, canHavePlayed, isRefundOpen, settleRefund } from './refunds';

const LONGEST_REASON = 50;

export function routes(router: Router, service: Service) {
  router.rpc(Order.method.pay, ({ orderId, price }, context) => {
    const uid = callerOf(context);
    const order = currentOrderOf(service, orderId, uid);
    if (order.uid !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only who has placed the order can pay it');
    // Comes before the general check of the state, so that who pays too late learns the reason.
    if (Number(order.state) === OrderState.INVALID_UNPAID) throw refusal(Code.DeadlineExceeded, 'PAY_TIMEOUT', 'The time to pay is over');
    // Has to come before the check for NEED_PAY: a paid order has moved on from that state, and a
    // repeated call would fail instead of being answered quietly.
    if (order.paid_at !== null) return {}; // paid already: an answer got lost on its way
    if (Number(order.state) !== OrderState.NEED_PAY) throw wrongState();
    // The client sends the total, not the price of one game: for an order with a total of 300 it
    // has to send 300.
    if (Number(order.total) !== price)
      throw refusal(Code.FailedPrecondition, 'PRICE_NOT_EQUAL', 'The price has changed. Please look again');
    pay(service, order);
    return {};
  });

  router.rpc(Order.method.accept, ({ orderId }, context) => {
    const uid = callerOf(context);
    const order = currentOrderOf(service, orderId, uid);
    if (order.companion_uid !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the companion can accept this order');
    // An open refund goes first, whatever the state: accepting then means giving the coins back,
    // not taking the order.
    if (isRefundOpen(order)) settleRefund(service, order, true);
    else if (Number(order.state) === OrderState.NEED_ACCEPT) accept(service, order);
    else throw wrongState();
    return {};
  });

  // The customer takes an order back, the companion refuses it. Once it is accepted, neither can; a companion then
  // answers only who asks for their coins, and a refusal is looked at.
  router.rpc(Order.method.cancel, ({ orderId }, context) => {
    const uid = callerOf(context);
    const order = currentOrderOf(service, orderId, uid);
    const state = Number(order.state) as OrderState;
    const refused = order.companion_uid === uid;
    if (refused && isRefundOpen(order)) {
      // The last argument says whether the coins go back: true if they can't have played, false if
      // they can.
      settleRefund(service, order, !canHavePlayed(service, order));
      return {};
    }
    // The companion can refuse only in NEED_ACCEPT, the customer can cancel in NEED_PAY too. In
    // NEED_PAY both get past the first comparison, and only refused makes it throw.
    if (state !== OrderState.NEED_ACCEPT && (refused || state !== OrderState.NEED_PAY)) throw wrongState();
    const to = refused ? OrderState.INVALID_REFUSED : OrderState.INVALID_CANCELLED;
    close(service, order, to);
    return {};
  });

  // The companion says that it is done, the customer agrees.
  router.rpc(Order.method.confirm, ({ orderId }, context) => {
    const uid = callerOf(context);
    const order = currentOrderOf(service, orderId, uid);
    const state = Number(order.state) as OrderState;
    // Whoever isn't the companion is taken for the customer, so the order has to belong to the
    // caller before this point.
    if (order.companion_uid === uid) {
      if (state !== OrderState.TRANSACTION) throw wrongState();
      serve(service, order);
    } else {
      // The customer needn't wait for the companion: they can finish the order straight from
      // TRANSACTION.
      if (state !== OrderState.TRANSACTION && state !== OrderState.NEED_CONFIRM) throw wrongState();
      finish(service, order, OrderState.FINISHED_BY_USER);
    }
    return {};
  });

  router.rpc(Order.method.refund, ({ orderId, reason }, context) => {
    const uid = callerOf(context);
    const order = currentOrderOf(service, orderId, uid);
    if (order.uid !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only who has placed the order can ask for the coins');
    // Trimmed before it is cut, so blanks at the start don't use up the 50 characters. An empty
    // reason is passed on as it is.
    askForRefund(service, order, reason.trim().slice(0, LONGEST_REASON));
    return {};
  });
}
