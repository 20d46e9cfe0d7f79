/**
 * Lists tasks with their rewards and lets the person take those that are earned. The page's
 * data-list tells the server which tasks to send. Taking a reward sends its id and draws the list
 * again, as does QyPageShow, so a task's state comes from the server each time.
 */
const { make } = app;

async function show() {
  const { token, languageCode: language } = await app.ask('getBaseInfo');
  const { title, texts, tasks } = await app.fetchAs(token, 'tasks', { language, list: document.body.dataset.list });
  app.translate(language, texts);
  app.tell('setTitleBar', { title });

  const take = (id) => (event) =>
    app.press(event.currentTarget, async () => {
      await app.fetchAs(token, 'takeReward', { id });
      await app.begin(show);
    });
  // isTaken is checked first, since a taken task is also a finished one. Then 2 of 5 gives a link
  // reading 2/5 to where the task is done, and 5 of 5 the button.
  function end({ id, times, done, isTaken, link }) {
    if (isTaken) return make('span', { className: 'progress quiet', textContent: texts.Taken });
    if (done < times) return make('a', { className: 'progress', href: link }, make('bdi', { textContent: `${done}/${times}` }), ' ›');
    return make('button', { type: 'button', textContent: texts.Take, onclick: take(id) });
  }
  document
    .getElementById('tasks')
    .replaceChildren(
      ...tasks.map((task) =>
        make(
          'li',
          {},
          make('img', { src: task.icon, alt: '', width: 40, height: 40 }),
          make('p', {}, make('b', { textContent: task.name }), app.price(`+${task.amount}`, task.currency)),
          end(task),
        ),
      ),
    );
  document.querySelector('main').hidden = false;
}

void app.begin(show);
// Much may have changed while the person was elsewhere.
addEventListener('QyPageShow', () => void app.begin(show));
