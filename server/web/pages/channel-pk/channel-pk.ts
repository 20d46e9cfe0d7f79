/*
 * Shows a room's rank, its results against other rooms and a button to look for an opponent or
 * stop looking. All of it comes from one answer, whose missing parts are hidden, and the page
 * closes after the button's request.
 */
import type { Answers } from '../../pages';
import { ask, begin, fetchAs, pressed, tell, translate } from '../app';
import { find, image, make } from '../elements';

const STARS = 5;

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, results, rank, button } = await fetchAs(token, 'battles', { language });
  translate(language, texts);
  tell('setTitleBar', { title: texts['PK between rooms'] });

  find('rank').hidden = !rank;
  if (rank) {
    const { icon, name, stars } = rank;
    // 3 gives ★★★, 0 gives ☆ since an empty repeat is falsy, and 7 gives ★ 7.
    const shown = stars > STARS ? `★ ${stars}` : '★'.repeat(stars) || '☆';
    find('rank').replaceChildren(image(icon, 32), make('b', { textContent: name }), make('span', { textContent: shown }));
  }

  const search = find('search');
  search.hidden = !button;
  search.textContent = button ? texts[button] : '';
  search.onclick = pressed(async () => {
    // The name that picks the button's text picks the request too, so a new name needs a branch
    // here.
    await fetchAs(token, button === 'Stop looking' ? 'stopSearching' : 'searchOpponent');
    tell('closeCurrentPage');
  });

  const resultOf = ({ name, picture, scores, outcome }: Answers['battles']['results'][number]) =>
    make(
      'li',
      {},
      image(picture, 40),
      make('bdi', { textContent: name }),
      make('span', { className: 'quiet', textContent: scores.join(' : ') }),
      make('b', { textContent: texts[outcome] }),
    );
  find('results').hidden = !results.length;
  document.querySelector('#results ol')!.replaceChildren(...results.map(resultOf));
  document.querySelector('main')!.hidden = false;
});
