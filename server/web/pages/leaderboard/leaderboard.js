const medals = ['🥇', '🥈', '🥉'];
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, lists, cover } = await app.fetchAs(token, 'ranking', { language });
  app.translate(language, texts);
  const number = new Intl.NumberFormat(language, { numberingSystem: 'latn' });
  const tabs = [...document.querySelectorAll('nav button')];

  const row = ({ name, picture, link, value }, index) =>
    make(
      'li',
      {},
      make(
        'a',
        { href: link },
        make('span', { className: 'place', textContent: medals[index] ?? index + 1 }),
        make('img', { className: 'face', src: picture, alt: '' }),
        make('bdi', { className: 'name', textContent: name }),
        make('span', { className: 'value' }, make('img', { src: '/pictures/coin.svg', alt: '', width: 16 }), number.format(value)),
      ),
    );
  function choose(chosen) {
    for (const [index, tab] of tabs.entries()) tab.setAttribute('aria-pressed', index === chosen);
    document.getElementById('list').replaceChildren(...lists[chosen].map(row));
    document.getElementById('list').hidden = !lists[chosen].length;
    document.getElementById('empty').hidden = lists[chosen].length > 0;
  }
  tabs.forEach((tab, index) => {
    tab.onclick = () => choose(index);
  });
  choose(Math.min(tabs.length - 1, Number(new URLSearchParams(location.search).get('tab')) || 0));
  document.getElementById('share').onclick = () =>
    app.tell('share', { link: location.href, content: texts['Ranking of the week'], imageUrl: cover, activityId: 'weekly_ranking' });
  document.querySelector('main').hidden = false;
}

void app.begin(show);
