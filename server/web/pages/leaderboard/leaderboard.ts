/*
 * Draws the weekly ranking once the app has given a token and a language. The answer holds the
 * lists of the different tabs, so choosing one needs no further request. Tabs and lists are
 * matched by position alone: moving a button in the page means moving its list too.
 */
import type { Answers } from '../../pages';
import { ask, begin, fetchAs, tell, translate } from '../app';
import { find, make, medals, number, placed } from '../elements';

const row = ({ name, picture, link, value }: Answers['ranking']['lists'][number][number], index: number) =>
  placed(
    { picture, link },
    index,
    make('bdi', { className: 'name', textContent: name }),
    make('span', { className: 'value' }, make('img', { src: '/pictures/coin.svg', alt: '', width: 16 }), number(value)),
  );

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, lists, cover } = await fetchAs(token, 'ranking', { language });
  translate(language, texts);
  const tabs = [...document.querySelectorAll<HTMLButtonElement>('nav button')];

  function choose(chosen: number) {
    for (const [index, tab] of tabs.entries()) tab.ariaPressed = `${index === chosen}`;
    const rows = lists[chosen]!.map(row);
    // Must be read before the splice below shortens rows: with three entries the podium takes them
    // all, and the length afterwards would be 0.
    find('empty').hidden = rows.length > 0;
    find('podium').replaceChildren(...rows.splice(0, medals.length));
    find('list').replaceChildren(...rows);
    // By now rows holds only fourth place and below, so up to three entries leave no list to show.
    find('list').hidden = !rows.length;
  }
  tabs.forEach((tab, index) => {
    tab.onclick = () => choose(index);
  });
  // Number(null) is 0 and NaN falls to 0, so without a usable tab the first opens.
  choose(Math.min(tabs.length - 1, Number(new URLSearchParams(location.search).get('tab')) || 0));
  find('share').onclick = () =>
    tell('share', { link: location.href, content: texts['Ranking of the week'], imageUrl: cover, activityId: 'weekly_ranking' });
  document.querySelector('main')!.hidden = false;
});
