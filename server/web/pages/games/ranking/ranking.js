/**
 * Fills the ranking of a game's season: the game comes from the address, and the service sends the
 * players together with the texts in the person's language. Rows take their place from the order
 * in which the players arrive, as nothing is sorted here.
 */
const medals = ['🥇', '🥈', '🥉'];

function rowOf({ name, picture, link, points, exp, played }, index) {
  const row = document.createElement('li');
  row.innerHTML =
    '<a><span class="place"></span><img class="face" alt="" /><span class="name"><bdi></bdi><small></small></span><b class="value"></b></a>';
  const [place, face, , value] = row.firstChild.children;
  row.firstChild.href = link;
  place.textContent = medals[index] ?? index + 1;
  face.src = picture;
  // Names are set as text, not within the HTML above, so that signs like < in a name show as they
  // are.
  row.querySelector('bdi').textContent = name;
  row.querySelector('small').textContent = `${played} · ⭐ ${exp}`;
  value.textContent = points;
  return row;
}

void app.begin(async () => {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const game = new URLSearchParams(location.search).get('game');
  const { texts, players, ...season } = await app.fetchAs(token, 'season', { language, game });
  app.translate(language, texts);
  app.tell('setTitleBar', { title: season.game });
  document.getElementById('list').replaceChildren(...players.map(rowOf));
  document.getElementById('list').hidden = !players.length;
  document.getElementById('empty').hidden = players.length > 0;
  document.querySelector('main').hidden = false;
});
