/*
 * Shows the tasks of the list that the page names in data-list, each with its reward and one of
 * three endings. The reward button sends the task's id and then redraws through begin, which turns
 * the button into the word for taken once the server says so. QyPageShow redraws as well.
 */
import type { Answers } from '../../pages';
import { ask, begin, fetchAs, pressed, tell, translate } from '../app';
import { find, image, make, priced } from '../elements';

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const { title, texts, tasks } = await fetchAs(token, 'tasks', { language, list: document.body.dataset.list });
  translate(language, texts);
  tell('setTitleBar', { title });

  const take = (id: string) =>
    pressed(async () => {
      await fetchAs(token, 'takeReward', { id });
      await begin(show);
    });
  // Taken must come before the count, or a finished task would offer its reward again. Below the
  // goal, 1 of 3 links onward as 1/3; at 3 of 3 the button appears.
  function end({ id, times, done, isTaken, link }: Answers['tasks']['tasks'][number]) {
    if (isTaken) return make('span', { className: 'progress quiet', textContent: texts.Taken });
    if (done < times) return make('a', { className: 'progress', href: link }, make('bdi', { textContent: `${done}/${times}` }), ' ›');
    return make('button', { type: 'button', textContent: texts.Take, onclick: take(id) });
  }
  find('tasks').replaceChildren(
    ...tasks.map((task) =>
      make(
        'li',
        {},
        image(task.icon, 40),
        make('p', {}, make('b', { textContent: task.name }), priced(`+${task.amount}`, task.currency)),
        end(task),
      ),
    ),
  );
  document.querySelector('main')!.hidden = false;
}

void begin(show);
// Much may have changed while the person was elsewhere.
addEventListener('QyPageShow', () => void begin(show));
