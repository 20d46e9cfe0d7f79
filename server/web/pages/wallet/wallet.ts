/*
 * Shows what the person has in coins, crystals and diamonds, and handles buying, exchanging and
 * spending them. Each draw fetches the wallet whole and gives the buttons new handlers bound to
 * that answer. When an action succeeds it calls show again, and the app can do so from outside
 * through walletUpdate. The first draw alone may scroll to the part the address asks for.
 */
import type { Answers } from '../../pages';
import { ask, begin, called, confirm, fetchAs, notice, pressed, tell, translate } from '../app';
import { find, image, make, moment, number, priced } from '../elements';

type Wallet = Answers['wallet'];

const CANCELLED = 1;
/** Whoever is short of something else than coins comes for this. */
const parts: Readonly<Record<string, string>> = { crystal: 'exchanges', diamond: 'income' };
const MORE_PAYMENTS = 40;
const pictureOf = (name: string, size: number) => image(`/pictures/${name}.svg`, size);
/**
 * The number of payments to ask for. It outlives a draw, so lists that were lengthened stay long
 * when something is bought.
 */
let payments = 0;

function paymentOf({ amount, picture, what, subject, at }: Wallet['payments'][number]) {
  const about = subject ? [' · ', make('bdi', { textContent: subject })] : [];
  const when = make('span', { className: 'quiet', textContent: moment(at) });
  // Math.abs drops the number's own sign, as a sign is already written before it: -30 reads −30,
  // 30 reads +30.
  const coins = make('bdi', {}, `${amount > 0 ? '+' : '−'}${number(Math.abs(amount))} `, pictureOf(picture, 14));
  return make('li', {}, make('span', {}, what, ...about, when), coins);
}

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const wallet = await fetchAs(token, 'wallet', { language, payments });
  const { texts } = wallet;
  translate(language, texts);
  tell('setTitleBar', { title: texts.Wallet });
  find('coins').textContent = number(wallet.coins);
  find('crystals').textContent = number(wallet.crystals);
  find('crystals').title = texts.Crystals;
  find('diamonds').textContent = number(wallet.diamonds);
  // With no diamonds there is nothing to spend, and the last line of the script reads this same
  // flag.
  find('income').hidden = !wallet.diamonds;
  find('spend').onclick = pressed(async () => {
    await fetchAs(token, 'spendIncome');
    await begin(show);
  });

  const productOf = ({ id: productId, coins, usualCoins, price }: Wallet['products'][number]) => {
    // Three steps in a fixed order: the server makes the order, the app takes the payment for its
    // id, and a result of 0 redraws. Whoever cancels sees nothing; other codes bring up the app's
    // message.
    const buy = pressed(async () => {
      const { orderId } = await fetchAs(token, 'order', { productId });
      const { code, msg } = await ask('inAppPay', { productId, orderId });
      if (!code) await begin(show);
      else if (code !== CANCELLED) notice(msg);
    });
    // An offer of 120 in place of 100 shows 120 with 100 struck through; without usualCoins the
    // number stands alone.
    const amount = make('span', {}, number(coins), ...(usualCoins ? [' ', make('s', { textContent: number(usualCoins) })] : []));
    const cost = make('span', { className: 'price', textContent: price });
    return make('li', {}, make('button', { type: 'button', onclick: buy }, pictureOf('coin', 32), amount, cost));
  };
  find('products').replaceChildren(...wallet.products.map(productOf));

  // One amount serves both sides, crystals gained and coins paid. It may equal the coins held, but
  // not exceed them.
  const exchangeOf = (amount: number) => {
    const exchange = pressed(async () => {
      // Asked before the request, so a refusal costs nothing.
      if (!(await confirm(`${number(amount)} ${texts.Crystals}`, number(amount)))) return;
      await fetchAs(token, 'exchange', { amount });
      await begin(show);
    });
    const button = { type: 'button' as const, disabled: amount > wallet.coins, onclick: exchange };
    return make('li', {}, make('button', button, pictureOf('crystal-ball', 24), number(amount), priced(number(amount))));
  };
  find('exchanges').replaceChildren(...wallet.exchanges.map(exchangeOf));

  find('payments').replaceChildren(...wallet.payments.map(paymentOf));
  find('bill').hidden = !wallet.payments.length;
  find('more').hidden = !wallet.hasMorePayments;
  find('more').onclick = pressed(async () => {
    // Counts from what came, not from what was asked: 25 received makes the next request 65. The
    // longer list then replaces the shorter one.
    payments = wallet.payments.length + MORE_PAYMENTS;
    await begin(show);
  });
  const main = document.querySelector('main')!;
  // hidden has to be read before it is cleared; it is what tells the first draw from later ones,
  // which must not move the page.
  const isFirst = main.hidden;
  main.hidden = false;
  if (isFirst) find(parts[new URLSearchParams(location.search).get('currencyType') ?? ''] ?? '')?.scrollIntoView();
}

// Coins also come from elsewhere: from another device, or late from the shop.
called.walletUpdate = () => show().catch(() => {});
// The app answers this with an offer of coins, which isn't for who has come to change diamonds into them.
void begin(show).then(() => find('income').hidden && tell('walletPageLoadComplete'));
