/**
 * Draws a person's standing with an agency as one of three views: their work there, an open
 * invitation, or a hint on whom agencies invite. One answer of the service decides which, and
 * `show` fetches it anew for each drawing, so nothing is kept in between. Leaving the agency or
 * sending photos draws the page again in place, while answering an invitation closes it.
 */
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  // The language goes along here because `fetchAs` would otherwise take it from the document,
  // where `translate` writes it only afterwards.
  const host = await app.fetchAs(token, 'host', { language });
  const { texts, agency, invitation } = host;
  app.translate(language, texts);
  app.tell('setTitleBar', { title: texts['Host center'] });

  // Makes a click handler that sends one request and then runs `next`. `currentTarget` is read
  // before anything is awaited, as the browser clears it after the event. If either step fails,
  // `app.press` shows a notice and enables the button again.
  const doing = (name, values, next) => (event) =>
    app.press(event.currentTarget, async () => {
      await app.fetchAs(token, name, values);
      await next();
    });
  const button = (text, onclick, className = '') => make('button', { type: 'button', textContent: texts[text], onclick, className });
  const head = ({ name, icon }, ...rest) =>
    make(
      'section',
      { className: 'card agency' },
      make('img', { src: icon, alt: '', width: 64, height: 64 }),
      make('h1', { textContent: name }),
      ...rest,
    );

  function invited() {
    const name = texts['{agency} would like you as a host'].replace('{agency}', invitation.name);
    // The app tells of what comes next, as soon as the page is closed.
    const close = () => app.tell('closeCurrentPage');
    const answers = make(
      'div',
      { className: 'answers' },
      button('Become a host', doing('answerAgency', { accept: true }, close)),
      button('No, thanks', doing('answerAgency', { accept: false }, close)),
    );
    // The sentence becomes the heading, because the later `name` overrides the one spread from
    // `invitation`; the icon stays.
    return [head({ ...invitation, name }, make('p', { textContent: texts[host.about] }), answers)];
  }

  function working() {
    const { week, all, special, steps, missions } = host;
    const sum = (text, coins) => make('div', {}, make('span', { textContent: texts[text] }), make('br'), app.price(coins));
    const task = (name, coins) => make('li', {}, make('span', { className: 'name', textContent: name }), app.price(`+${coins}`));
    const person = ({ uid, nickname, earned, most }) =>
      make(
        'li',
        {},
        make(
          'a',
          { href: `ombrel://chat?uid=${uid}&type=1&is_spark_user=1` },
          make('img', { src: `/avatar/user/${uid}`, alt: '', width: 40, height: 40 }),
          make('bdi', { className: 'name', textContent: nickname }),
          app.price(`${earned}/${most}`),
        ),
      );
    // The app opens its camera, and closes it when it has the photos.
    const prove = async () => {
      // Without a picture the page stays as it is. `begin` draws again and, unlike a bare `show`,
      // keeps trying every two seconds while the network is gone.
      if ((await app.ask('getRealPersonVerificationAvatar')).pic) await app.begin(show);
    };
    const proof = host.isProven
      ? make('p', { className: 'quiet', textContent: `✓ ${texts['Your agency knows that you are a real person']}` })
      : make(
          'section',
          { className: 'card proof' },
          make('p', { textContent: texts['The camera takes five photos of your face. Only your agency gets them.'] }),
          button('Show your agency that you are a real person', prove),
        );
    const leave = async (event) => {
      const leaving = doing('leaveAgency', {}, show);
      // Once the dialog was awaited, `currentTarget` is null, so the button is handed on from
      // `target`, which is still set. `app.press` needs it to disable the button.
      if (await app.confirm(texts['Leave the agency'])) await leaving({ currentTarget: event.target });
    };
    return [
      head(agency, make('div', { className: 'sums' }, sum('This week', week), sum('In all', all))),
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
      ...(missions.length ? [make('ul', { className: 'card' }, ...missions.map(person))] : []),
      proof,
      button('Leave the agency', leave, 'leave'),
    ];
  }

  const nothing = () => [
    make('p', {
      className: 'empty',
      style: '--picture: url(/pictures/studio-microphone.svg)',
      textContent: texts['Agencies invite people who talk much, and with many.'],
    }),
  ];
  const main = document.querySelector('main');
  // An agency comes before an invitation if both are there. Replacing the children lets `show` run
  // again without leaving the old view behind.
  main.replaceChildren(...(agency ? working() : invitation ? invited() : nothing()));
  main.hidden = false;
}

void app.begin(show);
// Much may have changed while the person was elsewhere.
addEventListener('QyPageShow', () => void app.begin(show));
