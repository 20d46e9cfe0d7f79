/*
 * Shows a person's beans, the rewards that bring more and the gifts that they buy. show asks the
 * app for the token and language, loads the answer, builds both lists from it and uncovers the
 * page. A button sends its id and then has show run again, so the page follows a fresh answer and
 * not sums made here.
 */
import type { Answers } from '../../pages';
import { ask, begin, fetchAs, pressed, tell, translate } from '../app';
import { find, image, make, number } from '../elements';

const amount = (beans: number, size = 14) => [image('/pictures/bean.svg', size), make('bdi', { textContent: number(beans) })];
const about = (name: string, beans: number) =>
  make('p', {}, make('b', { textContent: name }), make('span', { className: 'beans' }, ...amount(beans)));

/** Who comes by "Claim" has said already that they want what is ready. */
let isClaiming = new URLSearchParams(location.search).has('claim');

async function show() {
  const { token, languageCode: language } = await ask('getBaseInfo');
  const load = () => fetchAs(token, 'beans', { language });
  let answer = await load();
  // Without the claim in the address nothing passes, and the first answer is used as it is.
  const ready = answer.rewards.filter(({ isReady, isTaken }) => isClaiming && isReady && !isTaken);
  // Put out before anything is taken: show runs again after a press and must not claim by itself
  // then.
  isClaiming = false;
  for (const { id } of ready) await fetchAs(token, 'takeBeans', { id });
  // What was just taken makes the first answer stale.
  if (ready.length) answer = await load();
  const { texts, beans, rewards, goods } = answer;
  translate(language, texts);
  tell('setTitleBar', { title: texts['Golden beans'] });

  const take = (name: 'takeBeans' | 'spendBeans', id: string | number, disabled: boolean) =>
    make('button', {
      type: 'button',
      textContent: texts.Take,
      disabled,
      onclick: pressed(async () => {
        await fetchAs(token, name, { id });
        await begin(show);
      }),
    });
  const end = ({ id, isReady, isTaken }: Answers['beans']['rewards'][number]) =>
    isTaken ? make('span', { className: 'progress quiet', textContent: texts.Taken }) : take('takeBeans', id, !isReady);

  find('balance').replaceChildren(...amount(beans, 32));
  find('rewards').replaceChildren(...rewards.map((reward) => make('li', {}, about(reward.name, reward.beans), end(reward))));
  find('goods-title').textContent = texts['Gifts for beans'];
  // A price equal to the balance is enough: with 50 beans a gift for 50 is open, one for 51 is
  // not.
  find('goods').replaceChildren(
    ...goods.map((gift) =>
      make('li', {}, image(gift.picture, 40), about(gift.name, gift.beans), take('spendBeans', gift.id, beans < gift.beans)),
    ),
  );
  document.querySelector('main')!.hidden = false;
}

void begin(show);
