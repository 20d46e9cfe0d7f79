import { computed, signal } from '@preact/signals';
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

/** How many, and what makes them cheaper */
interface Games {
  times: number;
  coupon?: Coupon | undefined;
}

export const isUsable = ({ status }: Coupon): boolean => status === CouponStatus.NORMAL;

/** What somebody is about to order: the companion, how many games, with which coupon, and what that costs. */
export function createOrdering({ companionUid, collectionId, from, flashOrderId = '' }: Wish, scope: Scope) {
  const skill = signal<SkillDetail | undefined>(undefined);
  const coupons = signal<readonly Coupon[]>([]);
  const failure = signal<unknown>(undefined);
  const wanted = signal<Games>({ times: 1 });
  const priced = signal<{ games: Games; price: GetPriceResponse } | undefined>(undefined);
  /** How many games the person has chosen by now: the price follows. */
  const times = computed(() => wanted.value.times);
  const coupon = computed(() => priced.value?.games.coupon);
  const price = computed(() => priced.value?.price);
  /** Until the price of what is wanted stands there, nobody can agree to it. */
  const isPricing = computed(() => priced.value?.games !== wanted.value);

  const skillId = () => skill.peek()?.currentSkillIntroduction?.skillId ?? '';
  const idOf = (one: Coupon | undefined) => (one ? String(one.couponId) : '');

  /** Whoever taps faster than the service answers is told only what the last choice costs. */
  async function choose(games: Games): Promise<void> {
    wanted.value = games;
    try {
      const request = { skillId: skillId(), companionUid, times: games.times, couponId: idOf(games.coupon) };
      const fresh = await unaryCall(Order.method.getPrice, request, { signal: scope.signal });
      if (wanted.peek() === games) priced.value = { games, price: fresh };
    } catch (error) {
      if (wanted.peek() !== games) return;
      wanted.value = priced.peek()?.games ?? games;
      throw error;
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
      const best = coupons.peek().find((one) => !isChosen || one.couponId === coupon.peek()?.couponId);
      await choose({ times: times.peek(), coupon: best && isUsable(best) ? best : undefined });
    } catch (error) {
      failure.value = error;
    }
  }

  async function setTimes(count: number): Promise<void> {
    if (count >= 1 && count <= MOST_TIMES && count !== times.peek())
      await choose({ ...wanted.peek(), times: count }).catch(showRequestError);
  }
  async function setCoupon(chosen: Coupon | undefined): Promise<void> {
    if (idOf(chosen) !== idOf(wanted.peek().coupon)) await choose({ ...wanted.peek(), coupon: chosen }).catch(showRequestError);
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
    const [amount, couponId] = [times.peek(), idOf(coupon.peek())];
    if (total === undefined || isPricing.peek()) return undefined;
    if (coins.peek() < total) {
      // The button offers coins then, and not to pay.
      if (!(await canPay(total)) && !scope.ended) await openWallet({ from });
      return undefined;
    }
    // Who goes back while it is on its way has thought better of it.
    if (!(await isWillingToWait()) || scope.ended) return undefined;
    logInfo('order_confirm_page', `companionUID: ${companionUid}, amount:${amount}, skillID:${skillId()}, discountedTotalPrice:${total}`);
    const request = { companionUid, times: amount, skillId: skillId(), totalPrice: total, couponId };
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
