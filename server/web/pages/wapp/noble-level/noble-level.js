/**
 * Lists the premium ranks with what they bring, and sells them for coins. show fetches balance and
 * ranks, then builds a card for each rank, with a buy button where the server says it is sold.
 * After a purchase, and whenever the page shows again, show runs anew and replaces the cards.
 */
const { make, number, days } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, coins, ranks } = await app.fetchAs(token, 'premium', { language });
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts.Aristocracy });

  // Having exactly the price is enough: with 500 coins, a rank for 500 can be bought and one for
  // 501 is disabled, with the reason as its title.
  const buy = ({ level, name, price }) =>
    make(
      'button',
      {
        type: 'button',
        disabled: price > coins,
        title: price > coins ? texts['Not enough coins'] : '',
        onclick: (event) =>
          app.press(event.currentTarget, async () => {
            if (!(await app.confirm(name, number(price)))) return;
            await app.fetchAs(token, 'buyPremium', { level });
            // Fetches everything again, because a purchase changes the balance and the days left.
            await app.begin(show);
          }),
      },
      app.price(number(price)),
    );

  const card = (rank) =>
    make(
      'section',
      { className: rank.daysLeft ? 'own' : '' },
      make(
        'header',
        {},
        make('img', { src: rank.brings[0].picture, alt: '', width: 44, height: 44 }),
        make('h2', { textContent: rank.name }, ...(rank.daysLeft ? [make('small', { textContent: days(rank.daysLeft) })] : [])),
        ...(rank.isSold ? [buy(rank)] : []),
      ),
      make('ul', {}, ...rank.brings.map(({ name, picture }) => make('li', {}, make('img', { src: picture, alt: '' }), name))),
    );

  document.getElementById('coins').textContent = number(coins);
  document.getElementById('ranks').replaceChildren(...ranks.map(card));
  document.querySelector('main').hidden = false;
}

void app.begin(show);
// Coins may have been bought meanwhile.
addEventListener('QyPageShow', () => void app.begin(show));
