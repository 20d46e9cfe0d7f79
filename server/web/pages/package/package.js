/**
 * Draws decorations by kind for two pages: the store, and what the person owns. Both get the same
 * answer and differ in what they filter out and which buttons they offer. A button sends its
 * request and then has show draw everything again, so the screen follows the server's answer and
 * is never patched by hand. QyPageShow draws again too.
 */
const { make, number, days } = app;
const FRAMES = 1;
/** The store has all that there is; the other page has what the person owns. */
const isStore = 'store' in document.documentElement.dataset;

async function show() {
  const { uid, token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, coins, kinds: all } = await app.fetchAs(token, 'decorations', { language });
  const wanted = new URLSearchParams(location.search).get('type');
  // The address gives type as text, hence the comparison as strings. Outside the store, items
  // without days left go first and then the kinds this has emptied, so no heading stands above an
  // empty list.
  const kinds = all
    .filter(({ type }) => !wanted || `${type}` === wanted)
    .map((kind) => ({ ...kind, items: kind.items.filter(({ daysLeft }) => isStore || daysLeft) }))
    .filter(({ items }) => items.length);
  app.translate(language, texts);
  app.tell('setTitleBar', { title: isStore ? texts.Store : texts.Decorations });

  // Makes a click handler. If asks is given and answers no, nothing is sent. currentTarget is read
  // before the first await, since the browser clears it once the event has been dispatched.
  const act = (name, values, asks) => (event) =>
    app.press(event.currentTarget, async () => {
      if (asks && !(await asks())) return;
      await app.fetchAs(token, name, values);
      await app.begin(show);
    });

  function look({ picture, colours, name }, isFrame) {
    if (colours) {
      const text = make('bdi', { className: 'name', textContent: name });
      // Two colours, red and blue, become linear-gradient(90deg, red,blue).
      text.style.backgroundImage = `linear-gradient(90deg, ${colours.join()})`;
      return make('span', { className: 'look' }, text);
    }
    const face = isFrame ? [make('img', { className: 'face', src: `/avatar/user/${uid}`, alt: '' })] : [];
    return make('span', { className: 'look' }, ...face, make('img', { className: 'worn-picture', src: picture, alt: '' }));
  }

  // The order of the cases matters. What is owned and wearable gets its wear button, in the store
  // too. Anything else has no action outside the store; inside it, no price means a VIP label, and
  // a price means a buy button, also for an owned item of a kind that can't be worn.
  function action({ id, name, price, vip, isWorn, daysLeft }, isWearable) {
    if (daysLeft && isWearable)
      return make('button', {
        type: 'button',
        textContent: texts[isWorn ? 'Take off' : 'Wear'],
        onclick: act('wear', { id, isWorn: !isWorn }),
      });
    if (!isStore) return '';
    if (!price) return make('span', { className: 'vip', textContent: `VIP${vip}` });
    const coin = make('img', { src: '/pictures/coin.svg', alt: '', width: 14, height: 14 });
    // At a price of 500 and 300 coins the button is disabled and its title says why.
    const isDear = price > coins;
    const asks = () => app.confirm(name, number(price));
    const title = isDear ? texts['Not enough coins'] : '';
    return make(
      'button',
      { type: 'button', className: 'buy', disabled: isDear, title, onclick: act('buyDecoration', { id }, asks) },
      coin,
      number(price),
    );
  }

  if (isStore) document.getElementById('coins').textContent = number(coins);
  else document.getElementById('none').hidden = kinds.length > 0;
  // A kind's own isWorn tells whether its items can be worn, an item's isWorn whether it is on
  // now. Days are shown below 1000 only: 30 shows, 1000 stays blank.
  document.getElementById('kinds').replaceChildren(
    ...kinds.flatMap(({ name, items, type, isWorn }) => [
      make('h2', { textContent: name }),
      make(
        'ul',
        {},
        ...items.map((item) =>
          make(
            'li',
            { className: item.isWorn ? 'worn' : '' },
            look(item, type === FRAMES),
            make('span', { textContent: item.name }),
            make('span', {
              className: 'quiet',
              textContent: item.daysLeft && item.daysLeft < 1000 ? days(item.daysLeft) : '',
            }),
            action(item, isWorn),
          ),
        ),
      ),
    ]),
  );
  document.querySelector('main').hidden = false;
}

void app.begin(show);
addEventListener('QyPageShow', () => void app.begin(show));
