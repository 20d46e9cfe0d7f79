/*
 * Shows the cards that a person collects and lets them give, ask for, draw and cash in. show loads
 * the state and builds the list and both buttons from it. Nothing is counted here: an action waits
 * for its answer and then has show run again, as does the QyPageShow event.
 */
import type { Answers } from '../../pages';
import { ask, begin, fetchAs, pressed, tell, translate } from '../app';
import { find, image, make } from '../elements';

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, cards, canDraw } = await fetchAs(token, 'cards', { language });
  translate(language, texts);
  tell('setTitleBar', { title: texts['Collect the cards'] });
  find('about').textContent = texts['One card a day. Who has all five gets {count} coins.'];

  // What one has can be given to a friend, and a friend may have what one lacks.
  const cardOf = ({ card, picture, amount }: Answers['cards']['cards'][number]) => {
    // Any amount but 0 can be given away, the last card too; a card with 0 is asked for and looks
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
      await ask('shareToIm', share);
      await begin(show);
    };
    return make(
      'li',
      { className: amount ? '' : 'missing' },
      image(picture, 56),
      make('b', { textContent: `× ${amount}` }),
      make('button', { type: 'button', textContent: word, onclick }),
    );
  };
  find('cards').replaceChildren(...cards.map(cardOf));

  const doing = (name: 'drawCard' | 'takeCardReward') =>
    pressed(async () => {
      await fetchAs(token, name);
      await begin(show);
    });
  const draw = find<HTMLButtonElement>('draw');
  Object.assign(draw, { textContent: texts[canDraw ? 'Today’s card' : 'Come back tomorrow'], onclick: doing('drawCard') });
  // The reward shows once no card has the amount 0: with 1, 1, 3, 1 and 0 it is still hidden.
  const hidden = cards.some(({ amount }) => !amount);
  Object.assign(find('take'), { textContent: texts.Take, onclick: doing('takeCardReward'), hidden });
  document.querySelector('main')!.hidden = false;
  // A pressed button is free again once its work is done.
  setTimeout(() => {
    // show may itself be part of the press that is being worked off, so this waits until the
    // button was released; otherwise the release would open it again.
    draw.disabled = !canDraw;
  });
}

void begin(show);
addEventListener('QyPageShow', () => void begin(show));
