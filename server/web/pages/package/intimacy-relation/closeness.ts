/*
 * Draws the closeness between the person and the friend named in the address, in one pass from a
 * single answer. Faces and unlocks are appended and not replaced, so the drawing counts on both
 * places being empty and on running once.
 */
import type { Answers } from '../../../pages';
import { ask, begin, fetchAs, translate } from '../../app';
import { faceOf, find, make } from '../../elements';

const unlockOf = ({ name, icon, level, isOpen }: Answers['closeness']['unlocks'][number]) =>
  make(
    'li',
    { className: isOpen ? '' : 'locked' },
    make('img', { src: icon, alt: '' }),
    make('span', { textContent: name }),
    make('b', { textContent: `LV ${level}` }),
  );

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const friend = new URLSearchParams(location.search).get('friendid');
  const { texts, people, heart, level, score, nextLevelAt, unlocks } = await fetchAs(token, 'closeness', { friend, language });
  translate(language, texts);
  document.querySelector('main')!.hidden = false;
  const [left, right] = people.map(faceOf);
  find('faces').append(left!, make('img', { className: 'heart', src: heart, alt: '' }), right!);
  find('level').textContent = `LV ${level}`;
  find('points').textContent = `${score} / ${nextLevelAt}`;
  // The bar takes the same pair as the text above: a score of 30 with the next level at 120 fills
  // a quarter.
  Object.assign(find('closeness'), { value: score, max: nextLevelAt });
  find('unlocks').append(...unlocks.map(unlockOf));
});
