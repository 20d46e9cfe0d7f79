/**
 * Runs the wallet: balances, coins for sale, crystals for coins, income to spend, and past
 * payments. show reads the whole wallet and rewires the buttons with each draw, so handlers work
 * with the latest token and amounts. Every action ends in another draw instead of changing numbers
 * on the page. Only the count of payments to ask for lives on between draws.
 */
const { make, number } = app;
const CANCELLED = 1;
/** Whoever is short of something else than coins comes for this. */
const PARTS = { crystal: 'exchanges', diamond: 'income' };
const MORE_PAYMENTS = 40;
const $ = (id) => document.getElementById(id);
const picture = (name, size) => make('img', { src: `/pictures/${name}.svg`, alt: '', width: size, height: size });
/**
 * Kept outside show, so a redraw after a purchase asks for as many payments as were opened before.
 */
let payments = 0;

/**
 * usualCoins is optional; when present it stands struck through beside the coins now offered.
 */
function row({ id, coins, usualCoins, price }, buy) {
  const amount = make('span', {}, number(coins), ...(usualCoins ? [' ', make('s', { textContent: number(usualCoins) })] : []));
  const button = make('button', { type: 'button' }, picture('coin', 32), amount, make('span', { className: 'price', textContent: price }));
  button.onclick = () => buy(id, button);
  return make('li', {}, button);
}

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const wallet = await app.fetchAs(token, 'wallet', { language, payments });
  app.translate(language, wallet.texts);
  const moment = new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeStyle: 'short', numberingSystem: 'latn' });

  app.tell('setTitleBar', { title: wallet.texts.Wallet });
  $('coins').textContent = number(wallet.coins);
  $('crystals').textContent = number(wallet.crystals);
  $('crystals').title = wallet.texts.Crystals;
  $('diamonds').textContent = number(wallet.diamonds);
  $('income').hidden = !wallet.diamonds;
  $('spend').onclick = () =>
    app.press($('spend'), async () => {
      await app.fetchAs(token, 'spendIncome');
      await app.begin(show);
    });
  $('products').replaceChildren(...wallet.products.map((product) => row(product, buy)));
  // The same amount counts as crystals received and coins paid, so 100 crystals need 100 coins,
  // and with 99 the button is disabled.
  const crystals = (amount) => {
    const exchange = (event) =>
      app.press(event.currentTarget, async () => {
        // A no ends it before the exchange is sent.
        if (!(await app.confirm(`${number(amount)} ${wallet.texts.Crystals}`, number(amount)))) return;
        await app.fetchAs(token, 'exchange', { amount });
        await app.begin(show);
      });
    const button = { type: 'button', disabled: amount > wallet.coins, onclick: exchange };
    return make('li', {}, make('button', button, picture('crystal-ball', 24), number(amount), app.price(number(amount))));
  };
  $('exchanges').replaceChildren(...wallet.exchanges.map(crystals));
  const payment = ({ amount, picture: currency, what, subject, at }) => {
    const about = subject ? [' · ', make('bdi', { textContent: subject })] : [];
    const when = make('span', { className: 'quiet', textContent: moment.format(at) });
    // The sign is written apart from the number, hence Math.abs: 50 becomes +50 and -50 becomes
    // −50.
    const coins = make('bdi', {}, `${amount > 0 ? '+' : '−'}${number(Math.abs(amount))} `, picture(currency, 14));
    return make('li', {}, make('span', {}, what, ...about, when), coins);
  };
  $('payments').replaceChildren(...wallet.payments.map(payment));
  $('bill').hidden = !wallet.payments.length;
  $('more').hidden = !wallet.hasMorePayments;
  $('more').onclick = () =>
    app.press($('more'), async () => {
      // With 20 shown the next request asks for 60: the whole list again, longer, because the draw
      // replaces it.
      payments = wallet.payments.length + MORE_PAYMENTS;
      await app.begin(show);
    });
  // Read before the page is revealed, so only the first draw scrolls to the part wanted. Later
  // ones leave the person where they are.
  const isFirst = document.querySelector('main').hidden;
  document.querySelector('main').hidden = false;
  if (isFirst) $(PARTS[new URLSearchParams(location.search).get('currencyType')])?.scrollIntoView();

  // A declaration, so it can be used further up. The order must exist first, because the app's
  // payment needs its id. Code 0 draws the new balance, a cancelled payment passes silently, and
  // any other code shows the app's message.
  function buy(productId, button) {
    return app.press(button, async () => {
      const { orderId } = await app.fetchAs(token, 'order', { productId });
      const { code, msg } = await app.ask('inAppPay', { productId, orderId });
      if (!code) await app.begin(show);
      else if (code !== CANCELLED) app.notice(msg);
    });
  }
}

// Coins also come from elsewhere: from another device, or late from the shop.
window.walletUpdate = () => show().catch(() => {});
// The app answers this with an offer of coins, which isn't for who has come to change diamonds into them.
app.begin(show).then(() => $('income').hidden && app.tell('walletPageLoadComplete'));
