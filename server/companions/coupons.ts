import type { MessageInitShape } from '@bufbuild/protobuf';
import { Code } from '@connectrpc/connect';
import { DAY_MS } from '#core/clock';
import { type CouponSchema, CouponStatus, CouponType } from '#proto/gameaccompany/coupons_pb';
import { OrderState } from '#proto/gameaccompany/order_pb';
import { refusal } from '#server/base/refusal';
import type { Service } from '#server/base/service';
import type { Skill } from './skills';

/** What everybody gets for their first games with a companion. */
const welcome = [
  { percent: 80, highestPrice: 10_000, days: 7 },
  { percent: 50, highestPrice: 70, days: 3 },
];
/** For a review that helps others */
const thanks = { percent: 90, highestPrice: 10_000, days: 7 };
const WORTH_READING = 10;

export interface Coupon {
  id: bigint;
  uid: bigint;
  percent: bigint;
  highest_price: bigint;
  granted_at: bigint;
  expires_at: bigint;
  order_id: bigint | null;
  /** The order whose review it thanks for */
  granted_for: bigint | null;
  /** Whose unpaid order holds it */
  held_by: bigint | null;
}

function grant({ database, now }: Service, uid: bigint, { percent, highestPrice, days }: typeof thanks, orderId?: bigint): void {
  database.run(
    'INSERT INTO companion_coupon (uid, percent, highest_price, granted_at, expires_at, granted_for) VALUES (?, ?, ?, ?, ?, ?)',
    [uid, percent, highestPrice, now(), now() + days * DAY_MS, orderId],
  );
}

/** The coupons that somebody has and may still use; at first they are given some. */
export function couponsOf(service: Service, uid: bigint): Coupon[] {
  const { database, now } = service;
  if (!database.get('SELECT 1 FROM companion_coupon WHERE uid = ? AND granted_for IS NULL', [uid]))
    for (const coupon of welcome) grant(service, uid, coupon);
  return database.all<Coupon>(
    `SELECT companion_coupon.*, companion_uid AS held_by FROM companion_coupon
     LEFT JOIN companion_order ON companion_order.id = order_id
     WHERE companion_coupon.uid = ? AND expires_at > ? AND (order_id IS NULL OR state = ?) ORDER BY percent, expires_at`,
    [uid, now(), OrderState.NEED_PAY],
  );
}

/** Thanks for a review in somebody's own words. */
export function thankForReview(service: Service, uid: bigint, orderId: bigint, words: string): void {
  if (words.trim().length >= WORTH_READING) grant(service, uid, thanks, orderId);
}

/** Whether nobody has ever played for them. */
export const isNewCustomer = ({ database }: Service, uid: bigint): boolean =>
  !database.get('SELECT 1 FROM companion_order WHERE uid = ? AND accepted_at IS NOT NULL LIMIT 1', [uid]);

/** Whether it can be used for a game, or at all. A new order takes the place of an unpaid one with the same companion, and its coupon. */
function statusOf({ order_id, held_by, highest_price }: Coupon, skill?: Skill): CouponStatus {
  if (order_id !== null && held_by !== skill?.uid) return CouponStatus.LOCKED;
  return skill && skill.price > highest_price ? CouponStatus.LIMIT : CouponStatus.NORMAL;
}

/** Those that hold for such a game, the best first. */
const usableCoupons = (service: Service, uid: bigint, skill: Skill): Coupon[] =>
  couponsOf(service, uid).filter((coupon) => statusOf(coupon, skill) === CouponStatus.NORMAL);

/** What makes a game with this companion cheapest for somebody; companions read what they ask for themselves. */
export const bestCoupon = (service: Service, uid: bigint, skill: Skill): Coupon | undefined =>
  uid === skill.uid ? undefined : usableCoupons(service, uid, skill)[0];

export function usableCoupon(service: Service, uid: bigint, couponId: string, skill: Skill): Coupon | undefined {
  if (!couponId || couponId === '0') return undefined;
  const coupon = usableCoupons(service, uid, skill).find(({ id }) => String(id) === couponId);
  if (!coupon) throw refusal(Code.FailedPrecondition, 'COUPON_INVALID', 'This coupon can’t be used any more');
  return coupon;
}

export const couponInfo = (coupon: Coupon, skill?: Skill): MessageInitShape<typeof CouponSchema> => ({
  couponId: coupon.id,
  config: {
    couponType: CouponType.COUPON_TYPE_PERCENT_DISCOUNT,
    percent: Number(coupon.percent),
    limitAmount: Number(coupon.highest_price),
  },
  grantOrderId: String(coupon.granted_for ?? ''),
  status: statusOf(coupon, skill),
  grantAt: coupon.granted_at / 1000n,
  expireAt: coupon.expires_at / 1000n,
});
