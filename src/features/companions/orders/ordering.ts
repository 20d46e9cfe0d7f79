import { batch, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { ServiceError, unaryCall } from '#core/rpc';
import type { Scope } from '#core/scope';
import { canPay, coins, refreshCoinsQuietly } from '#features/wallet/balances';
import { openWallet } from '#features/wallet/openWallet';
import { lookupMessage, requestErrorText } from '#l10n';
import { GameAccompany } from '#proto/game_accompany/game_accompany_pb';
import type { SkillDetail } from '#proto/game_accompany/skills_pb';
import { type Coupon, CouponStatus } from '#proto/gameaccompany/coupons_pb';
import { type GetPriceResponse, Order } from '#proto/gameaccompany/order_pb';
import { runWithLoading, showRequestError, showTwoButtonDialog } from '#ui/overlay';
import { keepOrder, payOrder } from './order';

export const MOST_TIMES = 9999;

interface Wish {
  companionUid: bigint;
  collectionId: string;
  /** Which place of the app led there */
  from: string;
  /** The quick order that the companion has answered */
  flashOrderId?: string | undefined;
}

export const isUsable = ({ status }: Coupon): boolean => status === CouponStatus.NORMAL;

/** What somebody is about to order: the companion, how many games, with which coupon, and what that costs. */
export function createOrdering({ companionUid, collectionId, from, flashOrderId = '' }: Wish, scope: Scope) {
  const skill = signal<SkillDetail | undefined>(undefined);
  const coupons = signal<readonly Coupon[]>([]);
  const failure = signal<unknown>(undefined);
  // These three always belong together: a number and a coupon count once the service has told their price.
  const times = signal(1);
  const coupon = signal<Coupon | undefined>(undefined);
  const price = signal<GetPriceResponse | undefined>(undefined);
  /** Until the new price stands there, nobody can agree to it. */
  const isPricing = signal(false);

  const skillId = () => skill.peek()?.currentSkillIntroduction?.skillId ?? '';
  const idOf = (one: Coupon | undefined) => (one ? String(one.couponId) : '');

  async function reprice(wanted: number, wantedCoupon: Coupon | undefined): Promise<void> {
    if (isPricing.peek()) return;
    isPricing.value = true;
    try {
      const request = { skillId: skillId(), companionUid, times: wanted, couponId: idOf(wantedCoupon) };
      const fresh = await unaryCall(Order.method.getPrice, request, { signal: scope.signal });
      batch(() => {
        times.value = wanted;
        coupon.value = wantedCoupon;
        price.value = fresh;
      });
    } finally {
      isPricing.value = false;
    }
  }

  /** Without coupons one can order all the same. */
  async function loadCoupons() {
    try {
      const request = { companionUidList: [companionUid], collectionId };
      const { userCouponList } = await unaryCall(Order.method.batchGetAccompanyCoupon, request, { silent: true });
      coupons.value = userCouponList[0]?.couponList ?? [];
    } catch (error) {
      logWarn('order_confirm_page', 'the coupons are not known', error);
    }
  }

  async function load() {
    failure.value = undefined;
    try {
      const [{ skillDetail }] = await Promise.all([
        unaryCall(GameAccompany.method.getSkillDetailInfo, { uid: companionUid, collectionId }),
        loadCoupons(),
        refreshCoinsQuietly(), // whether they are enough
      ]);
      skill.value = skillDetail;
      // The best one stands first. Whoever has chosen already, also none, keeps to that.
      const isChosen = price.peek() !== undefined;
      const wanted = coupons.peek().find((one) => !isChosen || one.couponId === coupon.peek()?.couponId);
      await reprice(times.peek(), wanted && isUsable(wanted) ? wanted : undefined);
    } catch (error) {
      failure.value = error;
    }
  }

  const change = (wanted: number, wantedCoupon: Coupon | undefined) =>
    runWithLoading(() => reprice(wanted, wantedCoupon)).catch((error) => void showRequestError(error));
  async function setTimes(wanted: number): Promise<void> {
    if (wanted >= 1 && wanted <= MOST_TIMES && wanted !== times.peek()) await change(wanted, coupon.peek());
  }
  async function setCoupon(wanted: Coupon | undefined): Promise<void> {
    if (idOf(wanted) !== idOf(coupon.peek())) await change(times.peek(), wanted);
  }

  /** Somebody who is playing already may take long: the customer decides. */
  async function isWillingToWait(): Promise<boolean> {
    const { isBusy } = await unaryCall(Order.method.getCompanionOrderStatus, { targetUid: companionUid }, { silent: true }).catch(() => ({
      isBusy: false,
    }));
    if (!isBusy || scope.ended) return true;
    const sure = await showTwoButtonDialog({
      title: lookupMessage('order_playmate_busy_dialog_title'),
      message: lookupMessage('order_playmate_busy_dialog_content'),
    });
    return sure === true;
  }

  /** Some prices are only for who has bought coins before. */
  async function offerRecharge(error: ServiceError) {
    const wanted = await showTwoButtonDialog({
      message: requestErrorText(error),
      confirmLabel: lookupMessage('present_recharge'),
      stacked: true,
      dismissible: false,
    });
    if (wanted) await openWallet({ currency: 'goldCoin', from });
  }

  /** Places the order, pays it and gives its id. One that could not be paid waits on its page. */
  async function order(): Promise<string | undefined> {
    const total = price.peek()?.discountedTotalPrice;
    if (total === undefined || isPricing.peek()) return undefined;
    if (coins.peek() < total) {
      // The button offers coins then, and not to pay.
      if (!(await canPay(total)) && !scope.ended) await openWallet({ from });
      return undefined;
    }
    // Who goes back while it is on its way has thought better of it.
    if (!(await isWillingToWait()) || scope.ended) return undefined;
    const amount = times.peek();
    logInfo('order_confirm_page', `companionUID: ${companionUid}, amount:${amount}, skillID:${skillId()}, discountedTotalPrice:${total}`);
    const request = { companionUid, times: amount, skillId: skillId(), totalPrice: total, couponId: idOf(coupon.peek()) };
    try {
      return await runWithLoading(async () => {
        const { gameAccompanyOrderInfo } = await unaryCall(
          Order.method.create,
          { ...request, flashorderId: flashOrderId },
          { once: true, signal: scope.signal },
        );
        const placed = keepOrder(gameAccompanyOrderInfo!);
        await payOrder(placed).catch(showRequestError);
        await refreshCoinsQuietly();
        return placed.orderId;
      });
    } catch (error) {
      if (scope.ended) return undefined;
      showRequestError(error);
      if (error instanceof ServiceError && error.reason === 'NOT_FIRST_RECHARGE') await offerRecharge(error);
      else await load();
      return undefined;
    }
  }

  return { skill, times, price, isPricing, coupon, coupons, failure, load, setTimes, setCoupon, order };
}

export type Ordering = ReturnType<typeof createOrdering>;
