/**
 * Shows a programme of films and a page for each, with a way back and forward of its own. All
 * films are loaded once; after that show picks the film at the current place of the trail, fills
 * one of the two main elements and tells the app which ways are open. Tiles and go only move the
 * place and call show.
 */
let films = [];
// The pages that the person has opened: that of a film by its id, and the programme without one.
const trail = [''];
let place = 0;

function tileOf({ id, title, duration, stills, views }) {
  const tile = document.createElement('button');
  // Only fixed markup is parsed here; the film's own texts go in as textContent, so a < in a title
  // stays a letter.
  tile.innerHTML = '<span class="picture"><img alt="" loading="lazy" /><small></small></span><b dir="auto"></b><div class="quiet"></div>';
  tile.querySelector('img').src = stills[0];
  tile.querySelector('small').textContent = duration;
  tile.querySelector('b').textContent = title;
  tile.querySelector('div').textContent = `▶ ${app.number(views)}`;
  tile.onclick = () => {
    // Opening a film drops what lay ahead: after programme, 7, 9 with the place back at 7, opening
    // 12 leaves programme, 7, 12.
    trail.splice(++place, trail.length, id);
    show();
  };
  return tile;
}
const pictureOf = (src) => Object.assign(new Image(), { src, alt: '' });

function show() {
  // The programme's entry matches no film, and undefined then chooses the programme with all films
  // in it.
  const film = films.find(({ id }) => id === trail[place]);
  const page = document.getElementById(film ? 'film' : 'programme');
  for (const each of document.querySelectorAll('main')) each.hidden = each !== page;
  page.querySelector('.films').replaceChildren(...films.filter((other) => other !== film).map(tileOf));
  if (film) {
    page.querySelector('h1').textContent = film.title;
    page.querySelector('p').textContent = `${film.duration} · ▶ ${app.number(film.views)}`;
    page.querySelector('.stills').replaceChildren(...film.stills.map(pictureOf));
    page.querySelector('.cast').replaceChildren(...film.cast.map(pictureOf));
  }
  scrollTo(0, 0);
  app.tell('showsFilm', { id: film?.id ?? '', hasBefore: place > 0, hasNext: place < trail.length - 1 });
}

function go(step) {
  // Either end of the trail reads as undefined, so a step too far changes nothing.
  if (trail[place + step] === undefined) return;
  place += step;
  show();
}
// The app has the buttons for this.
window.goBack = () => go(-1);
window.goForward = () => go(1);

void app.begin(async () => {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const answer = await app.fetchAs(token, 'cinema', { language });
  app.translate(language, answer.texts);
  films = answer.films;
  show();
});
