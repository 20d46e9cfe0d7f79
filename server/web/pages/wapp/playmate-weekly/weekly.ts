/*
 * Draws the weekly ranking of playmates, with the games and prize of each. show fetches the list,
 * maps it through row and replaces what stood there, both at the start and when the page shows
 * again. The position in the list is the place.
 */
import type { Answers } from '../../../pages';
import { ask, begin, fetchAs, translate } from '../../app';
import { find, make, placed } from '../../elements';

const withPicture = (name: string, amount: number) => [make('img', { src: `/pictures/${name}.svg`, alt: '', width: 16 }), `${amount}`];

/**
 * A prize of 0 leaves its span empty instead of showing a picture with a zero.
 */
const row = ({ name, picture, link, games, prize }: Answers['playmateWeek']['list'][number], index: number) =>
  placed(
    { picture, link },
    index,
    make('bdi', { className: 'name', textContent: name }),
    make('span', { className: 'value' }, ...withPicture('video-game', games)),
    make('span', { className: 'value prize' }, ...(prize ? withPicture('crystal-ball', prize) : [])),
  );

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, list } = await fetchAs(token, 'playmateWeek', { language });
  translate(language, texts);
  find('list').replaceChildren(...list.map(row));
  find('list').hidden = !list.length;
  find('empty').hidden = list.length > 0;
  document.querySelector('main')!.hidden = false;
}

void begin(show);
addEventListener('QyPageShow', () => void begin(show));
