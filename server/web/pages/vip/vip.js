/**
 * Serves two VIP pages from one answer: the ranks with the points they need, or the person's own
 * record of points. The main element's data-page chooses between them, and its value is also the
 * key of the title among the texts. Both kinds of rows go through the same builder.
 */
const { make } = app;
const row = (name, end, picture) =>
  make(
    'li',
    {},
    ...(picture ? [make('img', { src: picture, alt: '', width: 40, height: 40 })] : []),
    make('p', {}, make('b', { textContent: name })),
    make('bdi', { textContent: end }),
  );

/** One script for both pages: what the ranks need, and how one has got one's points. */
async function show() {
  const main = document.querySelector('main');
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, ranks, records } = await app.fetchAs(token, 'vip', { language });
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts[main.dataset.page] });

  const isRules = main.dataset.page === 'VIP rules';
  // latn keeps the digits 0 to 9 in languages that would otherwise write their own.
  const day = new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeStyle: 'short', numberingSystem: 'latn' });
  const rows = isRules
    ? ranks.map(({ level, threshold, badgeUrl }) => row(`VIP${level}`, app.number(threshold), badgeUrl))
    : records.map(({ points, at }) => row(day.format(at), `+${app.number(points)}`));
  const about = isRules
    ? 'Each coin that you buy brings one VIP point. A rank that you have reached stays.'
    : 'You haven’t bought coins yet';
  const words = document.getElementById('about');
  words.textContent = texts[about];
  // The rules always keep their sentence; the records show theirs only when there are none.
  words.hidden = !isRules && records.length > 0;
  document.getElementById('rows').replaceChildren(...rows);
  main.hidden = false;
}

void app.begin(show);
