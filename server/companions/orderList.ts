/*
 * Turns stored orders into what clients show, and lists them for either side. All calls here build
 * their answer with displayedOrders, which the creation of an order uses as well. The three list
 * calls run endLateOrders before they read, so that the states they select by are up to date.
 * Where a companion lists what they have received, payOf also sorts their income into three sums.
 */
import type { MessageInitShape } from '@bufbuild/protobuf';
import { DAY_MS } from '#core/clock';
import { type GameAccompanyDisplayOrderInfoSchema, Order, OrderState, RefundState } from '#proto/gameaccompany/order_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { idIn } from '#server/base/ids';
import { LATEST } from '#server/base/paging';
import type { Router, Service } from '#server/base/service';
import { userInfosOf } from '#server/profile/people';
import { ACCEPT_MS, CONFIRM_MS, currentOrderOf, endLateOrders, finished, incomeOf, type OrderRow, PAY_MS } from './orders';
import { commentsOf, judgementOf } from './reviews';
import { introductionOf, skillIdOf } from './skills';

const ORDERS_PER_PAGE = 20;

/** What an order remembers of a skill is only what was agreed on. */
const emptySkill = { introduction: '', voice: '', voice_seconds: 0n, buy_n: 0n, call_price: 0n, greeting: '', greeting_away: '' };

/**
 * The database keeps milliseconds, clients get whole seconds, rounded down: 1999 becomes 1. A
 * missing time, null or false, becomes 0.
 */
const seconds = (at: bigint | null | false) => (at || 0n) / 1000n;

/** When the day ends whose first moment this is: twice a year after 23 or 25 hours. */
function endOfDay(start: number, timeZone: string): bigint {
  // With h23 midnight is 0 and not 24, which the subtraction below relies on. An unknown zone
  // makes Intl throw; both calls then give 0, and the day counts as 24 hours.
  const hourAt = (moment: number) => {
    try {
      return Number(new Intl.DateTimeFormat('en', { timeZone: timeZone || 'UTC', hour: 'numeric', hourCycle: 'h23' }).format(moment));
    } catch {
      return 0; // a zone that nobody knows
    }
  };
  // Compares the hour on the clock 24 hours later with that at the start. If clocks go forward,
  // midnight becomes 1, and one hour is taken off: 23 hours. If they go back, it becomes 23, which
  // is read as -1, and one hour is added: 25 hours.
  const hour = hourAt(start + DAY_MS) - hourAt(start);
  return BigInt(start + DAY_MS - (hour > 12 ? hour - 24 : hour) * 3_600_000);
}

/** Orders as both sides see them. */
export function displayedOrders(service: Service, rows: readonly OrderRow[], language: string) {
  // The set asks for each person once, however many orders of the page they are part of.
  const uids = new Set(rows.flatMap(({ uid, companion_uid }) => [uid, companion_uid]));
  const names = new Map(userInfosOf(service, [...uids]).map(({ uid, nickname }) => [uid, nickname]));
  const now = BigInt(service.now());
  const left = (from: bigint | null, length: number) => (from === null ? 0n : (from + BigInt(length) - now) / 1000n);
  return rows.map((row): MessageInitShape<typeof GameAccompanyDisplayOrderInfoSchema> => {
    const { uid, companion_uid, collection, price, times, total, win_rank, score_skill, score_attitude } = row;
    const state = Number(row.state) as OrderState;
    // ended_at is one column for every kind of end. The state decides which of the four fields
    // below shows it; the others stay 0.
    const endedAs = (end: OrderState) => seconds(state === end && row.ended_at);
    const judged = judgementOf(service, row);
    // A coupon makes only the first game cheaper: what stands there for one is what each has cost in the end.
    const discount = BigInt(Math.round(Number(total * 100n) / Number(price * times)));
    // The skill is put together from the order's own columns, so a later change of the offer
    // doesn't alter what was agreed on. Its discount is the share of the full price that was paid,
    // in percent: 6 games at 100 for a total of 500 give 83. The order's own discount field below
    // still shows the stored one.
    const skill = { ...emptySkill, uid: companion_uid, collection, price, discount, win_rank };
    // The time left to pay or to accept is given only in the state that waits for it. Scores of 9
    // and 8 average 8.5 and show as 9.
    return {
      order: {
        orderId: String(row.id),
        uid,
        companionUid: companion_uid,
        createAt: seconds(row.created_at),
        orderState: state,
        paidAt: seconds(row.paid_at),
        skillId: skillIdOf(skill),
        companionAcceptAt: seconds(row.accepted_at),
        companionConfirmAt: seconds(row.served_at),
        companionRefuseAt: endedAs(OrderState.INVALID_REFUSED),
        cancelAt: endedAs(OrderState.INVALID_CANCELLED),
        userConfirmAt: endedAs(OrderState.FINISHED_BY_USER),
        systemConfirmAt: endedAs(OrderState.FINISHED_BY_COMPANION),
        price: Number(price),
        discount: Number(row.discount),
        times: Number(times),
        totalPrice: Number(total),
        blueDiamond: incomeOf(row),
        skillSnapshot: introductionOf(service, skill, language),
        refundState: Number(row.refund),
        score: Math.round(Number(score_skill + score_attitude) / 2), // it has no halves
        scoreSkill: Number(score_skill),
        scoreAttitude: Number(score_attitude),
        evaluation: row.evaluation,
        comments: commentsOf(row, language),
        evaluationAt: seconds(judged.at),
        evaluationType: judged.type,
        lastConfirmAt: state === OrderState.NEED_CONFIRM && row.served_at !== null ? seconds(row.served_at + BigInt(CONFIRM_MS)) : 0n,
      },
      payLeftTime: state === OrderState.NEED_PAY ? left(row.created_at, PAY_MS) : 0n,
      acceptLeftTime: state === OrderState.NEED_ACCEPT ? left(row.paid_at, ACCEPT_MS) : 0n,
      userNickname: names.get(uid) ?? '',
      companionNickname: names.get(companion_uid) ?? '',
    };
  });
}

/**
 * The three sums that a companion sees; an order counts in one of them at most.
 */
type Pay = 'received' | 'expected' | 'refunded';

/** What has become of the pay for an order, or will; nothing while the companion hasn't accepted it. */
function payOf(order: OrderRow): Pay | undefined {
  const state = Number(order.state) as OrderState;
  const refund = Number(order.refund) as RefundState;
  // The refund is looked at before the state: a finished order whose coins went back counts as
  // refunded, and one with an open request is only expected again.
  if (refund === RefundState.ACCEPT) return 'refunded';
  if (refund === RefundState.PENDING) return 'expected';
  if (finished.includes(state)) return 'received';
  if (state === OrderState.TRANSACTION || state === OrderState.NEED_CONFIRM) return 'expected';
  // Reached by orders that are neither under way nor finished. Paid and ended means that the coins
  // went back; one that was cancelled before it was paid has no pay to speak of.
  return order.paid_at !== null && order.ended_at !== null ? 'refunded' : undefined;
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  router.rpc(Order.method.getInfo, ({ orderId }, context) => ({
    gameAccompanyOrderInfo: displayedOrders(service, [currentOrderOf(service, orderId, callerOf(context))], languageOf(context))[0],
  }));

  // What waits to be accepted, the newest first.
  router.rpc(Order.method.getInfoListByCompanion, (_request, context) => {
    const uid = callerOf(context);
    endLateOrders(service);
    const rows = database.all<OrderRow>('SELECT * FROM companion_order WHERE companion_uid = ? AND state = ? ORDER BY id DESC LIMIT ?', [
      uid,
      OrderState.NEED_ACCEPT,
      ORDERS_PER_PAGE,
    ]);
    return { gameAccompanyOrderInfoList: displayedOrders(service, rows, languageOf(context)) };
  });

  // What two people have open with each other, whoever of them plays for the other.
  router.rpc(Order.method.getInfoListBetweenAcceptorAndCompanion, ({ uid: other }, context) => {
    const uid = callerOf(context);
    endLateOrders(service);
    // An order that has ended stays in this list while its refund is pending. The numbered
    // parameters let each uid stand on both sides.
    const rows = database.all<OrderRow>(
      `SELECT * FROM companion_order WHERE (ended_at IS NULL OR refund = ?3) AND ((uid = ?1 AND companion_uid = ?2) OR (uid = ?2 AND companion_uid = ?1))
       ORDER BY id DESC LIMIT ?4`,
      [uid, other, RefundState.PENDING, ORDERS_PER_PAGE],
    );
    return { gameAccompanyOrderInfoList: displayedOrders(service, rows, languageOf(context)) };
  });

  router.rpc(Order.method.getInfoList, (request, context) => {
    const { fromTimestamp, toTimestamp, timeZone, orderStateList, isCompanion: received, loadMore } = request;
    const uid = callerOf(context);
    endLateOrders(service);
    const side = received ? 'companion_uid' : 'uid';
    // The client sends seconds, and toTimestamp is the first moment of the last day wanted, so
    // that whole day is included. Without it the range runs up to now; as the upper bound is
    // exclusive, the added 1 keeps an order created in this very millisecond.
    const [from, to] = [fromTimestamp * 1000n, toTimestamp ? endOfDay(Number(toTimestamp) * 1000, timeZone) : BigInt(now()) + 1n];
    // Pages go by id, from the newest down, and loadMore holds the last id shown. An empty list of
    // states means every state. The plain question marks take the numbers 1 to 4, so one added
    // before ?5 shifts the numbered ones. One row more than a page is fetched to see whether
    // anything follows: of 21 rows 20 are shown, and the 20th gives the next loadMore.
    const rows = database.all<OrderRow>(
      `SELECT * FROM companion_order WHERE ${side} = ? AND id < ? AND created_at >= ? AND created_at < ?
         AND (?5 = '[]' OR state IN (SELECT value FROM json_each(?5))) ORDER BY id DESC LIMIT ?6`,
      [uid, idIn(loadMore) || LATEST, from, to, JSON.stringify(orderStateList), ORDERS_PER_PAGE + 1],
    );
    const shown = rows.slice(0, ORDERS_PER_PAGE);
    // The sums cover the whole range of time, regardless of the page and the states asked for, so
    // they need a query of their own. A customer's list has no income, and its sums are 0.
    const all = received
      ? database.all<OrderRow>('SELECT * FROM companion_order WHERE companion_uid = ? AND created_at >= ? AND created_at < ?', [
          uid,
          from,
          to,
        ])
      : [];
    const sumOf = (pay: Pay) => BigInt(all.reduce((sum, order) => sum + (payOf(order) === pay ? incomeOf(order) : 0), 0));
    return {
      gameAccompanyOrderInfoList: displayedOrders(service, shown, languageOf(context)),
      fromTimestamp,
      toTimestamp,
      loadMore: rows.length > shown.length ? String(shown.at(-1)!.id) : '',
      receivedBlueDiamond: sumOf('received'),
      notArrivedBlueDiamond: sumOf('expected'),
      refundBlueDiamond: sumOf('refunded'),
    };
  });
}
