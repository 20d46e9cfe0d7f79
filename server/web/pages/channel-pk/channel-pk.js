/**
 * Shows a room's battles against other rooms: its rank, past results and one button to look for an
 * opponent or stop looking. One answer fills the page, and what it lacks is hidden. After the
 * button's request the page closes, so nothing is loaded again.
 */
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, results, rank, button } = await app.fetchAs(token, 'battles', { language });
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts['PK between rooms'] });

  const place = document.getElementById('rank');
  place.hidden = !rank;
  if (rank) {
    // Up to five stars are drawn one by one, none as ☆; above five a number replaces them below,
    // so 7 reads ★ 7.
    const stars = make('span', { textContent: '★'.repeat(Math.min(rank.stars, 5)) || '☆' });
    place.replaceChildren(make('img', { src: rank.icon, alt: '', width: 32, height: 32 }), make('b', { textContent: rank.name }), stars);
    if (rank.stars > 5) stars.textContent = `★ ${rank.stars}`;
  }

  const search = document.getElementById('search');
  search.hidden = !button;
  search.textContent = texts[button];
  search.onclick = () =>
    app.press(search, async () => {
      // The button's name in the answer is both the key of its text and the choice of the request.
      await app.fetchAs(token, button === 'Stop looking' ? 'stopSearching' : 'searchOpponent');
      app.tell('closeCurrentPage');
    });

  document.getElementById('results').hidden = !results.length;
  document
    .querySelector('#results ol')
    .replaceChildren(
      ...results.map(({ name, picture, scores, outcome }) =>
        make(
          'li',
          {},
          make('img', { src: picture, alt: '', width: 40, height: 40 }),
          make('bdi', { textContent: name }),
          make('span', { className: 'quiet', textContent: scores.join(' : ') }),
          make('b', { textContent: texts[outcome] }),
        ),
      ),
    );
  document.querySelector('main').hidden = false;
}

void app.begin(show);
