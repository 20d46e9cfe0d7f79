/*
 * Takes orders for coins, and turns each paid one into coins, VIP points and gifts. An order is a
 * row in `pay_order`; the shop's purchase carries its id back, and `creditPurchase` moves the
 * coins under a request id made from it. Those payments are also the only record of who has bought
 * before, so the first offer and the bonus follow from counting them. The routes at the end place
 * and credit orders, and tell which offer is open to the caller.
 */
import { randomUUID } from 'node:crypto';
import { Code, type HandlerContext } from '@connectrpc/connect';
import { FirstTopUp, GetFirstTopUpAlertScene } from '#proto/firsttopup/firsttopup_pb';
import { GiftSrv } from '#proto/gift/gift_srv_pb';
import { LimitedTopUp, PackageStatus } from '#proto/limitedtopup/limitedtopup_pb';
import { Pay } from '#proto/pay/pay_pb';
import { callerOf, languageOf } from '#server/base/caller';
import { createLimit } from '#server/base/limits';
import { refusal } from '#server/base/refusal';
import type { Router, Service } from '#server/base/service';
import { named } from '#server/configuration/names';
import { addToBackpack } from '#server/gifts/backpack';
import { giftOf } from '#server/gifts/giftList';
import { nameIn } from '#server/gifts/lists';
import { pictureUrl } from '#server/pictures/pictures';
import { addVipPoints } from '#server/profile/vip';
import { type Product, priceText, productOf, products } from './products';
import { purchaseOf } from './testShop';
import { hasMoved, moveCoins } from './wallet';

/** How often somebody has bought coins, and when first */
const purchasesOf = ({ database }: Service, uid: bigint) =>
  database.get<{ count: bigint; first: bigint | null }>(
    "SELECT count(*) AS count, min(at) AS first FROM payment WHERE to_uid = ? AND request_id LIKE 'order %'",
    [uid],
  )!;
/**
 * An order that was placed but never paid doesn't count, nor does the extra payment of a bonus,
 * whose id starts with `bonus`.
 */
export const hasBought = (service: Service, uid: bigint): boolean => purchasesOf(service, uid).count > 0n;

const walletPage = '/omcCommonality/wallet/?fullScreen=0';
/** The same, over the lower half of a room */
export const walletInRoom = `${walletPage}&display_type=half&display_head=true&home_icon_type=wallet`;

/** What the first purchase brings, in a sentence; nothing for who has had it. */
const firstOfferFor = (service: Service, uid: bigint, language: string): string | undefined =>
  hasBought(service, uid) ? undefined : named('50% more coins with your first purchase', language);

/**
 * `from` is compared with the coins of a product, not its price: `coins_520` is just large enough.
 * `againAfterHours` is 336 hours, counted from the making of the last offer.
 */
export const BONUS = { coins: 100, from: 520, hours: 24, againAfterHours: 14 * 24 };

/**
 * For a day after the first purchase a second one of some size brings coins on top, and so does the next one of who was
 * about to hire somebody. Tells until when, if it still does.
 */
export function bonusUntil(service: Service, uid: bigint): number | undefined {
  const { database, now } = service;
  const { count, first } = purchasesOf(service, uid);
  // An offer holds only while the number of purchases is what it was when the offer was made. So
  // the next purchase uses it up, even one too small for the bonus, and no row has to be changed.
  const offer = database.get<{ made_at: bigint }>('SELECT made_at FROM bonus_offer WHERE uid = ? AND purchases = ?', [uid, count]);
  // An offer made for this count goes before the first purchase. Without one, only who has bought
  // exactly once has a start.
  const since = offer?.made_at ?? (count === 1n ? first : null);
  // Times are in milliseconds. With no start the sum is 86,400,000, a day after the epoch, which
  // is long past, so the next line returns nothing.
  const until = Number(since ?? 0n) + BONUS.hours * 3_600_000;
  return until > now() ? until : undefined;
}

/** Who has bought coins before gets such an offer once in a while. */
function offerBonus(service: Service, uid: bigint): void {
  const { database, now } = service;
  const { count } = purchasesOf(service, uid);
  // Without a purchase there is the first offer instead. An offer that still runs is left alone,
  // or each call would prolong it.
  if (!count || bonusUntil(service, uid)) return;
  // There is one row for each person. A later offer overwrites it only if the last is more than 14
  // days old; until then the old row stays with its old count. Somebody offered it at 2 purchases
  // who buys a third time gets nothing new before that.
  database.run('INSERT INTO bonus_offer VALUES (?1, ?2, ?3) ON CONFLICT DO UPDATE SET made_at = ?2, purchases = ?3 WHERE made_at < ?4', [
    uid,
    now(),
    count,
    now() - BONUS.againAfterHours * 3_600_000,
  ]);
}

/** Writes down who wants to buy what. The shop hands the order's id back with the purchase. */
export function placeOrder(service: Service, uid: bigint, productId: string): string {
  const product = productOf(productId);
  if (!product) throw refusal(Code.InvalidArgument, 'UNKNOWN_PRODUCT', 'This isn’t sold here');
  // This refuses early, before anything is paid. It can't be the only check, because orders placed
  // before the first purchase can still be paid after it.
  if (product.first && hasBought(service, uid)) {
    throw refusal(Code.FailedPrecondition, 'NOT_FIRST_RECHARGE', 'This offer is for the first purchase');
  }
  const id = randomUUID();
  // Nothing moves yet. The row keeps who ordered, and `creditPurchase` takes the receiver from
  // here.
  service.database.run('INSERT INTO pay_order VALUES (?, ?, ?, ?)', [id, uid, productId, service.now()]);
  return id;
}

/** Credits what a purchase paid for to whoever ordered it, once, however often and by whom it is reported. */
function creditPurchase(service: Service, token: string): Pick<Product, 'coins' | 'price'> {
  const { database } = service;
  const purchase = purchaseOf(service, token);
  // A missing purchase, order or product leaves `product` undefined, so one check below covers all
  // three.
  const order = purchase && database.get<{ uid: bigint; product: string }>('SELECT * FROM pay_order WHERE id = ?', [purchase.order_id]);
  const product = order && productOf(order.product);
  // The shop must have sold what was ordered: a purchase of `coins_100` can't settle an order for
  // `coins_11000`.
  if (!product || purchase.product !== product.id) {
    throw refusal(Code.InvalidArgument, 'UNKNOWN_PURCHASE', 'The shop knows nothing of this purchase');
  }
  const requestId = `order ${purchase.order_id}`;
  // The bonus has an id of its own, as `request_id` is unique and a second `order …` row would
  // count as another purchase.
  const bonusId = `bonus ${purchase.order_id}`;
  // One transaction holds it all, because a repeated report skips the whole block once the coins
  // have moved: points or gifts left out the first time would not be made up for.
  return database.transaction(() => {
    if (!hasMoved(service, requestId)) {
      // Several first offers can be ordered before one is paid: from the second on, the money brings what it always does.
      const isLate = product.first && hasBought(service, order.uid);
      // A second `first_small` for 0.99 thus brings what `coins_100` does: 100 coins and no gifts,
      // not 150 with ten of gift 1.
      const given = (isLate && products.find(({ first, price }) => !first && price === product.price)) || product;
      // This has to be asked before the coins move. Afterwards the purchase itself would count: a
      // first one would start its own day and earn the bonus at once, and a later one would have
      // ended the offer it was made under.
      const hasBonus = given.coins >= BONUS.from && bonusUntil(service, order.uid) !== undefined;
      moveCoins(service, { requestId, to: order.uid, amount: given.coins, reason: `bought ${given.id}` });
      if (hasBonus) moveCoins(service, { requestId: bonusId, to: order.uid, amount: BONUS.coins, reason: 'bonus' });
      // VIP points follow the coins of the product; the bonus adds none.
      addVipPoints(service, order.uid, given.coins);
      for (const [giftId, amount] of given.gifts ?? []) addToBackpack(service, order.uid, giftId, amount);
    }
    // Read back from the payments, so that a repeated report gets the same answer as the first:
    // 620 each time for `coins_520` with its bonus.
    const credited = database.get<{ coins: bigint }>('SELECT sum(amount) AS coins FROM payment WHERE request_id IN (?, ?)', [
      requestId,
      bonusId,
    ])!;
    return { coins: Number(credited.coins), price: product.price };
  });
}

function offerOf({ id, coins, price, usualPrice = price, gifts = [] }: Product, language: string) {
  // A gift that is no longer found in the list is left out of the offer, and out of its value.
  const given = gifts.flatMap(([giftId, amount]) => {
    const gift = giftOf(giftId);
    return gift ? [{ gift, amount }] : [];
  });
  // `value` is in coins: those of the product, plus the price of each gift times its number.
  // `displayOrgPrice` equals the price unless the product has a `usualPrice`, as with US$0.99
  // beside US$1.98.
  return {
    id,
    value: coins + given.reduce((sum, { gift, amount }) => sum + gift.price * amount, 0),
    displayPrice: priceText(price),
    displayOrgPrice: priceText(usualPrice),
    topUp: { productId: id, payChannel: 'test_shop', productTitle: id },
    prizes: [
      { name: named('Coins', language), num: `${coins}`, img: pictureUrl('coin') },
      ...given.map(({ gift, amount }) => ({
        name: nameIn(language, gift.name),
        num: `${amount}`,
        img: pictureUrl(gift.icon),
        coin: `${gift.price}`,
      })),
    ],
  };
}

export function routes(router: Router, service: Service) {
  router.rpc(Pay.method.createPayOrder, ({ productId }, context) => ({
    orderInfo: { orderId: placeOrder(service, callerOf(context), productId) },
  }));

  // The caller isn't asked for, since the order tells whose coins these are.
  router.rpc(Pay.method.verifyPayOrder, ({ receipt }) => {
    const { coins, price } = creditPurchase(service, receipt.value?.purchaseToken ?? '');
    return { coins, price, amount: price.toFixed(2), currencyCode: 'USD' };
  });

  // At most one of the two offers applies: the bonus needs a purchase, the first offer needs that
  // there is none.
  router.rpc(Pay.method.getActivePackages, (_request, context) => {
    const uid = callerOf(context);
    const until = bonusUntil(service, uid);
    if (until) {
      // Rounded up, so that the last part of a second still shows as 1 and not as 0.
      const expireIn = { seconds: BigInt(Math.ceil((until - service.now()) / 1000)) };
      const description = { minTopUpAmount: `${BONUS.from}`, packageValue: `${BONUS.coins}` };
      return {
        limitedTopUp: {
          tabUrl: walletPage,
          package: {
            status: PackageStatus.PACKAGE_STATUS_EFFECTIVE,
            timeInfo: { expireIn },
            description,
            extraCoin: BONUS.coins,
          },
        },
      };
    }
    const value = firstOfferFor(service, uid, languageOf(context));
    if (!value) return {};
    return {
      firstTopUp: {
        userQualification: { isQualified: true },
        gameAccompanyOrderTips: { value },
        gameAccompanyOrderUrl: walletPage,
      },
    };
  });

  // The answer is the same whether an offer was made or not; `getActivePackages` tells of it.
  const offer = (_request: unknown, context: HandlerContext) => {
    offerBonus(service, callerOf(context));
    return {};
  };
  router.rpc(LimitedTopUp.method.tryCreatePackageForGameAccompany, offer);
  router.rpc(LimitedTopUp.method.tryCreatePackageForGameAccompanyOrder, offer);

  // Said in rooms
  router.rpc(GiftSrv.method.getGiftDashboardTips, (_request, context) => {
    const value = firstOfferFor(service, callerOf(context), languageOf(context));
    return value ? { tipsOverwrite: { value }, url: walletInRoom } : {};
  });

  // At home it comes once a day, and not before somebody has had an evening here, or given something.
  const offered = createLimit(1, 20 * 60, service.now);
  // The limit comes last, so that somebody who is too new doesn't use up a turn.
  const isTimely = (uid: bigint) =>
    Boolean(
      service.database.get(
        'SELECT 1 FROM account WHERE uid = ?1 AND (created_at < ?2 OR EXISTS (SELECT 1 FROM gift_record WHERE sender = ?1))',
        [uid, service.now() - 12 * 3_600_000],
      ),
    ) && offered.takes(String(uid));
  router.rpc(FirstTopUp.method.getFirstTopUpAlert, ({ scene }, context) => {
    const uid = callerOf(context);
    // Who has bought never gets as far as the limit, and other scenes than the first-level page
    // don't touch it.
    const shouldShow = !hasBought(service, uid) && (scene !== GetFirstTopUpAlertScene.FIRST_LEVEL_PAGE || isTimely(uid));
    const offers = shouldShow ? products.filter(({ first }) => first) : [];
    return { shouldShow, packages: offers.map((offer) => offerOf(offer, languageOf(context))) };
  });
}
