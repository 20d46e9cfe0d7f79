const CANCELLED = 1;
/** Whoever is short of something else than coins comes for this. */
const PARTS = { crystal: 'exchanges', diamond: 'income' };
const MORE_PAYMENTS = 40;
const $ = (id) => document.getElementById(id);
let payments = 0;

function row(product, number, orderFor) {
  const button = document.createElement('button');
  button.type = 'button';
  const icon = Object.assign(new Image(32, 32), { src: '/pictures/coin.svg', alt: '' });
  const price = Object.assign(document.createElement('span'), { className: 'price', textContent: product.price });
  const coins = document.createElement('span');
  coins.append(number(product.coins));
  if (product.usualCoins) coins.append(' ', Object.assign(document.createElement('s'), { textContent: number(product.usualCoins) }));
  button.append(icon, coins, price);
  button.onclick = () => orderFor(product.id, button);
  const item = document.createElement('li');
  item.append(button);
  return item;
}

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const wallet = await app.fetchAs(token, 'wallet', { language, payments });
  app.translate(language, wallet.texts);
  const formats = new Intl.NumberFormat(language, { numberingSystem: 'latn' });
  const number = (value) => formats.format(value);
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
  $('products').replaceChildren(...wallet.products.map((product) => row(product, number, buy)));
  const crystals = (amount) => {
    const button = Object.assign(document.createElement('button'), { type: 'button', disabled: amount > wallet.coins });
    button.append(
      Object.assign(new Image(24, 24), { src: '/pictures/crystal-ball.svg', alt: '' }),
      number(amount),
      app.price(number(amount)),
    );
    button.onclick = () =>
      app.press(button, async () => {
        if (!(await app.confirm(`${number(amount)} ${wallet.texts.Crystals}`, number(amount)))) return;
        await app.fetchAs(token, 'exchange', { amount });
        await app.begin(show);
      });
    const item = document.createElement('li');
    item.append(button);
    return item;
  };
  $('exchanges').replaceChildren(...wallet.exchanges.map(crystals));
  $('payments').replaceChildren(
    ...wallet.payments.map(({ amount, picture, what, subject, at }) => {
      const line = document.createElement('li');
      const label = document.createElement('span');
      const when = Object.assign(document.createElement('span'), { className: 'quiet', textContent: moment.format(at) });
      const coins = document.createElement('bdi');
      coins.append(
        `${amount > 0 ? '+' : '−'}${number(Math.abs(amount))} `,
        Object.assign(new Image(14, 14), { src: `/pictures/${picture}.svg`, alt: '' }),
      );
      label.append(what);
      if (subject) label.append(' · ', Object.assign(document.createElement('bdi'), { textContent: subject }));
      label.append(when);
      line.append(label, coins);
      return line;
    }),
  );
  $('bill').hidden = !wallet.payments.length;
  $('more').hidden = !wallet.hasMorePayments;
  $('more').onclick = () =>
    app.press($('more'), async () => {
      payments = wallet.payments.length + MORE_PAYMENTS;
      await app.begin(show);
    });
  const isFirst = document.querySelector('main').hidden;
  document.querySelector('main').hidden = false;
  if (isFirst) $(PARTS[new URLSearchParams(location.search).get('currencyType')])?.scrollIntoView();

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
