/*
 * Shows a programme of films and a page for each, and keeps its own history of what was opened.
 * The films are loaded once, and show then draws whatever the current place of the trail names and
 * tells the app whether there is a way back or forward. A tile adds to the trail, go moves along
 * it, and both end in show.
 */
import type { Answers } from '../../pages';
import { ask, begin, called, fetchAs, tell, translate } from '../app';
import { find, make, number } from '../elements';

type Film = Answers['cinema']['films'][number];

let films: readonly Film[] = [];
/** The pages that the person has opened: that of a film by its id, and the programme without one. */
const trail = [''];
let place = 0;

const tileOf = ({ id, title, duration, stills, views }: Film) =>
  make(
    'button',
    {
      onclick() {
        // The place moves first, then all from there on gives way to the new film: with programme,
        // 7, 9 and the place at 7, opening 12 leaves programme, 7, 12, and 9 is no longer ahead.
        trail.splice(++place, trail.length, id);
        show();
      },
    },
    make(
      'span',
      { className: 'picture' },
      make('img', { src: stills[0], alt: '', loading: 'lazy' }),
      make('small', { textContent: duration }),
    ),
    make('b', { dir: 'auto', textContent: title }),
    make('div', { className: 'quiet', textContent: `▶ ${number(views)}` }),
  );
const pictureOf = (src: string) => make('img', { src, alt: '' });

function show() {
  const film = films.find(({ id }) => id === trail[place]);
  const page = find(film ? 'film' : 'programme');
  // Both pages are main elements of one document, so one must be hidden for the other to show.
  for (const each of document.querySelectorAll('main')) each.hidden = each !== page;
  const part = (selector: string) => page.querySelector(selector)!;
  part('.films').replaceChildren(...films.filter((other) => other !== film).map(tileOf));
  if (film) {
    part('h1').textContent = film.title;
    part('p').textContent = `${film.duration} · ▶ ${number(film.views)}`;
    part('.stills').replaceChildren(...film.stills.map(pictureOf));
    part('.cast').replaceChildren(...film.cast.map(pictureOf));
  }
  scrollTo(0, 0);
  tell('showsFilm', { id: film?.id ?? '', hasBefore: place > 0, hasNext: place < trail.length - 1 });
}

function go(step: number) {
  // Before the first entry and after the last the trail gives undefined, and the place stays where
  // it is.
  if (trail[place + step] === undefined) return;
  place += step;
  show();
}
// The app has the buttons for this.
called.goBack = () => go(-1);
called.goForward = () => go(1);

void begin(async () => {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const answer = await fetchAs(token, 'cinema', { language });
  translate(language, answer.texts);
  // Must come before show, which finds everything in this list.
  films = answer.films;
  show();
});
