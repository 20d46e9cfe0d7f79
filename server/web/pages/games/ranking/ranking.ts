/*
 * Asks for the season of the game named in the address and lists its players in the order
 * received, with texts in the person's language. The main part stays hidden until all is filled
 * in.
 */
import type { Answers } from '../../../pages';
import { ask, begin, fetchAs, tell, translate } from '../../app';
import { find, make, placed } from '../../elements';

const row = ({ name, picture, link, points, exp, played }: Answers['season']['players'][number], index: number) =>
  placed(
    { picture, link },
    index,
    make('span', { className: 'name' }, make('bdi', { textContent: name }), make('small', { textContent: `${played} · ⭐ ${exp}` })),
    make('b', { className: 'value', textContent: `${points}` }),
  );

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, players, game } = await fetchAs(token, 'season', { language, game: new URLSearchParams(location.search).get('game') });
  translate(language, texts);
  tell('setTitleBar', { title: game });
  find('list').replaceChildren(...players.map(row));
  // With no players the list gives way to the note for an empty season; just one of the two is
  // seen.
  find('list').hidden = !players.length;
  find('empty').hidden = players.length > 0;
  document.querySelector('main')!.hidden = false;
});
