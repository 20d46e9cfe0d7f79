/**
 * Shows how close the person is to one friend: both faces with a heart between them, level and
 * score, and what the levels unlock. The friend comes from the address, and everything else from
 * one answer.
 */
const { make } = app;

const face = ({ uid, name }) =>
  make(
    'a',
    { href: `ombrel://myHome?uid=${uid}` },
    make('img', { src: `/avatar/user/${uid}`, alt: '' }),
    make('bdi', { textContent: name }),
  );

const unlock = ({ name, icon, level, isOpen }) =>
  make(
    'li',
    { className: isOpen ? '' : 'locked' },
    make('img', { src: icon, alt: '' }),
    make('span', { textContent: name }),
    make('b', { textContent: `LV ${level}` }),
  );

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const friend = new URLSearchParams(location.search).get('friendid');
  const { texts, people, heart, level, score, nextLevelAt, unlocks } = await app.fetchAs(token, 'closeness', { friend, language });
  app.translate(language, texts);
  document.querySelector('main').hidden = false;
  // The order of people decides the sides: the first stands left of the heart, the second right.
  const [left, right] = people.map(face);
  document.getElementById('faces').append(left, make('img', { className: 'heart', src: heart, alt: '' }), right);
  document.getElementById('level').textContent = `LV ${level}`;
  document.getElementById('points').textContent = `${score} / ${nextLevelAt}`;
  Object.assign(document.getElementById('closeness'), { value: score, max: nextLevelAt });
  // append keeps what is already there, here and for the faces, so drawing twice in one page would
  // double them.
  document.getElementById('unlocks').append(...unlocks.map(unlock));
}

void app.begin(show);
