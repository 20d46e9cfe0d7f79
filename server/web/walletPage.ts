/*
 * Answers the wallet page and its two exchanges: coins into crystals, and diamonds earned from
 * orders into coins. Each exchange takes one currency and gives the other in a single transaction,
 * one for one. describeWallet gathers balances, products and the bill; in the wallet, crystals are
 * "amethyst" and diamonds "blueDiamond".
 */
import type { Question } from '#server/base/json';
import type { Service } from '#server/base/service';
import { textsIn } from '#server/configuration/names';
import { BONUS, bonusUntil, hasBought } from '#server/wallet/orders';
import { priceText, soldTo } from '#server/wallet/products';
import { balanceOf, moveCoins } from '#server/wallet/wallet';
import { billOf } from './bill';

/** How many crystals one can get at a time. Each costs a coin. */
const exchanges = [10, 50, 100, 500];

export function exchangeCoins(service: Service, uid: bigint, { amount, requestId }: Question<'amount'>) {
  // Only the listed amounts pass, and only as numbers: 50 is found, 60 and "50" are not, and then
  // nothing moves.
  const wanted = exchanges.find((one) => one === amount);
  if (!wanted) return {};
  // Both moves stand or fall together, so coins can't go without crystals coming. Each has its own
  // request ID, told apart by its first word.
  service.database.transaction(() => {
    moveCoins(service, { requestId: `exchange ${uid} ${requestId}`, from: uid, amount: wanted, reason: 'crystals' });
    moveCoins(service, { requestId: `crystals ${uid} ${requestId}`, to: uid, amount: wanted, currency: 'amethyst', reason: 'crystals' });
  });
  return {};
}

/** What companions earn is theirs to spend: a coin for each diamond. */
export function spendIncome(service: Service, uid: bigint, { requestId }: Question<never>) {
  service.database.transaction(() => {
    // Read inside the transaction, so that the amount taken is the balance at that moment. All of
    // it is changed at once.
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
  'More',
  'This is a test shop: nothing is charged.',
  'Network error',
  'Cancel',
  'Confirm',
] as const;

/** What somebody has, what they can buy, and what came and went. */
export function describeWallet(service: Service, uid: bigint, { language, payments }: { language: string; payments?: unknown }) {
  // While a bonus runs, products from BONUS.from coins upwards show the raised amount, with their
  // regular coins as the usual ones; smaller ones stay as they are.
  const isMore = bonusUntil(service, uid) !== undefined;
  return {
    texts: textsIn(language, walletTexts),
    coins: Number(balanceOf(service, uid)),
    crystals: Number(balanceOf(service, uid, 'amethyst')),
    diamonds: Number(balanceOf(service, uid, 'blueDiamond')),
    exchanges,
    products: soldTo(!hasBought(service, uid)).map(({ id, coins, usualCoins, price }) => ({
      id,
      ...(isMore && coins >= BONUS.from ? { coins: coins + BONUS.coins, usualCoins: coins } : { coins, usualCoins }),
      price: priceText(price),
    })),
    ...billOf(service, uid, language, Number(payments)),
  };
}
