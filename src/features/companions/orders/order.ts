import { type ReadonlySignal, type Signal, signal } from '@preact/signals';
import { DAY_MS, twoDigits } from '#core/clock';
import { logWarn } from '#core/log';
import { subscribePush, whenHeardAgain } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import {
  type GameAccompanyDisplayOrderInfo,
  type GameAccompanyOrderInfo,
  Order as OrderService,
  OrderState,
  OrderStatusEventSchema,
  RefundState,
} from '#proto/gameaccompany/order_pb';
import { waitingOrderIds } from './waitingOrderIds';

/** Games that somebody has ordered from a companion. */
export interface CompanionOrder extends Omit<GameAccompanyOrderInfo, '$typeName' | '$unknown'> {
  customerName: string;
  companionName: string;
  /** Until when it can be paid or accepted, in milliseconds since 1970 */
  until: number;
}

function readOrder({ order, ...info }: GameAccompanyDisplayOrderInfo): CompanionOrder {
  const { userNickname, companionNickname, payLeftTime, acceptLeftTime } = info;
  const late = order!.orderState === OrderState.NEED_PAY && !order!.paidAt && payLeftTime <= 0n;
  return {
    ...order!,
    orderState: late ? OrderState.INVALID_UNPAID : order!.orderState,
    customerName: userNickname,
    companionName: companionNickname,
    until: Date.now() + Number(payLeftTime || acceptLeftTime) * 1000,
  };
}

const known = new Map<string, Signal<CompanionOrder | undefined>>();

/**
 * An order as the service has it, wherever it is shown: in a conversation, in a list, on its own page. It is asked for,
 * and kept in step, as long as something shows it.
 */
export function orderOf(orderId: string): ReadonlySignal<CompanionOrder | undefined> {
  return holderOf(orderId);
}

function holderOf(orderId: string) {
  let holder = known.get(orderId);
  if (!holder) {
    if (!known.size)
      sessionScope().own(() => {
        known.clear();
        waitingOrderIds.value = [];
      });
    let shown: Scope | undefined;
    const refreshQuietly = () => void refreshOrder(orderId).catch((error) => logWarn('order', `order ${orderId} is not refreshed`, error));
    holder = signal<CompanionOrder | undefined>(undefined, {
      watched() {
        shown = sessionScope().child(`order ${orderId}`);
        subscribePush(OrderStatusEventSchema, (event) => event.orderId === orderId && refreshQuietly(), shown);
        const isOld = (order = holder?.peek()) => !order || !endOf(order) || isJudgedSince(order);
        whenHeardAgain(() => isOld() && refreshOrder(orderId), shown);
        if (!holder?.peek()) refreshQuietly();
      },
      unwatched: () => shown?.end(),
    });
    known.set(orderId, holder);
  }
  return holder;
}

/** Takes over an order that has come with a list or an answer. */
export function keepOrder(info: GameAccompanyDisplayOrderInfo): CompanionOrder {
  const order = readOrder(info);
  holderOf(order.orderId).value = order;
  const others = waitingOrderIds.peek().filter((id) => id !== order.orderId);
  if (isWaitingForMe(order)) waitingOrderIds.value = [order.orderId, ...others];
  else if (others.length < waitingOrderIds.peek().length) waitingOrderIds.value = others;
  return order;
}

/** The companion can accept it now, or the customer pay. */
function isWaitingForMe({ orderState, uid, companionUid }: CompanionOrder): boolean {
  const me = currentUserId.peek();
  return (orderState === OrderState.NEED_ACCEPT && companionUid === me) || (orderState === OrderState.NEED_PAY && uid === me);
}

export async function refreshOrder(orderId: string): Promise<CompanionOrder> {
  const { gameAccompanyOrderInfo } = await unaryCall(OrderService.method.getInfo, { orderId }, { silent: true });
  return keepOrder(gameAccompanyOrderInfo!);
}

export const isBuyer = ({ uid }: CompanionOrder): boolean => uid === currentUserId.value;

/** The other person of an order: its companion for the customer, its customer for the companion. */
export const otherSide = (order: CompanionOrder): { uid: bigint; name: string } =>
  isBuyer(order) ? { uid: order.companionUid, name: order.companionName } : { uid: order.uid, name: order.customerName };

/** Whether an order is over, and how. */
export function endOf({ orderState }: CompanionOrder): 'finished' | 'closed' | undefined {
  if (orderState === OrderState.FINISHED_BY_USER || orderState === OrderState.FINISHED_BY_COMPANION) return 'finished';
  return orderState >= OrderState.INVALID_UNPAID ? 'closed' : undefined;
}

/** The customer wants their coins back, and nobody has decided yet. */
export const isRefundOpen = ({ refundState }: CompanionOrder): boolean => refundState === RefundState.PENDING;

/** Somebody still has something to do for it. */
export const isGoingOn = (order: CompanionOrder | undefined): order is CompanionOrder =>
  order !== undefined && (!endOf(order) || isRefundOpen(order));

const refundable = [OrderState.TRANSACTION, OrderState.NEED_CONFIRM, OrderState.FINISHED_BY_COMPANION];
const WEEK_MS = 7 * DAY_MS;
const isWeekAgo = (at: bigint): boolean => at > 0n && Number(at) * 1000 + WEEK_MS <= Date.now();
/** Who has agreed that it was done, who has had an answer, and who comes after a week can't ask for the coins. */
export const canAskForRefund = ({ orderState, refundState, systemConfirmAt }: CompanionOrder): boolean =>
  refundState === RefundState.UNDEFINED_REFUND_STATE && refundable.includes(orderState) && !isWeekAgo(systemConfirmAt);

/** After a week without a word an order counts as judged. Nobody tells so: it is found out by asking again. */
function isJudgedSince(order: CompanionOrder): boolean {
  const { evaluationAt, refundState, userConfirmAt, systemConfirmAt } = order;
  const isOpen = endOf(order) === 'finished' && !evaluationAt && refundState !== RefundState.ACCEPT;
  return isOpen && isWeekAgo(userConfirmAt || systemConfirmAt);
}

/** Who has the coins back can't judge any more, but sees what they have said before. */
export const canReview = (order: CompanionOrder): boolean =>
  endOf(order) === 'finished' && (order.evaluationAt > 0n || order.refundState !== RefundState.ACCEPT) && !isJudgedSince(order);

/** How many of the four steps are reached: paying, accepting, playing, finishing. */
export function reachedSteps({ orderState, paidAt }: CompanionOrder): number {
  const steps: { [State in OrderState]?: number } = {
    [OrderState.NEED_PAY]: 1,
    [OrderState.NEED_ACCEPT]: 2,
    [OrderState.TRANSACTION]: 3,
    [OrderState.NEED_CONFIRM]: 3,
    [OrderState.FINISHED_BY_USER]: 4,
    [OrderState.FINISHED_BY_COMPANION]: 4,
    [OrderState.INVALID_COMPANION]: paidAt ? 2 : 1,
    [OrderState.INVALID_CANCELLED]: paidAt ? 2 : 1,
    [OrderState.INVALID_TIMEOUT]: 2,
    [OrderState.INVALID_REFUSED]: 2,
    [OrderState.FINISHED_TIMEOUT]: 3,
  };
  return steps[orderState] ?? 1;
}

/** Each of these leaves the order as the service has it then. */
const action =
  (call: (order: Pick<CompanionOrder, 'orderId'>) => Promise<unknown>) =>
  async (orderId: string): Promise<CompanionOrder> => {
    await call({ orderId });
    return refreshOrder(orderId);
  };
export const acceptOrder = action((order) => unaryCall(OrderService.method.accept, order));
/** The companion refuses the order, or the customer takes it back. */
export const cancelOrder = action((order) => unaryCall(OrderService.method.cancel, order));
export const confirmOrder = action((order) => unaryCall(OrderService.method.confirm, order));
export async function payOrder({ orderId, skillId, totalPrice: price }: CompanionOrder): Promise<CompanionOrder> {
  await unaryCall(OrderService.method.pay, { orderId, skillId, price });
  return refreshOrder(orderId);
}

/** The day and time of a moment, given in seconds since 1970; empty for none. */
export function momentText(at: bigint): string {
  if (!at) return '';
  const date = new Date(Number(at) * 1000);
  const day = `${date.getFullYear()}-${date.getMonth() + 1}-${date.getDate()}`;
  return `${day} ${date.getHours()}:${twoDigits(date.getMinutes())}:${twoDigits(date.getSeconds())}`;
}
