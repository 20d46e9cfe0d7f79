/**
 * Draws a card for each kind of level, with the progress towards the next, and puts a button to
 * the leaderboard in the title bar. It draws on loading and again on the app's QyPageShow event.
 * Cards are replaced, not added, so drawing again is harmless.
 */
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, levels } = await app.fetchAs(token, 'levels', { language });
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts.Levels });
  app.tell('setRightButton', { buttonIconUrl: '/pictures/trophy.svg', action: { url: new URL('../leaderboard/', location.href).href } });

  // What the person has tapped comes first.
  const wanted = new URLSearchParams(location.search).get('kind');
  // The bar covers the present level alone: with from 100, to 300 and coins 150 it stands at 50 of
  // 200, and the text says 150 coins to go.
  const card = ({ kind, about, icon, level, coins, from, to }) =>
    make(
      'section',
      { className: kind },
      make('h2', { textContent: `LV.${level}` }),
      make('img', { src: icon, alt: '', width: 48, height: 48 }),
      make('p', { textContent: texts[about] }),
      make('progress', { max: to - from, value: coins - from }),
      make('p', {
        textContent: texts['{count} coins to the next level'].replace('{count}', app.number(to - coins)),
      }),
    );
  document.getElementById('levels').replaceChildren(...levels.sort((one) => (one.kind === wanted ? -1 : 0)).map(card));
  document.querySelector('main').hidden = false;
}

void app.begin(show);
// Much may have changed while the person was elsewhere.
addEventListener('QyPageShow', () => void app.begin(show));
