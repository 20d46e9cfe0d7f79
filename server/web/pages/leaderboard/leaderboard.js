/**
 * Draws the ranking: the best three on a podium, the others in a list below, with tabs to change
 * between lists. One request brings the lists together, so a tab only redraws from what is already
 * held. A tab's position among the nav buttons is its index in lists, so both must keep the same
 * order.
 */
const medals = ['🥇', '🥈', '🥉'];
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, lists, cover } = await app.fetchAs(token, 'ranking', { language });
  app.translate(language, texts);
  const tabs = [...document.querySelectorAll('nav button')];

  const amount = (value) =>
    make('span', { className: 'value' }, make('img', { src: '/pictures/coin.svg', alt: '', width: 16 }), app.number(value));
  const row = ({ name, picture, link, value }, index) => {
    // Index 0 gets the gold medal; index 3 finds none and shows 4.
    const place = make('span', { className: 'place', textContent: medals[index] ?? index + 1 });
    const face = make('img', { className: 'face', src: picture, alt: '' });
    return make('li', {}, make('a', { href: link }, place, face, make('bdi', { className: 'name', textContent: name }), amount(value)));
  };
  function choose(chosen) {
    for (const [index, tab] of tabs.entries()) tab.setAttribute('aria-pressed', index === chosen);
    const rows = lists[chosen].map(row);
    // splice takes the podium's rows out of the array, so what is left for the list begins with
    // fourth place. With two entries both stand on the podium and the list is hidden.
    document.getElementById('podium').replaceChildren(...rows.splice(0, medals.length));
    document.getElementById('list').replaceChildren(...rows);
    document.getElementById('list').hidden = !rows.length;
    document.getElementById('empty').hidden = lists[chosen].length > 0;
  }
  tabs.forEach((tab, index) => {
    tab.onclick = () => choose(index);
  });
  // A missing or non-numeric tab falls to 0, and one too high is cut to the last: 9 with three
  // buttons gives 2.
  choose(Math.min(tabs.length - 1, Number(new URLSearchParams(location.search).get('tab')) || 0));
  document.getElementById('share').onclick = () =>
    app.tell('share', { link: location.href, content: texts['Ranking of the week'], imageUrl: cover, activityId: 'weekly_ranking' });
  document.querySelector('main').hidden = false;
}

void app.begin(show);
