// How many of today's tasks are done, small enough for the edge of a room. A tap opens them.
async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { texts, tasks } = await app.fetchAs(token, 'tasks', { language });
  app.translate(language, texts);
  const done = tasks.filter(({ done, times }) => done === times).length;
  document.querySelector('bdi').textContent = `${done}/${tasks.length}`;
  for (const element of document.querySelectorAll('[hidden]')) element.hidden = false;
}
window.refetchPageData = () => void show();

void app.begin(show);
