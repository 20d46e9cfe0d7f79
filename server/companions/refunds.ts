import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { OrderState, OrderStatusEventSchema, RefundState } from '#proto/gameaccompany/order_pb';
import { PushType } from '#proto/offline_push/offline_push_pb';
import { each } from '#server/base/failures';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { isBlockBetween } from '#server/contacts/follows';
import { notify } from '#server/devices/notices';
import { balanceOf, hasMoved, moveCoins } from '#server/wallet/wallet';
import { giveBack, incomeOf, incomeReason, type OrderRow, payIncome, returnCoupon, wrongState } from './orders';
import { hasAttended } from './together';

/** So long the companion may think about it, before the rule decides. */
const ANSWER_MS = DAY_MS;
const ASK_MS = 7 * DAY_MS;
/** No game is over sooner. */
const SHORTEST_GAME_MS = 5 * 60_000;

export const isRefundOpen = ({ refund }: OrderRow): boolean => Number(refund) === RefundState.PENDING;

/**
 * The rule when the two disagree: who said that it is done before the games can have been played gives the coins back, and so
 * does who has never met the customer nor written to them.
 */
export function canHavePlayed(service: Service, order: OrderRow): boolean {
  const { accepted_at, served_at, ended_at, times } = order;
  const passed = Number((served_at ?? ended_at ?? 0n) - (accepted_at ?? 0n));
  return passed >= Number(times) * SHORTEST_GAME_MS && hasAttended(service, order);
}

function tell(service: Service, { id, uid, companion_uid, state }: OrderRow): void {
  const event = { orderId: String(id), state: Number(state) };
  for (const one of [uid, companion_uid]) service.pushToUser(one, OrderStatusEventSchema, event);
}

const refundable = [OrderState.TRANSACTION, OrderState.NEED_CONFIRM, OrderState.FINISHED_BY_COMPANION];

/** The customer isn't content, or nobody plays. Until it is decided, the companion isn't paid; who has been paid keeps it so long. */
export function askForRefund(service: Service, order: OrderRow, reason: string): void {
  const { database, now } = service;
  const state = Number(order.state) as OrderState;
  if (!reason) throw refusal(Code.InvalidArgument, 'REASON_MISSING', 'Please say why');
  if (state === OrderState.FINISHED_BY_USER)
    throw refusal(Code.FailedPrecondition, 'ENDED_BY_USER', 'You ended the order, so there can be no refund');
  if (!refundable.includes(state)) throw wrongState();
  if (order.ended_at !== null && Number(order.ended_at) + ASK_MS < now())
    throw refusal(Code.DeadlineExceeded, 'REFUND_TOO_LATE', 'It is too late for a refund');
  database.transaction(() => {
    const asked = database.run(
      `UPDATE companion_order SET state = ?1, ended_at = coalesce(ended_at, ?2), refund = ?3, refund_asked_at = ?2
       WHERE id = ?4 AND state = ?5 AND refund = 0`,
      [OrderState.FINISHED_BY_COMPANION, now(), RefundState.PENDING, order.id, order.state],
    );
    if (!asked) throw refusal(Code.FailedPrecondition, 'REFUND_ASKED', 'You have asked for this refund already');
    if (!isBlockBetween(service, order.uid, order.companion_uid)) {
      const payload = { content: { case: 'textMessage', value: { content: reason } } } as const;
      sendMessage(service, { sender: user(order.uid), receiver: user(order.companion_uid), payload });
    }
    tell(service, { ...order, state: BigInt(OrderState.FINISHED_BY_COMPANION) });
  });
}

/** From the companion's diamonds, and what they have changed meanwhile from their coins: one for each. */
function takeIncomeBack(service: Service, order: OrderRow): void {
  const { id, companion_uid: from } = order;
  const reason = `companion ${id} refund`;
  const diamonds = Math.min(incomeOf(order), Number(balanceOf(service, from, 'blueDiamond')));
  const coins = incomeOf(order) - diamonds;
  if (diamonds) moveCoins(service, { requestId: reason, from, amount: diamonds, currency: 'blueDiamond', reason });
  if (coins) moveCoins(service, { requestId: `${reason} coins`, from, amount: coins, reason });
}

/** Tells one of the two how it was decided, the customer if nobody is named. */
function tellDecision(service: Service, { id, uid, companion_uid }: OrderRow, isGranted: boolean, to = uid): void {
  const isCustomer = to === uid;
  notify(service, to, {
    type: isCustomer
      ? PushType.PUSH_TYPE_ACCOMPANY_ORDER_CANCEL_STATUS_CUSTOMER_PERSPECTIVE
      : PushType.PUSH_TYPE_ACCOMPANY_ORDER_CANCEL_STATUS_COMPANION_PERSPECTIVE,
    by: isCustomer ? companion_uid : uid,
    text: (language) => named(isGranted ? 'Refunded' : 'No refund: the games can have been played', language),
    link: `ombrel://orderDetail?orderId=${id}`,
  });
}

/** Ends the question: the customer has the coins back, or the companion is paid. No coin comes from nowhere. */
export function settleRefund(service: Service, order: OrderRow, isGranted: boolean): void {
  const { database } = service;
  database.transaction(() => {
    const to = isGranted ? RefundState.ACCEPT : RefundState.REJECT;
    if (!database.run('UPDATE companion_order SET refund = ? WHERE id = ? AND refund = ?', [to, order.id, RefundState.PENDING]))
      throw wrongState();
    const isPaid = hasMoved(service, incomeReason(order));
    if (isGranted && isPaid) takeIncomeBack(service, order);
    if (isGranted) {
      giveBack(service, order);
      returnCoupon(service, order);
    } else if (!isPaid) payIncome(service, order);
    tell(service, order);
  });
  tellDecision(service, order, isGranted);
}

/** A companion who has spent what they were paid gives it back when they have it again. */
function canSettle(service: Service, order: OrderRow, isGranted: boolean): boolean {
  const purse = balanceOf(service, order.companion_uid, 'blueDiamond') + balanceOf(service, order.companion_uid);
  return !isGranted || !hasMoved(service, incomeReason(order)) || purse >= incomeOf(order);
}

const openRefunds = ({ database }: Service, until: number) =>
  database.all<OrderRow>('SELECT * FROM companion_order WHERE refund = ? AND refund_asked_at <= ?', [RefundState.PENDING, until]);

/** Decides where the companion has said nothing. Who has never said that it was done hasn't played. */
export function decideRefunds(service: Service): void {
  const isGranted = (order: OrderRow) => order.served_at === null || !canHavePlayed(service, order);
  const late = openRefunds(service, service.now() - ANSWER_MS).filter((order) => canSettle(service, order, isGranted(order)));
  each(service, late, function decide(order) {
    settleRefund(service, order, isGranted(order));
    tellDecision(service, order, isGranted(order), order.companion_uid);
  });
}

/** Nothing stays open with somebody who goes: the one who stays has the coins. */
export function forgetPerson(service: Service, uid: bigint): void {
  for (const order of openRefunds(service, service.now())) {
    if (order.uid !== uid && order.companion_uid !== uid) continue;
    const isGranted = order.companion_uid === uid;
    settleRefund(service, order, isGranted && canSettle(service, order, true));
  }
}
