/**
 * Shows the cards that a person collects, with a button on each to give it or ask for it, one for
 * the card of the day and one for the reward. show loads the state and builds everything from it;
 * each action, and the QyPageShow event, has it run again.
 */
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, cards, canDraw } = await app.fetchAs(token, 'cards', { language });
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts['Collect the cards'] });
  document.getElementById('about').textContent = texts['One card a day. Who has all five gets {count} coins.'];

  // What one has can be given to a friend, and a friend may have what one lacks.
  const card = ({ card, picture, amount }) => {
    // The amount decides word, scene and look together: 2 leads to Give, 0 to Ask and the class
    // missing.
    const word = texts[amount ? 'Give' : 'Ask'];
    const share = {
      scene: amount ? 'collect_cards_activity_give' : 'collect_cards_activity_request',
      content: card,
      buttonText: word,
      dialogTitle: word,
      target: 'USER_ONLY',
    };
    const onclick = async () => {
      await app.ask('shareToIm', share);
      await app.begin(show);
    };
    return make(
      'li',
      { className: amount ? '' : 'missing' },
      make('img', { src: picture, alt: '', width: 56, height: 56 }),
      make('b', { textContent: `× ${amount}` }),
      make('button', { type: 'button', textContent: word, onclick }),
    );
  };
  document.getElementById('cards').replaceChildren(...cards.map(card));

  const doing = (name) => (event) =>
    app.press(event.currentTarget, async () => {
      await app.fetchAs(token, name);
      await app.begin(show);
    });
  const draw = document.getElementById('draw');
  const take = document.getElementById('take');
  Object.assign(draw, { textContent: texts[canDraw ? 'Today’s card' : 'Come back tomorrow'], onclick: doing('drawCard') });
  // One card with the amount 0 is enough to hide the reward.
  Object.assign(take, { textContent: texts.Take, onclick: doing('takeCardReward'), hidden: cards.some(({ amount }) => !amount) });
  document.querySelector('main').hidden = false;
  // A pressed button is free again once its work is done.
  setTimeout(() => {
    // The button stays the same element through all shows, so it is set both ways; set without the
    // timer, the release after a press would undo it.
    draw.disabled = !canDraw;
  });
}

void app.begin(show);
addEventListener('QyPageShow', () => void app.begin(show));
