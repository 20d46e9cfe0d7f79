/*
 * Shows one couple's level, days and closeness in a web page of the app. The function given to
 * begin asks for token and language, fetches the couple that "cpuid" in the address names, and
 * fills the page's elements by their IDs.
 */
import { ask, begin, fetchAs, translate } from '../../app';
import { faceOf, find, make } from '../../elements';

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const one = new URLSearchParams(location.search).get('cpuid');
  const { texts, couple } = await fetchAs(token, 'couple', { one, language });
  translate(language, texts);
  document.querySelector('main')!.hidden = false;
  find('nobody').hidden = couple !== undefined;
  find('couple').hidden = !couple;
  // From here on the couple is known, and its people are taken to be exactly two.
  if (!couple) return;
  const { people, partner, heart, level, days, closeness, nextLevelAt } = couple;
  const [left, right] = people.map(faceOf);
  find('faces').append(left!, make('img', { className: 'heart', src: heart, alt: '' }), right!);
  find('level').textContent = `LV ${level}`;
  find('days').textContent = `${days}`;
  const gift = find<HTMLAnchorElement>('gift');
  gift.hidden = !partner;
  gift.href = `ombrel://chat?uid=${partner}&from_function=no_hight_light_cp_gift`;
  // The bar fills as value out of max: 30 of 120 is a quarter.
  Object.assign(find('closeness'), { value: closeness, max: nextLevelAt });
});
