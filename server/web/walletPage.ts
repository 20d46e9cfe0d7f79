import { named } from '#server/configuration/names';
import type { Service } from '#server/service';
import { BONUS, bonusUntil, hasBought } from '#server/wallet/orders';
import { priceText, soldTo } from '#server/wallet/products';
import { balanceOf, type Currency, moveCoins } from '#server/wallet/wallet';

type Asked = Readonly<Record<string, unknown>>;

/** How many crystals one can get at a time. Each costs a coin. */
const exchanges = [10, 50, 100, 500];

export function exchangeCoins(service: Service, uid: bigint, { amount, requestId }: Asked) {
  const wanted = exchanges.find((one) => one === amount);
  if (!wanted) return {};
  service.database.transaction(() => {
    moveCoins(service, { requestId: `exchange ${uid} ${requestId}`, from: uid, amount: wanted, reason: 'crystals' });
    moveCoins(service, { requestId: `crystals ${uid} ${requestId}`, to: uid, amount: wanted, currency: 'amethyst', reason: 'crystals' });
  });
  return {};
}

/** What companions earn is theirs to spend: a coin for each diamond. */
export function spendIncome(service: Service, uid: bigint, { requestId }: Asked) {
  service.database.transaction(() => {
    const amount = Number(balanceOf(service, uid, 'blueDiamond'));
    if (!amount) return;
    moveCoins(service, { requestId: `income ${uid} ${requestId}`, from: uid, amount, currency: 'blueDiamond', reason: 'income' });
    moveCoins(service, { requestId: `income coins ${uid} ${requestId}`, to: uid, amount, reason: 'income' });
  });
  return {};
}

const walletTexts = [
  'Wallet',
  'Coins',
  'Crystals',
  'Get crystals for coins',
  'Diamonds from orders and calls',
  'Change into coins',
  'Buy coins',
  'Latest payments',
  'This is a test shop: nothing is charged.',
  'Network error',
  'Cancel',
  'Confirm',
];

/** What coins have moved for, by the reasons that `moveCoins` was given; the first that fits. What people get besides is a reward. */
const occasions: readonly (readonly [RegExp, string])[] = [
  [/ (back|returned)$/, 'Refunded'],
  [/gift/, 'Gift'],
  [/^companion/, 'Playmate order'],
  [/^call/, 'Voice call'],
  [/^lucky bag/, 'Lucky bag'],
  [/wheel/, 'Lucky wheel'],
  [/^championship/, 'Tournament'],
  [/^background/, 'Room background'],
  [/^decoration/, 'Decorations'],
  [/^fly message/, 'Message'],
  [/^crystals/, 'Crystals'],
  [/^income/, 'Diamonds from orders and calls'],
  [/^bought/, 'Recharge'],
];
const occasionOf = (reason: string): string => occasions.find(([pattern]) => pattern.test(reason))?.[1] ?? 'Reward';

/** The latest coins and diamonds that came and went, and the crystals that were played for. A call is paid by the minute, and stands there once. */
const latestPayments = ({ database }: Service, uid: bigint) =>
  database.all<{ amount: bigint; currency: Currency; reason: string; at: bigint }>(
    `SELECT sum(iif(to_uid = ?1, amount, -amount)) AS amount, currency, reason, max(at) AS at
     FROM (SELECT * FROM payment WHERE (currency NOT IN ('amethyst', 'bean') OR reason LIKE 'championship%') AND (from_uid = ?1 OR to_uid = ?1) ORDER BY at DESC LIMIT 500)
     GROUP BY currency, iif(reason LIKE 'call % minute %', substr(reason, 1, instr(reason, ' minute')), request_id)
     HAVING sum(iif(to_uid = ?1, amount, -amount)) <> 0 ORDER BY at DESC LIMIT 20`,
    [uid],
  );

const pictures: Record<Currency, string> = { coin: 'coin', amethyst: 'crystal-ball', blueDiamond: 'gem-stone', bean: 'bean' };

/** What somebody has, what they can buy, and what came and went. */
export function describeWallet(service: Service, uid: bigint, { language }: Asked) {
  const isMore = bonusUntil(service, uid) !== undefined;
  return {
    texts: Object.fromEntries(walletTexts.map((text) => [text, named(text, String(language))])),
    coins: Number(balanceOf(service, uid)),
    crystals: Number(balanceOf(service, uid, 'amethyst')),
    diamonds: Number(balanceOf(service, uid, 'blueDiamond')),
    exchanges,
    products: soldTo(!hasBought(service, uid)).map(({ id, coins, usualCoins, price }) => ({
      id,
      ...(isMore && coins >= BONUS.from ? { coins: coins + BONUS.coins, usualCoins: coins } : { coins, usualCoins }),
      price: priceText(price),
    })),
    payments: latestPayments(service, uid).map(({ amount, currency, reason, at }) => ({
      amount: Number(amount),
      picture: pictures[currency],
      what: named(occasionOf(reason), String(language)),
      at: Number(at),
    })),
  };
}
