import { logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { type Scope, setScopedTimeout } from '#core/scope';
import { currentUserId, sessionScope } from '#core/session';
import { openBox } from '#core/store/box';
import { noteBought } from '#features/people/maySell';
import { lookupMessage, type PlainMessageKey } from '#l10n';
import { type Shop, ShopError, type ShopPurchase } from '#platform/shop';
import { Pay } from '#proto/pay/pay_pb';
import { runWithLoading, showLoading } from '#ui/overlay';
import { refreshCoinsQuietly } from './balances';

/** How a payment ended, as web pages and dialogs are told. */
export interface PayResult {
  code: number;
  msg: string;
  tip: string;
  amount: string;
  coins: string;
}

export const PAID = 0;
export const CANCELLED = 1;
const SHOP_FAILED = 6;
const NO_PRODUCT = -101;
/** It is paid, and the coins come as soon as the service can be reached. */
export const NOT_CONFIRMED = -103;
const NO_SHOP = -104;

const texts: Readonly<Record<number, PlainMessageKey>> = {
  [PAID]: 'wallet_pay_result_success',
  [CANCELLED]: 'wallet_pay_result_canceled',
  [SHOP_FAILED]: 'wallet_pay_result_fail',
  [NO_PRODUCT]: 'wallet_pay_get_product_fail',
  [NOT_CONFIRMED]: 'wallet_pay_result_fail_and_contact_service',
  [NO_SHOP]: 'wallet_pay_connection_inavailable_fail',
};

const resultOf = (code: number, answer: Partial<PayResult> = {}): PayResult => ({
  code,
  msg: lookupMessage(texts[code] ?? 'wallet_pay_result_unknown_fail'),
  tip: '',
  amount: '',
  coins: '',
  ...answer,
});

const log = 'PayManager';
/** Purchases that the service hasn't confirmed yet. They outlive the app. */
const keptPurchases = (uid: bigint) => openBox<ShopPurchase>(`pay_purchase_token_box_${uid}`);

type Listener = (result: PayResult) => void;

/** Goes on after so long, or at once when the scope ends. */
const pause = (ms: number, scope: Scope): Promise<void> =>
  new Promise((resolve) => {
    const waiting = scope.child('pause');
    waiting.own(resolve);
    setScopedTimeout(waiting, waiting.end, ms);
  });

export function createPayments(shop: Shop) {
  let buying: object | undefined;
  /** The tokens of purchases of which the service is being told */
  const reporting = new Set<string>();

  /**
   * Buys a product for an order of the service. The listener hears how it ended, which may take a while; by then the
   * service has credited what was bought. One thing is bought at a time: a second tap counts as thought better of.
   */
  async function startPay(productId: string, orderId: string, listener: Listener): Promise<void> {
    if (buying) return listener(resultOf(CANCELLED));
    const mine = {};
    buying = mine;
    const end = () => {
      if (buying === mine) buying = undefined;
    };
    await buy(productId, orderId, (result) => {
      end();
      listener(result);
    }).finally(end);
  }

  async function buy(productId: string, orderId: string, listener: Listener): Promise<void> {
    logInfo(log, `startPay:${productId},orderId:${orderId}`);
    // A shop that was away for a moment gets a second chance.
    if (!(await shop.canSell()) && !(await shop.canSell())) return listener(resultOf(NO_SHOP));
    let purchase: ShopPurchase;
    try {
      const [product] = await runWithLoading(() => shop.products([productId]));
      if (!product) return listener(resultOf(NO_PRODUCT));
      purchase = await shop.buy(product, orderId);
    } catch (error) {
      logWarn(log, 'nothing was bought', error);
      if (error instanceof ShopError && error.reason === 'cancelled') return listener(resultOf(CANCELLED));
      // It may have been paid all the same, and only the answer got lost.
      const paid = (await shop.unfinished().catch(() => [])).find((one) => one.orderId === orderId);
      if (!paid) return listener(resultOf(SHOP_FAILED));
      purchase = paid;
    }
    const endLoading = showLoading();
    await follow(purchase, (result) => {
      endLoading();
      listener(result);
    });
  }

  /** The purchase is kept here before the shop may forget it, and until the service knows of it. */
  async function follow(purchase: ShopPurchase, listener?: Listener) {
    const uid = currentUserId.peek();
    const scope = sessionScope();
    const isKept = await (await keptPurchases(uid)).set(purchase.token, purchase);
    const reported = report(uid, purchase, scope, listener);
    if (!isKept) await reported;
    await shop.finish(purchase).catch((error) => logWarn(log, 'the shop will offer this purchase again', error));
  }

  /** Tells the service until it has confirmed, with a second more between the attempts each time. */
  async function report(uid: bigint, purchase: ShopPurchase, scope: Scope, listener?: Listener): Promise<void> {
    reporting.add(purchase.token);
    scope.own(() => void reporting.delete(purchase.token));
    for (let failures = 0; !scope.ended; failures++) {
      try {
        const receipt = { case: 'googlePlayBillingPurchase', value: { sku: purchase.productId, purchaseToken: purchase.token } } as const;
        const { tip, amount, coins } = await unaryCall(Pay.method.verifyPayOrder, { receipt }, { silent: true });
        await (await keptPurchases(uid)).remove(purchase.token);
        noteBought();
        void refreshCoinsQuietly();
        return listener?.(resultOf(PAID, { tip, amount, coins: `${coins}` }));
      } catch (error) {
        logWarn(log, `a purchase is not confirmed yet, attempt ${failures + 1}`, error);
        if (failures === 3) listener?.(resultOf(NOT_CONFIRMED));
        if (failures >= 3) listener = undefined;
        await pause(failures * 1000, scope);
      }
    }
  }

  /** Brings to an end what a closed app or a lost network broke off: purchases kept here, and those that only the shop knows of. */
  async function resumePurchases(): Promise<void> {
    const uid = currentUserId.peek();
    const scope = sessionScope();
    const kept = [...(await keptPurchases(uid)).entries.values()];
    for (const purchase of kept) if (!reporting.has(purchase.token)) void report(uid, purchase, scope);
    const open = await shop.unfinished().catch(() => []);
    for (const purchase of open) {
      if (scope.ended) return;
      if (kept.some(({ token }) => token === purchase.token)) await shop.finish(purchase).catch(() => {});
      else await follow(purchase);
    }
  }

  return { startPay, resumePurchases };
}
