/**
 * Shows a conversation with customer service and lets the person write in it. After the first
 * load, show runs again every five seconds and after each message sent, and redraws only when the
 * last line has a new id.
 */
const EACH_MS = 5_000;
// Also who can't sign in may write: the address itself says which conversation this is.
const key = new URLSearchParams(location.search).get('talk');
const form = document.querySelector('form');
const field = document.querySelector('textarea');
let language = 'en';
/**
 * Undefined until the first load; an empty conversation gives 0, so the texts are still set just
 * once.
 */
let latest;

async function show() {
  const { texts, lines } = await app.fetchAs(key, 'help/talk', { language });
  if (latest === undefined) {
    app.translate(language, texts);
    app.tell('setTitleBar', { title: texts['Customer service'] });
    field.placeholder = texts['Say something'];
    field.ariaLabel = texts['Say something'];
    document.querySelector('main').hidden = false;
  }
  const newest = lines.at(-1)?.id ?? 0;
  if (newest === latest) return;
  latest = newest;
  document
    .getElementById('lines')
    .replaceChildren(
      ...lines.map(({ text, isMine }) =>
        Object.assign(document.createElement('p'), { className: isMine ? 'line mine' : 'line', dir: 'auto', textContent: text }),
      ),
    );
  scrollTo(0, document.body.scrollHeight);
}

form.onsubmit = (event) => {
  event.preventDefault();
  const text = field.value.trim();
  if (!text) return;
  void app.press(form.querySelector('button'), async () => {
    await app.fetchAs(key, 'help/write', { text, language });
    // Cleared only once the message has been sent, so a failed one can be tried again.
    field.value = '';
    await app.begin(show);
  });
};

void app.begin(async () => {
  ({ languageCode: language } = await app.ask('getBaseInfo'));
  await show();
  // A hidden page skips its turn, and a failed one is left to the next.
  setInterval(() => document.hidden || show().catch(() => {}), EACH_MS);
});
