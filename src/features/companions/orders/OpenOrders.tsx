/*
 * Keeps a strip of the unfinished orders between the user and one other person, each with its time
 * limit and next step. The component stores order ids alone and reads the orders through orderOf
 * while rendering, so a change in one of them redraws the strip without a new request. On mount it
 * loads the ids, listens for orders it doesn't know yet, and starts the greeting if the other
 * person is a companion.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { clockText } from '#core/clock';
import { logWarn } from '#core/log';
import { openPage } from '#core/pages';
import { subscribePush, whenHeardAgain } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { onThisClock } from '#core/serverClock';
import { Order, OrderState, OrderStatusEventSchema } from '#proto/gameaccompany/order_pb';
import { leaveInPeaceWhile } from '#ui/overlay';
import { TapGuard } from '#ui/press/TapGuard';
import { useSecondsLeft } from '#ui/tell/secondsLeft';
import { awaitGreeting } from '../greeting';
import { isCompanion } from '../isCompanion';
import { SkillPicture } from '../skills/skillFacts';
import { NextStep } from './OrderCard';
import { type CompanionOrder, isGoingOn, keepOrder, orderOf } from './order';

/** What two people have open with each other stays in sight over their conversation. */
export default function OpenOrders({ uid, scope }: { uid: bigint; scope: Scope }) {
  const ids = useSignal<readonly string[]>([]);
  async function load() {
    try {
      const { gameAccompanyOrderInfoList: all } = await unaryCall(
        Order.method.getInfoListBetweenAcceptorAndCompanion,
        { uid, isAcceptor: true },
        { silent: true },
      );
      // Each order goes through keepOrder before its id is published, so the render that follows
      // can look it up. A failed request leaves the earlier ids in place.
      ids.value = all.map((info) => keepOrder(info).orderId);
    } catch (error) {
      logWarn('order', 'what the two have open is not known', error);
    }
  }
  // Runs once per mount. The listeners are handed the scope, so no cleanup is returned here. The
  // scope may end before isCompanion answers, which is why it is checked again before greeting.
  useEffect(() => {
    void load();
    isCompanion(uid).then(
      (offers) => offers && !scope.ended && awaitGreeting(uid, scope),
      (error) => logWarn('companions', 'nobody knows whether they can be hired', error),
    );
    // An event for a listed order asks for nothing; an unknown id means that the list itself is
    // out of date.
    subscribePush(OrderStatusEventSchema, ({ orderId }) => !ids.peek().includes(orderId) && void load(), scope);
    whenHeardAgain(load, scope);
    leaveInPeaceWhile(() => ids.peek().some((id) => isGoingOn(orderOf(id).peek())), scope, ['offer']);
  }, []);
  // Filtered on each render and not in load, so an order that ends leaves the strip at once,
  // though its id stays in the list.
  const open = ids.value.flatMap((id) => {
    const order = orderOf(id).value;
    return isGoingOn(order) ? [order] : [];
  });
  if (!open.length) return null;
  return (
    <ul class="scrollbar-none flex shrink-0 snap-x snap-mandatory gap-2 overflow-x-auto bg-surface px-4 py-2">
      {open.map((order) => (
        <li key={order.orderId} class="flex min-w-full snap-center items-center gap-3 rounded-card-small bg-fill px-3 py-2">
          <TapGuard class="flex min-w-0 flex-1 items-center gap-3" onTap={() => void openPage('orderDetail', { orderId: order.orderId })}>
            <SkillPicture collectionId={order.skillSnapshot?.collectionId} class="size-9" />
            <span class="flex min-w-0 flex-col text-xs">
              <span class="truncate font-semibold text-sm">{order.skillSnapshot?.skillLocalizedName}</span>
              <span class="text-ink-quiet">
                x{order.times} <TimeLeft order={order} />
              </span>
            </span>
          </TapGuard>
          <NextStep order={order} onPay={() => void openPage('orderDetail', { orderId: order.orderId })} />
        </li>
      ))}
    </ul>
  );
}

/** Until the order runs out, or confirms itself */
function TimeLeft({ order: { orderState, until, lastConfirmAt, refundState } }: { order: CompanionOrder }) {
  // An order with a refund state doesn't count here, so it shows no countdown even in
  // NEED_CONFIRM.
  const isConfirmed = orderState === OrderState.NEED_CONFIRM && !refundState;
  // The hook runs for each state, since hooks must keep their order; isLimited then decides
  // whether the result is shown. At 0 seconds the text disappears.
  const seconds = useSecondsLeft(isConfirmed ? onThisClock(Number(lastConfirmAt) * 1000) : until);
  const isLimited = isConfirmed || orderState === OrderState.NEED_PAY || orderState === OrderState.NEED_ACCEPT;
  return isLimited && seconds ? <span class="font-semibold text-danger tabular-nums">{clockText(seconds)}</span> : null;
}
