/**
 * Shows a person's beans, the rewards that bring more, and the gifts they can be spent on. `show`
 * fetches all three in one answer and fills the places the page has for them. Taking a reward or a
 * gift sends a request and then draws everything anew, so the balance and the buttons match again.
 */
const { make } = app;
const amount = (number, size = 14) => [
  make('img', { src: '/pictures/bean.svg', alt: '', width: size, height: size }),
  make('bdi', { textContent: app.number(number) }),
];

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, beans, rewards, goods } = await app.fetchAs(token, 'beans', { language });
  // Comes before any amount is written, since `app.number` formats by the document's language,
  // which is set here.
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts['Golden beans'] });

  const doing = (name, id) => (event) =>
    app.press(event.currentTarget, async () => {
      await app.fetchAs(token, name, { id });
      await app.begin(show);
    });
  const button = (text, onclick, disabled = false) => make('button', { type: 'button', textContent: text, onclick, disabled });
  // A taken reward gets a label instead of a button; one that isn't ready gets a disabled button.
  const end = ({ id, isReady, isTaken }) =>
    isTaken
      ? make('span', { className: 'progress quiet', textContent: texts.Taken })
      : button(texts.Take, doing('takeBeans', id), !isReady);

  document.getElementById('balance').replaceChildren(...amount(beans, 32));
  document
    .getElementById('rewards')
    .replaceChildren(
      ...rewards.map((reward) =>
        make(
          'li',
          {},
          make('p', {}, make('b', { textContent: reward.name }), make('span', { className: 'beans' }, ...amount(reward.beans))),
          end(reward),
        ),
      ),
    );
  document.getElementById('goods-title').textContent = texts['Gifts for beans'];
  // With 120 beans a gift for 120 can be taken, one for 121 can't.
  document
    .getElementById('goods')
    .replaceChildren(
      ...goods.map((gift) =>
        make(
          'li',
          {},
          make('img', { src: gift.picture, alt: '', width: 40, height: 40 }),
          make('p', {}, make('b', { textContent: gift.name }), make('span', { className: 'beans' }, ...amount(gift.beans))),
          button(texts.Take, doing('spendBeans', gift.id), beans < gift.beans),
        ),
      ),
    );
  document.querySelector('main').hidden = false;
}

void app.begin(show);
