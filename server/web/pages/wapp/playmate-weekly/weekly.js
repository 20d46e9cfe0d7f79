/**
 * Shows the week's ranking of playmates by what the server sends, in the order it sends it. show
 * fetches texts and list, turns each entry into a linked row, and swaps the rows in, or shows the
 * "empty" notice. It runs at the start and each time the page shows again.
 */
const { make } = app;
const medals = ['🥇', '🥈', '🥉'];

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, list } = await app.fetchAs(token, 'playmateWeek', { language });
  app.translate(language, texts);
  // The first three places get medals; index 3 finds none and shows 4. Without a prize its span
  // stays empty.
  const row = ({ name, picture, link, games, prize }, index) =>
    make(
      'li',
      {},
      make(
        'a',
        { href: link },
        make('span', { className: 'place', textContent: medals[index] ?? index + 1 }),
        make('img', { className: 'face', src: picture, alt: '' }),
        make('bdi', { className: 'name', textContent: name }),
        make('span', { className: 'value' }, make('img', { src: '/pictures/video-game.svg', alt: '', width: 16 }), `${games}`),
        make(
          'span',
          { className: 'value prize' },
          ...(prize ? [make('img', { src: '/pictures/crystal-ball.svg', alt: '', width: 16 }), `${prize}`] : []),
        ),
      ),
    );
  document.getElementById('list').replaceChildren(...list.map(row));
  document.getElementById('list').hidden = !list.length;
  document.getElementById('empty').hidden = list.length > 0;
  document.querySelector('main').hidden = false;
}

void app.begin(show);
addEventListener('QyPageShow', () => void app.begin(show));
