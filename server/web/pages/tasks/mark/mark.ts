// How many of today's tasks are done, small enough for the edge of a room. A tap opens them.
import { ask, begin, called, fetchAs, translate } from '../../app';

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { texts, tasks } = await fetchAs(token, 'tasks', { language });
  translate(language, texts);
  const done = tasks.filter(({ done, times }) => done === times).length;
  document.querySelector('bdi')!.textContent = `${done}/${tasks.length}`;
  for (const element of document.querySelectorAll<HTMLElement>('[hidden]')) element.hidden = false;
}
called.refetchPageData = () => void show();

void begin(show);
