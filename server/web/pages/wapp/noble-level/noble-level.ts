/*
 * Shop for premium ranks, paid in coins. show asks for token and language, fetches balance and
 * ranks, and draws a card for each rank with its days left, its decorations and perhaps a buy
 * button. The server decides what is sold; buying and coming back to the page both run show again,
 * so nothing is kept between runs.
 */
import type { Answers } from '../../../pages';
import { ask, begin, confirm, fetchAs, pressed, tell, translate } from '../../app';
import { days, find, image, make, number, priced } from '../../elements';

type Rank = Answers['premium']['ranks'][number];

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, coins, ranks } = await fetchAs(token, 'premium', { language });
  translate(language, texts);
  tell('setTitleBar', { title: texts.Aristocracy });

  // Needs the balance of this run of show, as it compares the price with it: at 300 coins, a rank
  // for 400 gets a disabled button that says why.
  const buy = ({ level, name, price }: Rank) =>
    make(
      'button',
      {
        type: 'button',
        disabled: price > coins,
        title: price > coins ? texts['Not enough coins'] : '',
        onclick: pressed(async () => {
          // Nothing is sent unless the person agrees to the name and price shown.
          if (!(await confirm(name, number(price)))) return;
          await fetchAs(token, 'buyPremium', { level });
          await begin(show);
        }),
      },
      priced(number(price)),
    );

  const card = (rank: Rank) =>
    make(
      'section',
      { className: rank.daysLeft ? 'own' : '' },
      make(
        'header',
        {},
        image(rank.brings[0]!.picture, 44),
        make('h2', {}, rank.name, ...(rank.daysLeft ? [make('small', { textContent: days(rank.daysLeft) })] : [])),
        ...(rank.isSold ? [buy(rank)] : []),
      ),
      make('ul', {}, ...rank.brings.map(({ name, picture }) => make('li', {}, make('img', { src: picture, alt: '' }), name))),
    );

  find('coins').textContent = number(coins);
  // Replaces the old cards, since show can run many times on one page.
  find('ranks').replaceChildren(...ranks.map(card));
  document.querySelector('main')!.hidden = false;
}

void begin(show);
// Coins may have been bought meanwhile.
addEventListener('QyPageShow', () => void begin(show));
