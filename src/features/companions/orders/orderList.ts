/*
 * Loads the orders of a chosen month page by page, along with the sums that stand above them.
 * Month and filter are signals that each request reads at the moment it is sent, so a setter
 * changes the signal first and then restarts the list. Every loaded order also passes through
 * keepOrder, which updates the shared signal for that order. Pushes either refresh the list or
 * only fetch the sums again.
 */
import { signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { subscribePush } from '#core/push';
import { unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import type { PlainMessageKey } from '#l10n';
import { localTimeZoneName } from '#platform/device';
import { Order, OrderState, OrderStatusEventSchema } from '#proto/gameaccompany/order_pb';
import { createPagedList } from '#ui/lists/pagedList';
import { type CompanionOrder, keepOrder } from './order';

export const filters = {
  all: { states: [], label: 'order_filter_all' },
  finished: { states: [OrderState.FINISHED_BY_COMPANION, OrderState.FINISHED_BY_USER], label: 'order_filter_finished' },
  needAccept: { states: [OrderState.NEED_ACCEPT], label: 'order_filter_need_accept' },
  needConfirm: { states: [OrderState.NEED_CONFIRM], label: 'order_filter_need_confirm' },
  needPay: { states: [OrderState.NEED_PAY], label: 'order_filter_need_pay' },
  transaction: { states: [OrderState.TRANSACTION], label: 'order_filter_transaction' },
} satisfies Record<string, { states: OrderState[]; label: PlainMessageKey }>;
/**
 * The satisfies above checks the entries but keeps their literal keys, so this is a union of the
 * six names and not just string.
 */
export type Filter = keyof typeof filters;

/**
 * The division is floored because BigInt throws on a fraction: 1999 ms gives 1n.
 */
const seconds = (date: Date) => BigInt(Math.floor(date.getTime() / 1000));

/** The first and the last day of a month, each at midnight, in seconds since 1970. */
export function monthOf(day: Date): { from: bigint; to: bigint } {
  const [year, month] = [day.getFullYear(), day.getMonth()];
  // Day 0 of the next month is the last day of this one, so leap years need no special case: any
  // day in February 2024 gives 1 and 29 February. For December, month 12 rolls over into the next
  // year.
  return { from: seconds(new Date(year, month, 1)), to: seconds(new Date(year, month + 1, 0)) };
}

/** The orders of one month that the person has placed or, as a companion, received. */
export function createOrderList(received: boolean, scope: Scope) {
  const month = signal(new Date());
  const filter = signal<Filter>('all');
  /** What the companion's orders of the month bring, in blue diamonds */
  const income = signal({ received: 0n, expected: 0n, refunded: 0n });

  async function ask(cursor: string, silent?: true) {
    const shown = month.peek();
    const { from, to } = monthOf(shown);
    const answer = await unaryCall(
      Order.method.getInfoList,
      {
        timeZone: localTimeZoneName(),
        fromTimestamp: from,
        toTimestamp: to,
        orderStateList: filters[filter.peek()].states,
        loadMore: cursor,
        isCompanion: received,
      },
      silent ? { silent } : {},
    );
    // Only a first page sets the sums, and only if the month is still the same Date object as when
    // the request left. A late answer for a month that was left thus can't overwrite the sums of
    // the new one.
    if (!cursor && shown === month.peek()) {
      const { receivedBlueDiamond, notArrivedBlueDiamond, refundBlueDiamond } = answer;
      income.value = { received: receivedBlueDiamond, expected: notArrivedBlueDiamond, refunded: refundBlueDiamond };
    }
    return answer;
  }

  const list = createPagedList<CompanionOrder, string>({
    keyOf: ({ orderId }) => orderId,
    async load(cursor = '') {
      const { gameAccompanyOrderInfoList, loadMore } = await ask(cursor);
      // An empty loadMore becomes undefined, which stands for no further page; passed on as it is,
      // it would equal the cursor of the first page.
      return { items: gameAccompanyOrderInfoList.map(keepOrder), next: loadMore || undefined };
    },
  });

  function setMonth(next: Date) {
    month.value = next;
    void list.restart();
  }
  function setFilter(next: Filter) {
    filter.value = next;
    void list.restart();
  }
  // A new order is not in the list yet; the ones that are there keep themselves in step, but not the sums above them.
  subscribePush(
    OrderStatusEventSchema,
    ({ orderId }) => {
      // Outside the ready state a push is ignored. An unknown id refreshes the list, even if the
      // filter leaves that order out; for a known one only the sums of a companion are fetched,
      // and the orders in that answer are dropped.
      if (list.state.peek() !== 'ready') return;
      if (!list.items.peek().some((order) => order.orderId === orderId)) void list.refresh();
      else if (received) void ask('', true).catch((error) => logWarn('order_list', 'the sums are not known', error));
    },
    scope,
  );

  return { list, month, filter, income, setMonth, setFilter };
}
