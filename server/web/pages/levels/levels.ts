/*
 * Shows how far the person has come in each kind of level, and sets the title bar with a button to
 * the leaderboard. Token, language and levels are asked for anew with each draw, both on loading
 * and on QyPageShow, so nothing is kept between draws.
 */
import type { Answers } from '../../pages';
import { ask, begin, fetchAs, tell, translate } from '../app';
import { find, image, make, number } from '../elements';

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, levels } = await fetchAs(token, 'levels', { language });
  translate(language, texts);
  tell('setTitleBar', { title: texts.Levels });
  // Resolved against this page's address, so the app receives a full one.
  tell('setRightButton', { buttonIconUrl: '/pictures/trophy.svg', action: { url: new URL('../leaderboard/', location.href).href } });

  // from and to bound the present level, coins is the total. At 450 coins between 400 and 600 the
  // bar shows 50 of 200 and the text 150.
  const card = ({ kind, about, icon, level, coins, from, to }: Answers['levels']['levels'][number]) =>
    make(
      'section',
      { className: kind },
      make('h2', { textContent: `LV.${level}` }),
      image(icon, 48),
      make('p', { textContent: texts[about] }),
      make('progress', { max: to - from, value: coins - from }),
      make('p', { textContent: texts['{count} coins to the next level'].replace('{count}', number(to - coins)) }),
    );
  // What the person has tapped comes first.
  const wanted = new URLSearchParams(location.search).get('kind');
  find('levels').replaceChildren(...levels.sort((one) => (one.kind === wanted ? -1 : 0)).map(card));
  document.querySelector('main')!.hidden = false;
}

void begin(show);
// Much may have changed while the person was elsewhere.
addEventListener('QyPageShow', () => void begin(show));
