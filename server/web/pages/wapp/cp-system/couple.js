/**
 * Draws a couple's page inside the app: who the two are, their level, days together and progress
 * to the next level. app.begin runs show, which asks the app for token and language, fetches the
 * couple named by "cpuid" in the address, and fills elements that the HTML already holds.
 */
const { make } = app;

const face = ({ uid, name }) =>
  make(
    'a',
    { href: `ombrel://myHome?uid=${uid}` },
    make('img', { src: `/avatar/user/${uid}`, alt: '' }),
    make('bdi', { textContent: name }),
  );

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const one = new URLSearchParams(location.search).get('cpuid');
  const { texts, people, partner, heart, level, days, closeness, nextLevelAt } = await app.fetchAs(token, 'couple', { one, language });
  app.translate(language, texts);
  document.querySelector('main').hidden = false;
  document.getElementById('nobody').hidden = people.length > 0;
  document.getElementById('couple').hidden = !people.length;
  // With an empty list there are no two faces to take apart below, so only the "nobody" notice
  // shows.
  if (!people.length) return;
  const [left, right] = people.map(face);
  document.getElementById('faces').append(left, make('img', { className: 'heart', src: heart, alt: '' }), right);
  document.getElementById('level').textContent = `LV ${level}`;
  document.getElementById('days').textContent = days;
  const gift = document.getElementById('gift');
  // Without a partner the link stays hidden, whatever its address then says.
  gift.hidden = !partner;
  gift.href = `ombrel://chat?uid=${partner}&from_function=no_hight_light_cp_gift`;
  Object.assign(document.getElementById('closeness'), { value: closeness, max: nextLevelAt });
}

void app.begin(show);
