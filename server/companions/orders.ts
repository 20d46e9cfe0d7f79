import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { type GameAccompanyDisplayOrderInfoSchema, Order, OrderState, OrderStatusEventSchema } from '#proto/gameaccompany/order_pb';
import { callerOf, languageOf } from '#server/caller';
import { sendMessage, user } from '#server/chat/messages';
import { blocks } from '#server/contacts/follows';
import { userInfosOf } from '#server/profile/people';
import { refusal } from '#server/refusal';
import type { Router, Service } from '#server/service';
import { moveCoins } from '#server/wallet/wallet';
import { usableCoupon } from './coupons';
import { markOrdered } from './quickOrders';
import { discountWith, introductionOf, priceAfter, skillIdOf, skillOf } from './skills';

const PAY_MS = 15 * 60_000;
const ACCEPT_MS = 15 * 60_000;
const CONFIRM_MS = 24 * 3_600_000;
const ORDERS_PER_PAGE = 20;
const MOST_TIMES = 9999;
/** What of the price the companion gets, in blue diamonds. */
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
  evaluated_at: bigint | null;
  win_rank: string;
}

/** What an order remembers of a skill is only what was agreed on. */
const emptySkill = { introduction: '', voice: '', voice_seconds: 0n, buy_n: 0n };

const incomeOf = ({ total }: OrderRow) => Math.floor((Number(total) * INCOME_PERCENT) / 100);
const seconds = (at: bigint | null | false) => (at || 0n) / 1000n;

/** An order that the asker has placed or received; nobody else learns of it. */
export function orderOf({ database }: Service, orderId: string, asker: bigint): OrderRow {
  const order = /^\d{1,18}$/.test(orderId)
    ? database.get<OrderRow>('SELECT * FROM companion_order WHERE id = ?1 AND (uid = ?2 OR companion_uid = ?2)', [BigInt(orderId), asker])
    : undefined;
  if (!order) throw refusal(Code.NotFound, 'ORDER_NOT_EXIST', 'There is no such order');
  return order;
}

function displayed(service: Service, rows: readonly OrderRow[], language: string) {
  const uids = new Set(rows.flatMap(({ uid, companion_uid }) => [uid, companion_uid]));
  const names = new Map(userInfosOf(service, [...uids]).map(({ uid, nickname }) => [uid, nickname]));
  const now = BigInt(service.now());
  const left = (from: bigint | null, length: number) => (from === null ? 0n : (from + BigInt(length) - now) / 1000n);
  return rows.map((row): MessageInitShape<typeof GameAccompanyDisplayOrderInfoSchema> => {
    const state = Number(row.state) as OrderState;
    const endedAs = (...states: OrderState[]) => seconds(states.includes(state) && row.ended_at);
    const { companion_uid, collection, price, discount, win_rank } = row;
    const skill = { ...emptySkill, uid: companion_uid, collection, price, discount, win_rank };
    return {
      order: {
        orderId: String(row.id),
        uid: row.uid,
        companionUid: row.companion_uid,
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
        price: Number(row.price),
        discount: Number(row.discount),
        times: Number(row.times),
        totalPrice: Number(row.total),
        blueDiamond: incomeOf(row),
        skillSnapshot: introductionOf(service, skill, language),
        score: Number(row.score_skill + row.score_attitude) / 2,
        scoreSkill: Number(row.score_skill),
        scoreAttitude: Number(row.score_attitude),
        evaluation: row.evaluation,
        evaluationAt: seconds(row.evaluated_at),
      },
      payLeftTime: state === OrderState.NEED_PAY ? left(row.created_at, PAY_MS) : 0n,
      acceptLeftTime: state === OrderState.NEED_ACCEPT ? left(row.paid_at, ACCEPT_MS) : 0n,
      userNickname: names.get(row.uid) ?? '',
      companionNickname: names.get(row.companion_uid) ?? '',
    };
  });
}

/** Ends without a game: a coupon can be used again. */
const closed = [OrderState.INVALID_UNPAID, OrderState.INVALID_REFUSED, OrderState.INVALID_CANCELLED, OrderState.INVALID_TIMEOUT];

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
    if (!moved) throw refusal(Code.FailedPrecondition, 'ORDER_CHANGED', 'This order has changed meanwhile');
    money?.();
    if (closed.includes(to)) database.run('UPDATE companion_coupon SET order_id = NULL WHERE order_id = ?', [order.id]);
    for (const uid of [order.uid, order.companion_uid]) {
      service.pushToUser(uid, OrderStatusEventSchema, { orderId: String(order.id), state: to });
    }
  });
}

const payBack = (service: Service, { id, uid, total }: OrderRow) =>
  void moveCoins(service, { requestId: `companion ${id} back`, to: uid, amount: Number(total), reason: `companion ${id} back` });

function finish(service: Service, order: OrderRow, to: OrderState): void {
  step(service, order, to, 'ended_at', () => {
    const amount = incomeOf(order);
    if (!amount) return;
    const reason = `companion ${order.id} income`;
    moveCoins(service, { requestId: reason, to: order.companion_uid, amount, currency: 'blueDiamond', reason });
  });
}

export const accept = (service: Service, order: OrderRow): void => step(service, order, OrderState.TRANSACTION, 'accepted_at');
export const serve = (service: Service, order: OrderRow): void => step(service, order, OrderState.NEED_CONFIRM, 'served_at');

/** Ends what nobody has paid, accepted or confirmed in time. */
export function endLateOrders(service: Service): void {
  const { database, now } = service;
  const late = database.all<OrderRow>(
    `SELECT * FROM companion_order WHERE (state = ?1 AND created_at <= ?2) OR (state = ?3 AND paid_at <= ?4) OR (state = ?5 AND served_at <= ?6)`,
    [OrderState.NEED_PAY, now() - PAY_MS, OrderState.NEED_ACCEPT, now() - ACCEPT_MS, OrderState.NEED_CONFIRM, now() - CONFIRM_MS],
  );
  for (const order of late) {
    const state = Number(order.state) as OrderState;
    if (state === OrderState.NEED_PAY) step(service, order, OrderState.INVALID_UNPAID, 'ended_at');
    else if (state === OrderState.NEED_ACCEPT) step(service, order, OrderState.INVALID_TIMEOUT, 'ended_at', () => payBack(service, order));
    else finish(service, order, OrderState.FINISHED_BY_COMPANION);
  }
}

const wrongState = () => refusal(Code.FailedPrecondition, 'ORDER_CHANGED', 'This order has changed meanwhile');

export function routes(router: Router, service: Service) {
  const { database, now } = service;

  const fresh = (orderId: string, asker: bigint) => {
    endLateOrders(service);
    return orderOf(service, orderId, asker);
  };
  /** A coupon makes the first game cheaper. */
  function priceOf(uid: bigint, skillId: string, times: number, couponId: string) {
    if (times < 1 || times > MOST_TIMES) throw refusal(Code.InvalidArgument, 'INVALID_TIMES', `Please order 1 to ${MOST_TIMES} games`);
    const skill = skillOf(service, skillId);
    const price = Number(skill.price);
    const coupon = usableCoupon(service, uid, couponId, price);
    const discount = discountWith(skill, coupon);
    const first = priceAfter(price, discount);
    return { skill, price, coupon, discount, first, total: first + priceAfter(price, Number(skill.discount)) * (times - 1) };
  }
  const isNewCustomer = (uid: bigint) =>
    !database.get('SELECT 1 FROM companion_order WHERE uid = ? AND accepted_at IS NOT NULL LIMIT 1', [uid]);

  router.rpc(Order.method.getPrice, ({ skillId, times, couponId }, context) => {
    const uid = callerOf(context);
    const { price, coupon, discount, first, total } = priceOf(uid, skillId, times, couponId);
    return {
      originalUnitPrice: price,
      discountedUnitPrice: first,
      originalTotalPrice: price * times,
      discountedTotalPrice: total,
      discountRate: discount,
      newCustomerPrice: coupon !== undefined && isNewCustomer(uid),
    };
  });

  router.rpc(Order.method.getCompanionOrderStatus, ({ targetUid }) => ({
    isBusy:
      database.get('SELECT 1 FROM companion_order WHERE companion_uid = ? AND state IN (?, ?)', [
        targetUid,
        OrderState.TRANSACTION,
        OrderState.NEED_ACCEPT,
      ]) !== undefined,
  }));

  router.rpc(Order.method.create, ({ companionUid, times, skillId, totalPrice, couponId, flashorderId }, context) => {
    const uid = callerOf(context);
    endLateOrders(service);
    const { skill, price, coupon, discount, total } = priceOf(uid, skillId, times, couponId);
    if (skill.uid !== companionUid) throw refusal(Code.InvalidArgument, 'SKILL_NOT_FOUND', 'This service is not offered any more');
    if (uid === companionUid) throw refusal(Code.InvalidArgument, 'OWN_SKILL', 'You can’t order yourself');
    if (blocks(service, companionUid, uid)) throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take your orders');
    if (total !== totalPrice) throw refusal(Code.FailedPrecondition, 'PRICE_NOT_EQUAL', 'The price has changed. Please look again');
    const given = skill.buy_n && times >= skill.buy_n ? times + 1 : times;
    const order = database.transaction(() => {
      const row = database.get<OrderRow>(
        `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, win_rank)
         VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING *`,
        [uid, companionUid, skill.collection, price, discount, given, total, OrderState.NEED_PAY, now(), skill.win_rank],
      )!;
      if (coupon) database.run('UPDATE companion_coupon SET order_id = ? WHERE id = ?', [row.id, coupon.id]);
      if (flashorderId) markOrdered(service, flashorderId, uid);
      // The order stands in the conversation of the two, where both can go on with it.
      const value = { orderId: String(row.id), companionUid, customerUid: uid, blueDiamond: incomeOf(row) };
      sendMessage(service, {
        sender: user(uid),
        receiver: user(companionUid),
        payload: { content: { case: 'accompanyOrderSystemMessage', value } },
      });
      return row;
    });
    return { gameAccompanyOrderInfo: displayed(service, [order], languageOf(context))[0] };
  });

  router.rpc(Order.method.pay, ({ orderId, price }, context) => {
    const uid = callerOf(context);
    const order = fresh(orderId, uid);
    if (order.uid !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only who has placed the order can pay it');
    if (Number(order.state) === OrderState.INVALID_UNPAID) throw refusal(Code.DeadlineExceeded, 'PAY_TIMEOUT', 'The time to pay is over');
    if (order.paid_at !== null) return {}; // paid already: an answer got lost on its way
    if (Number(order.state) !== OrderState.NEED_PAY) throw wrongState();
    if (Number(order.total) !== price)
      throw refusal(Code.FailedPrecondition, 'PRICE_NOT_EQUAL', 'The price has changed. Please look again');
    step(service, order, OrderState.NEED_ACCEPT, 'paid_at', () =>
      moveCoins(service, { requestId: `companion ${order.id}`, from: uid, amount: price, reason: `companion ${order.id}` }),
    );
    return {};
  });

  router.rpc(Order.method.accept, ({ orderId }, context) => {
    const uid = callerOf(context);
    const order = fresh(orderId, uid);
    if (order.companion_uid !== uid) throw refusal(Code.PermissionDenied, 'NO_PERMISSION', 'Only the companion can accept this order');
    if (Number(order.state) !== OrderState.NEED_ACCEPT) throw wrongState();
    accept(service, order);
    return {};
  });

  // The customer takes an order back, the companion refuses it. Once it is accepted, neither can.
  router.rpc(Order.method.cancel, ({ orderId }, context) => {
    const uid = callerOf(context);
    const order = fresh(orderId, uid);
    const state = Number(order.state) as OrderState;
    const refused = order.companion_uid === uid;
    if (state !== OrderState.NEED_ACCEPT && (refused || state !== OrderState.NEED_PAY)) throw wrongState();
    const to = refused ? OrderState.INVALID_REFUSED : OrderState.INVALID_CANCELLED;
    step(service, order, to, 'ended_at', () => order.paid_at !== null && payBack(service, order));
    return {};
  });

  // The companion says that it is done, the customer agrees.
  router.rpc(Order.method.confirm, ({ orderId }, context) => {
    const uid = callerOf(context);
    const order = fresh(orderId, uid);
    const state = Number(order.state) as OrderState;
    if (order.companion_uid === uid) {
      if (state !== OrderState.TRANSACTION) throw wrongState();
      serve(service, order);
    } else {
      if (state !== OrderState.TRANSACTION && state !== OrderState.NEED_CONFIRM) throw wrongState();
      finish(service, order, OrderState.FINISHED_BY_USER);
    }
    return {};
  });

  router.rpc(Order.method.getInfo, ({ orderId }, context) => ({
    gameAccompanyOrderInfo: displayed(service, [fresh(orderId, callerOf(context))], languageOf(context))[0],
  }));

  router.rpc(Order.method.getInfoList, (request, context) => {
    const { fromTimestamp, toTimestamp, orderStateList, isCompanion: received, loadMore } = request;
    const uid = callerOf(context);
    endLateOrders(service);
    const side = received ? 'companion_uid' : 'uid';
    // `toTimestamp` is the first moment of the last day that is wanted.
    const [from, to] = [fromTimestamp * 1000n, toTimestamp ? toTimestamp * 1000n + 86_400_000n : BigInt(now()) + 1n];
    const start = /^\d{1,18}$/.test(loadMore) ? BigInt(loadMore) : 2n ** 62n;
    const rows = database.all<OrderRow>(
      `SELECT * FROM companion_order WHERE ${side} = ? AND id < ? AND created_at >= ? AND created_at < ?
         AND (?5 = '[]' OR state IN (SELECT value FROM json_each(?5))) ORDER BY id DESC LIMIT ?6`,
      [uid, start, from, to, JSON.stringify(orderStateList), ORDERS_PER_PAGE + 1],
    );
    const shown = rows.slice(0, ORDERS_PER_PAGE);
    const sums = { received: 0, expected: 0, refunded: 0 };
    if (received) {
      const all = database.all<OrderRow>('SELECT * FROM companion_order WHERE companion_uid = ? AND created_at >= ? AND created_at < ?', [
        uid,
        from,
        to,
      ]);
      for (const order of all) {
        const state = Number(order.state) as OrderState;
        if (state === OrderState.FINISHED_BY_USER || state === OrderState.FINISHED_BY_COMPANION) sums.received += incomeOf(order);
        else if (state === OrderState.TRANSACTION || state === OrderState.NEED_CONFIRM) sums.expected += incomeOf(order);
        else if (order.paid_at !== null && order.ended_at !== null) sums.refunded += incomeOf(order);
      }
    }
    return {
      gameAccompanyOrderInfoList: displayed(service, shown, languageOf(context)),
      fromTimestamp,
      toTimestamp,
      loadMore: rows.length > shown.length ? String(shown.at(-1)!.id) : '',
      receivedBlueDiamond: BigInt(sums.received),
      notArrivedBlueDiamond: BigInt(sums.expected),
      refundBlueDiamond: BigInt(sums.refunded),
    };
  });
}
