import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { OrderState, OrderStatusEventSchema, RefundState } from '#proto/gameaccompany/order_pb';
import { each } from '#server/base/failures';
import { idIn } from '#server/base/ids';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import { tellOfPerson } from '#server/chat/announcing';
import { sendMessage, user } from '#server/chat/messages';
import { named } from '#server/configuration/names';
import { rewardReturn } from '#server/contacts/rewards';
import { moveCoins } from '#server/wallet/wallet';
import { phoneOf } from './centre';

export const PAY_MS = 15 * 60_000;
export const ACCEPT_MS = 15 * 60_000;
/** So long after accepting an order the companion has to say that they have played. */
const PLAY_MS = DAY_MS;
export const CONFIRM_MS = DAY_MS;
const INCOME_PERCENT = 80;

export interface OrderRow {
  id: bigint;
  uid: bigint;
  companion_uid: bigint;
  collection: string;
  price: bigint;
  discount: bigint;
  times: bigint;
  total: bigint;
  state: bigint;
  created_at: bigint;
  paid_at: bigint | null;
  accepted_at: bigint | null;
  served_at: bigint | null;
  ended_at: bigint | null;
  score_skill: bigint;
  score_attitude: bigint;
  evaluation: string;
  /** JSON: what the customer chose to say */
  comments: string;
  evaluated_at: bigint | null;
  win_rank: string;
  /** How long the two were in one room since it was accepted, without the time since they have met there again */
  together: bigint;
  together_since: bigint | null;
  /** RefundState */
  refund: bigint;
  refund_asked_at: bigint | null;
}

/** What the companion gets, in blue diamonds. */
export const incomeOf = ({ total }: Pick<OrderRow, 'total'>) => Math.floor((Number(total) * INCOME_PERCENT) / 100);

/** An order that the asker has placed or received; nobody else learns of it. */
export function orderOf({ database }: Service, orderId: string, asker: bigint): OrderRow {
  const order = database.get<OrderRow>('SELECT * FROM companion_order WHERE id = ?1 AND (uid = ?2 OR companion_uid = ?2)', [
    idIn(orderId),
    asker,
  ]);
  if (!order) throw refusal(Code.NotFound, 'ORDER_NOT_EXIST', 'There is no such order');
  return order;
}

export const wrongState = () => refusal(Code.FailedPrecondition, 'ORDER_CHANGED', 'This order has changed meanwhile');

/** Played and paid: it counts for the companion, whoever said that it is over. */
export const finished = [OrderState.FINISHED_BY_USER, OrderState.FINISHED_BY_COMPANION];
/** Who has given the coins back hasn't served. */
export const hasServed = ({ state, refund }: OrderRow): boolean =>
  finished.includes(Number(state)) && Number(refund) !== RefundState.ACCEPT;
/** The same in a query */
export const isServed = `state IN (${finished}) AND refund <> ${RefundState.ACCEPT}`;

const byCompanion = [
  OrderState.TRANSACTION,
  OrderState.NEED_CONFIRM,
  OrderState.INVALID_REFUSED,
  OrderState.INVALID_TIMEOUT,
  OrderState.FINISHED_TIMEOUT,
  OrderState.INVALID_COMPANION,
];

/** By whom a step was done, and whom it concerns */
const sidesOf = ({ companion_uid, uid }: OrderRow, state: OrderState) =>
  byCompanion.includes(state) ? ([companion_uid, uid] as const) : ([uid, companion_uid] as const);

/** Leaves an order in the conversation of the two, or what has become of it: also who is elsewhere learns of it there. */
export function tellInChat(service: Service, order: OrderRow, state = OrderState.UNDEFINED_ORDER_STATE): void {
  const { companion_uid: companionUid, uid: customerUid } = order;
  const [from, to] = sidesOf(order, state);
  const value = { orderId: String(order.id), companionUid, customerUid, accompanyOrderStatus: Number(state), blueDiamond: incomeOf(order) };
  sendMessage(service, {
    sender: user(from),
    receiver: user(to),
    payload: { content: { case: 'accompanyOrderSystemMessage', value } },
  });
}

/** What somebody wants to know of an order at once, although they have closed the app */
const news: { readonly [State in OrderState]?: string } = {
  [OrderState.NEED_ACCEPT]: 'You have a new order',
  [OrderState.TRANSACTION]: 'The playmate has accepted your order: it begins now',
  [OrderState.NEED_CONFIRM]: 'The playmate has finished. Please confirm the order',
  [OrderState.INVALID_REFUSED]: 'The playmate has no time now. What you paid is back in your account',
  [OrderState.INVALID_COMPANION]: 'The playmate has no time now. What you paid is back in your account',
  [OrderState.INVALID_TIMEOUT]: 'The playmate didn’t accept in time. What you paid is back in your account',
  [OrderState.INVALID_CANCELLED]: 'The customer cancelled the order. Ask them why',
};

/** Nobody has played, so the coupon can be used again. */
export const returnCoupon = ({ database }: Service, { id }: OrderRow): unknown =>
  database.run('UPDATE companion_coupon SET order_id = NULL WHERE order_id = ?', [id]);

type Moment = 'paid_at' | 'accepted_at' | 'served_at' | 'ended_at';

/** Moves an order on, with the coins that belong to the step, and tells both sides. */
function step(service: Service, order: OrderRow, to: OrderState, moment: Moment, money?: () => void): void {
  const { database, now } = service;
  database.transaction(() => {
    // Two may answer at once, and an answer may come twice: only the first one counts.
    const moved = database.run(`UPDATE companion_order SET state = ?, ${moment} = ? WHERE id = ? AND state = ?`, [
      to,
      now(),
      order.id,
      order.state,
    ]);
    if (!moved) throw wrongState();
    money?.();
    if (moment === 'ended_at' && !finished.includes(to)) returnCoupon(service, order);
    for (const uid of [order.uid, order.companion_uid]) {
      service.pushToUser(uid, OrderStatusEventSchema, { orderId: String(order.id), state: to });
    }
    // The order itself was left there when it was placed.
    if (to !== OrderState.NEED_ACCEPT) tellInChat(service, order, to);
    // Of an order that was never paid nobody has heard outside the app.
    const text = to === OrderState.NEED_ACCEPT || order.paid_at !== null ? news[to] : undefined;
    const seconds = to === OrderState.NEED_ACCEPT ? ACCEPT_MS / 1000 : undefined;
    if (text) tellOfPerson(service, ...sidesOf(order, to), (language) => named(text, language), seconds);
  });
}

/** Names the payment of the companion. */
export const incomeReason = ({ id }: OrderRow): string => `companion ${id} income`;

export function payIncome(service: Service, order: OrderRow): void {
  const [amount, reason] = [incomeOf(order), incomeReason(order)];
  if (amount) moveCoins(service, { requestId: reason, to: order.companion_uid, amount, currency: 'blueDiamond', reason });
}

export function giveBack(service: Service, order: OrderRow): void {
  const reason = `companion ${order.id} back`;
  moveCoins(service, { requestId: reason, to: order.uid, amount: Number(order.total), reason });
}

const hasComeBack = ({ database }: Service, { uid, companion_uid }: OrderRow): boolean =>
  database.all(`SELECT 1 FROM companion_order WHERE uid = ? AND companion_uid = ? AND total > 0 AND ${isServed} LIMIT 2`, [
    uid,
    companion_uid,
  ]).length > 1;

export const finish = (service: Service, order: OrderRow, to: OrderState): void =>
  step(service, order, to, 'ended_at', () => {
    payIncome(service, order);
    if (hasComeBack(service, order)) rewardReturn(service, order.companion_uid, order.uid);
  });

/** The customer pays, and the companion can accept. */
export const pay = (service: Service, order: OrderRow): void =>
  step(service, order, OrderState.NEED_ACCEPT, 'paid_at', () => {
    const reason = `companion ${order.id}`;
    moveCoins(service, { requestId: reason, from: order.uid, amount: Number(order.total), reason });
    const phone = phoneOf(service, order.companion_uid);
    if (phone) service.log(`Message for ${phone}: You have a new order in Vemo`);
  });

export const accept = (service: Service, order: OrderRow): void => step(service, order, OrderState.TRANSACTION, 'accepted_at');
export const serve = (service: Service, order: OrderRow): void => step(service, order, OrderState.NEED_CONFIRM, 'served_at');

/** Ends an order that won't be played any more. Whoever has paid gets the coins back. */
export function close(service: Service, order: OrderRow, to: OrderState): void {
  step(service, order, to, 'ended_at', () => {
    if (order.paid_at !== null) giveBack(service, order);
  });
}

/** A new order takes the place of one between the same two that was never paid. */
export function replaceUnpaid(service: Service, uid: bigint, companionUid: bigint): void {
  const unpaid = service.database.all<OrderRow>('SELECT * FROM companion_order WHERE uid = ? AND companion_uid = ? AND state = ?', [
    uid,
    companionUid,
    OrderState.NEED_PAY,
  ]);
  for (const order of unpaid) close(service, order, OrderState.INVALID_CANCELLED);
}

/** Who doesn't offer a game any more gives back what was ordered and not begun. */
export function endOrdersFor(service: Service, { uid, collection }: { uid: bigint; collection: string }): void {
  const waiting = service.database.all<OrderRow>(
    'SELECT * FROM companion_order WHERE companion_uid = ? AND collection = ? AND state IN (?, ?)',
    [uid, collection, OrderState.NEED_PAY, OrderState.NEED_ACCEPT],
  );
  for (const order of waiting) close(service, order, OrderState.INVALID_COMPANION);
}

/** Before an order is accepted, either side can end it by blocking the other; after that only who still has to play for it. */
export function endBlockedOrders(service: Service, uid: bigint, other: bigint): void {
  const open = service.database.all<OrderRow>(
    `SELECT * FROM companion_order WHERE ((uid = ?1 AND companion_uid = ?2) OR (uid = ?2 AND companion_uid = ?1)) AND state IN (?3, ?4, ?5)`,
    [uid, other, OrderState.NEED_PAY, OrderState.NEED_ACCEPT, OrderState.TRANSACTION],
  );
  for (const order of open) {
    if (order.companion_uid === uid) close(service, order, OrderState.INVALID_REFUSED);
    else if (order.accepted_at === null) close(service, order, OrderState.INVALID_CANCELLED);
  }
}

/** Ends what nobody has paid, accepted, played or confirmed in time. */
export function endLateOrders(service: Service): void {
  const { database, now } = service;
  const late = database.all<OrderRow>(
    `SELECT * FROM companion_order WHERE (state = ?1 AND created_at <= ?2) OR (state = ?3 AND paid_at <= ?4)
       OR (state = ?5 AND accepted_at <= ?6) OR (state = ?7 AND served_at <= ?8)`,
    [
      ...[OrderState.NEED_PAY, now() - PAY_MS],
      ...[OrderState.NEED_ACCEPT, now() - ACCEPT_MS],
      ...[OrderState.TRANSACTION, now() - PLAY_MS],
      ...[OrderState.NEED_CONFIRM, now() - CONFIRM_MS],
    ],
  );
  each(service, late, (order) => {
    const state = Number(order.state) as OrderState;
    if (state === OrderState.NEED_PAY) close(service, order, OrderState.INVALID_UNPAID);
    else if (state === OrderState.NEED_ACCEPT) close(service, order, OrderState.INVALID_TIMEOUT);
    else if (state === OrderState.TRANSACTION) close(service, order, OrderState.FINISHED_TIMEOUT);
    else finish(service, order, OrderState.FINISHED_BY_COMPANION);
  });
}

/** Who hasn't played gives the coins back; who has begun to play for somebody that goes is paid. */
export function forgetPerson(service: Service, uid: bigint): void {
  const { database } = service;
  const open = database.all<OrderRow>('SELECT * FROM companion_order WHERE ? IN (uid, companion_uid) AND ended_at IS NULL', [uid]);
  for (const order of open) {
    const isPlayed = Number(order.state) === OrderState.NEED_CONFIRM || (order.accepted_at !== null && order.uid === uid);
    if (isPlayed) finish(service, order, OrderState.FINISHED_BY_COMPANION);
    else if (order.uid === uid) close(service, order, OrderState.INVALID_CANCELLED);
    else close(service, order, order.accepted_at === null ? OrderState.INVALID_COMPANION : OrderState.FINISHED_TIMEOUT);
  }
  database.run('DELETE FROM quick_offer WHERE uid = ?1 OR order_id IN (SELECT id FROM quick_order WHERE uid = ?1)', [uid]);
  for (const table of [
    'quick_order',
    'companion_coupon',
    'companion_skill',
    'companion_application',
    'companion_centre',
    'companion_hours',
    'companion_survey',
    'companion_online',
    'companion_standing',
  ])
    database.run(`DELETE FROM ${table} WHERE uid = ?`, [uid]);
}

/** An order of the asker as it stands now: one that has waited too long has ended. */
export function currentOrderOf(service: Service, orderId: string, asker: bigint): OrderRow {
  endLateOrders(service);
  return orderOf(service, orderId, asker);
}
