/*
 * Shows a host's page: the work for an agency, an invitation to one, or a hint when there is
 * neither. `show` gets the token and language from the app, fetches the host's state with them,
 * and hands `working` or `invited` the part of the answer it draws. Helpers that need the token or
 * the texts live inside `show`; those that need neither stand outside.
 */
import type { Answers } from '../../pages';
import { ask, begin, confirm, fetchAs, pressed, tell, translate } from '../app';
import { image, make, priced } from '../elements';

type Host = Answers['host'];
/**
 * `work` can be missing from the answer; `show` checks that before it calls `working`, so this
 * type leaves the empty case out.
 */
type Work = NonNullable<Host['work']>;

const task = (name: string, coins: number) => make('li', {}, make('span', { className: 'name', textContent: name }), priced(`+${coins}`));
/**
 * `earned` 30 with `most` 100 reads 30/100.
 */
const personOf = ({ uid, nickname, earned, most }: Work['missions'][number]) =>
  make(
    'li',
    {},
    make(
      'a',
      { href: `ombrel://chat?uid=${uid}&type=1&is_spark_user=1` },
      image(`/avatar/user/${uid}`, 40),
      make('bdi', { className: 'name', textContent: nickname }),
      priced(`${earned}/${most}`),
    ),
  );
const head = (name: string, icon: string, ...rest: Node[]) =>
  make('section', { className: 'card agency' }, image(icon, 64), make('h1', { textContent: name }), ...rest);

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const host = await fetchAs(token, 'host', { language });
  const { texts } = host;
  translate(language, texts);
  tell('setTitleBar', { title: texts['Host center'] });

  const button = (text: keyof typeof texts, onclick: (event: Event) => unknown, className = '') =>
    make('button', { type: 'button', textContent: texts[text], onclick, className });

  function invited({ name, icon }: NonNullable<Host['invitation']>) {
    // Called while drawing, this only builds the handler; the request goes out on the press. The
    // page closes after the service has answered, so a failed request leaves it open with a
    // notice.
    const answer = (accept: boolean) =>
      pressed(async () => {
        await fetchAs(token, 'answerAgency', { accept });
        // The app tells of what comes next, as soon as the page is closed.
        tell('closeCurrentPage');
      });
    return [
      head(
        texts['{agency} would like you as a host'].replace('{agency}', name),
        icon,
        make('p', { textContent: texts[host.about] }),
        make('div', { className: 'answers' }, button('Become a host', answer(true)), button('No, thanks', answer(false))),
      ),
    ];
  }

  function working({ agency, isProven, week, all, special, steps, missions }: Work) {
    const sum = (text: 'This week' | 'In all', coins: number) =>
      make('div', {}, make('span', { textContent: texts[text] }), make('br'), priced(`${coins}`));
    // The app opens its camera, and closes it when it has the photos.
    const prove = async () => {
      if ((await ask('getRealPersonVerificationAvatar')).pic) await begin(show);
    };
    const proof = isProven
      ? make('p', { className: 'quiet', textContent: `✓ ${texts['Your agency knows that you are a real person']}` })
      : make(
          'section',
          { className: 'card proof' },
          make('p', { textContent: texts['The camera takes five photos of your face. Only your agency gets them.'] }),
          button('Show your agency that you are a real person', prove),
        );
    // The question is asked inside `pressed`, so the button stays disabled while the dialog is
    // open, and declining just enables it again. `show` is called directly: if fetching fails
    // there, a notice appears and the old view remains.
    const leave = pressed(async () => {
      if (!(await confirm(texts['Leave the agency']))) return;
      await fetchAs(token, 'leaveAgency');
      await show();
    });
    // With 3 of 10 people met, the last entry under the missions heading ends in (3/10). When
    // `missions` is empty its list is left out, so no empty card appears.
    return [
      head(agency.name, agency.icon, make('div', { className: 'sums' }, sum('This week', week), sum('In all', all))),
      make('h2', { textContent: texts.Missions }),
      make(
        'ul',
        { className: 'card' },
        ...steps.map(({ name, coins }) => task(name, coins)),
        task(`${special.name} (${special.met}/${special.people})`, special.coins),
      ),
      make('p', {
        className: 'quiet',
        textContent: texts['People who are new to you write by themselves. You can also write first: a mission begins when they answer.'],
      }),
      ...(missions.length ? [make('ul', { className: 'card' }, ...missions.map(personOf))] : []),
      proof,
      button('Leave the agency', leave, 'leave'),
    ];
  }

  function nothing() {
    const empty = make('p', { className: 'empty', textContent: texts['Agencies invite people who talk much, and with many.'] });
    // A custom property can't be set by plain assignment on `style`, so it goes through
    // `setProperty`.
    empty.style.setProperty('--picture', 'url(/pictures/studio-microphone.svg)');
    return [empty];
  }

  const main = document.querySelector('main')!;
  main.replaceChildren(...(host.work ? working(host.work) : host.invitation ? invited(host.invitation) : nothing()));
  // Comes last: while `main` is hidden, `begin` writes a refusal into the page; afterwards it
  // appears as a passing notice.
  main.hidden = false;
}

void begin(show);
// Much may have changed while the person was elsewhere.
addEventListener('QyPageShow', () => void begin(show));
