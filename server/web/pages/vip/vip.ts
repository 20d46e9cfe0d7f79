/*
 * Draws either the VIP ranks or the person's point records, as data-page on the main element says.
 * Anything but the exact words for the rules counts as records. One answer holds both, and the
 * chosen half becomes rows of the same shape.
 */
import { ask, begin, fetchAs, tell, translate } from '../app';
import { find, image, make, moment, number } from '../elements';

/**
 * Records pass no badge, so their rows simply start with the text.
 */
const row = (name: string, end: string, badge?: string) =>
  make('li', {}, ...(badge ? [image(badge, 40)] : []), make('p', {}, make('b', { textContent: name })), make('bdi', { textContent: end }));

/** One script for both pages: what the ranks need, and how one has got one's points. */
void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, ranks, records } = await fetchAs(token, 'vip', { language });
  translate(language, texts);
  const main = document.querySelector('main')!;
  const isRules = main.dataset.page === 'VIP rules';
  tell('setTitleBar', { title: texts[isRules ? 'VIP rules' : 'VIP records'] });

  const rows = isRules
    ? ranks.map(({ level, threshold, badgeUrl }) => row(`VIP${level}`, number(threshold), badgeUrl))
    : records.map(({ points, at }) => row(moment(at), `+${number(points)}`));
  const words = find('about');
  words.textContent =
    texts[isRules ? 'Each coin that you buy brings one VIP point. A rank that you have reached stays.' : 'You haven’t bought coins yet'];
  // On the records page this sentence stands for an empty list, so a single record hides it.
  words.hidden = !isRules && records.length > 0;
  find('rows').replaceChildren(...rows);
  main.hidden = false;
});
