/*
 * Shows a customer-service conversation and lets the visitor write in it. The key from the address
 * goes with the requests. After asking the app for the language it draws once and then polls, and
 * sending a message draws again through the same function. The id of the last line drawn is what
 * decides whether the list is rebuilt.
 */
import { ask, begin, fetchAs, pressed, tell, translate } from '../app';
import { find, make } from '../elements';

const EACH_MS = 5_000;
// Also who can't sign in may write: the address itself says which conversation this is.
const key = new URLSearchParams(location.search).get('talk') ?? '';
const field = document.querySelector('textarea')!;
let language = 'en';
let latest: number | undefined;

async function show() {
  const { texts, lines } = await fetchAs(key, 'help/talk', { language });
  if (latest === undefined) {
    translate(language, texts);
    tell('setTitleBar', { title: texts['Customer service'] });
    field.placeholder = texts['Say something'];
    field.ariaLabel = texts['Say something'];
    document.querySelector('main')!.hidden = false;
  }
  // An empty talk counts as 0, which still differs from the initial undefined, so the first draw
  // goes through. A later answer ending in the same id stops here and leaves the scrolling alone.
  const newest = lines.at(-1)?.id ?? 0;
  if (newest === latest) return;
  latest = newest;
  find('lines').replaceChildren(
    ...lines.map(({ text, isMine }) => make('p', { className: isMine ? 'line mine' : 'line', dir: 'auto', textContent: text })),
  );
  scrollTo(0, document.body.scrollHeight);
}

document.querySelector('button')!.onclick = pressed(async () => {
  const text = field.value.trim();
  if (!text) return;
  await fetchAs(key, 'help/write', { text, language });
  // Emptied after the write, so if that throws, the words stay in the field.
  field.value = '';
  await begin(show);
});

void begin(async () => {
  ({ languageCode: language } = await ask('getBaseInfo'));
  await show();
  // A hidden page skips its turn, and a failed poll is swallowed so that the next tick can try
  // again.
  setInterval(() => document.hidden || show().catch(() => {}), EACH_MS);
});
