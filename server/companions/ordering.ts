/*
 * Quotes prices and creates orders. priceOf serves both calls, so the total that a client was
 * quoted and the one that create works out come from the same formula, and create refuses if they
 * differ. After its checks, create has place write the order as unpaid and ties the coupon and the
 * quick order to it in one transaction. Paying is a separate call later.
 */
import { Code } from '@connectrpc/connect';
import { Order, OrderState } from '#proto/gameaccompany/order_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { blocks, needNoBlock } from '#server/contacts/follows';
import { needPatience } from '#server/contacts/gate';
import { needAble } from './attending';
import { takesOrders } from './centre';
import { isNewCustomer, usableCoupon } from './coupons';
import { displayedOrders } from './orderList';
import { endLateOrders, type OrderRow, replaceUnpaid, tellInChat } from './orders';
import { hasOffered, markOrdered } from './quickOrders';
import { discountWith, priceAfter, type Skill, skillOf } from './skills';

const MOST_TIMES = 9999;
/** Each one is told to somebody. */
const MOST_AN_HOUR = 60;

/** A coupon makes the first game cheaper. */
function priceOf(service: Service, uid: bigint, skillId: string, times: number, couponId: string) {
  if (times < 1 || times > MOST_TIMES) throw refusal(Code.InvalidArgument, 'INVALID_TIMES', `Please order 1 to ${MOST_TIMES} games`);
  const skill = skillOf(service, skillId);
  const price = Number(skill.price);
  const coupon = usableCoupon(service, uid, couponId, skill);
  const discount = discountWith(skill, coupon);
  const first = priceAfter(price, discount);
  // Only the first game has the coupon's discount, the others have the skill's own: if the first
  // comes to 50 and each further one to 90, three games cost 50 + 2 * 90 = 230. For a single game
  // the second part is 0.
  return { skill, price, coupon, discount, first, total: first + priceAfter(price, Number(skill.discount)) * (times - 1) };
}

interface NewOrder {
  skill: Skill;
  times: number;
  discount: number;
  total: number;
}

/** Leaves an order with the companion, to be paid. Who orders many games may get one more. */
export function place(service: Service, uid: bigint, { skill, times, discount, total }: NewOrder): OrderRow {
  // If the insert or the chat message fails, what replaceUnpaid has changed is undone too. As
  // create calls this within a transaction of its own, transactions have to nest.
  return service.database.transaction(() => {
    replaceUnpaid(service, uid, skill.uid);
    // With buy_n at 5, ordering 4 gives 4 games, 5 gives 6 and 10 gives 11: one more, not one for
    // every five. A buy_n of 0 means no such offer. The total was worked out from the games
    // ordered, so the extra one costs nothing.
    const given = skill.buy_n && times >= skill.buy_n ? times + 1 : times;
    // Price, discount and win_rank are copied into the order, which keeps them if the skill
    // changes later.
    const row = service.database.get<OrderRow>(
      `INSERT INTO companion_order (uid, companion_uid, collection, price, discount, times, total, state, created_at, win_rank)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) RETURNING *`,
      [uid, skill.uid, skill.collection, skill.price, discount, given, total, OrderState.NEED_PAY, service.now(), skill.win_rank],
    )!;
    tellInChat(service, row);
    return row;
  });
}

export function routes(router: Router, service: Service) {
  const { database, now } = service;
  // One counter for the lifetime of these routes, kept by uid.
  const placed = createLimit(MOST_AN_HOUR, 60, now);

  router.rpc(Order.method.getPrice, ({ skillId, times, couponId }, context) => {
    const uid = callerOf(context);
    const { price, coupon, discount, first, total } = priceOf(service, uid, skillId, times, couponId);
    // The totals are for the games asked for, without the one that place may add. The price for
    // new customers needs both a usable coupon and a customer who is new.
    return {
      originalUnitPrice: price,
      discountedUnitPrice: first,
      originalTotalPrice: price * times,
      discountedTotalPrice: total,
      discountRate: discount,
      newCustomerPrice: coupon !== undefined && isNewCustomer(service, uid),
    };
  });

  // An order that waits for the customer's confirmation no longer makes the companion busy.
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
    const { skill, coupon, discount, total } = priceOf(service, uid, skillId, times, couponId);
    // The skill's id leads to a companion by itself. It has to be the one named in the request,
    // since the checks below use companionUid but place writes skill.uid.
    if (skill.uid !== companionUid) throw refusal(Code.InvalidArgument, 'SKILL_NOT_FOUND', 'This service is not offered any more');
    if (uid === companionUid) throw refusal(Code.InvalidArgument, 'OWN_SKILL', 'You can’t order yourself');
    // Who has offered to play takes this one, whatever they do with others.
    const isTaken = takesOrders(service, companionUid) || hasOffered(service, flashorderId, uid, companionUid);
    // Being blocked and not taking orders give the same refusal, so the customer can't tell one
    // from the other.
    if (blocks(service, companionUid, uid) || !isTaken)
      throw refusal(Code.PermissionDenied, 'BLOCKED', 'This person doesn’t take your orders');
    needNoBlock(service, uid, companionUid);
    needPatience(service, uid, companionUid);
    needAble(service, companionUid, uid, skill.collection);
    if (total !== totalPrice) throw refusal(Code.FailedPrecondition, 'PRICE_NOT_EQUAL', 'The price has changed. Please look again');
    // Counted after all the checks, so refused attempts don't use up the hour's allowance.
    placed.count(`${uid}`);
    // The order, the coupon and the quick order change together or not at all; otherwise a coupon
    // could stay usable after its order was placed. place comes first because the other two steps
    // follow from the new order, and the coupon needs its id.
    const order = database.transaction(() => {
      const row = place(service, uid, { skill, times, discount, total });
      if (coupon) database.run('UPDATE companion_coupon SET order_id = ? WHERE id = ?', [row.id, coupon.id]);
      if (flashorderId) markOrdered(service, flashorderId, uid);
      return row;
    });
    return { gameAccompanyOrderInfo: displayedOrders(service, [order], languageOf(context))[0] };
  });
}
