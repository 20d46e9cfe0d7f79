/*
 * Draws the decorations, either as a store or as the person's own collection, from one answer that
 * serves both. show filters the kinds, then builds each item from its look, its name, the days
 * left and one action. Actions send their request and call show again through begin, so coins,
 * days and what is worn are read afresh after each change. The page also redraws on QyPageShow.
 */
import type { Answers } from '../../pages';
import { ask, begin, confirm, fetchAs, pressed, tell, translate } from '../app';
import { days, find, image, make, number } from '../elements';

type Kind = Answers['decorations']['kinds'][number];
type Item = Kind['items'][number];

const FRAMES = 1;
/** Whatever lasts for longer stays for good. */
const LONGEST_DAYS = 1000;
/** The store has all that there is; the other page has what the person owns. */
const isStore = 'store' in document.documentElement.dataset;

/** How it looks: a name in its colours, a frame around the person's own face, or the picture alone */
function lookOf({ picture, colours, name }: Item, faceIn?: string) {
  if (colours) {
    const text = make('bdi', { className: 'name', textContent: name });
    // join puts commas between the colours, which is just what the gradient needs: red and blue
    // give linear-gradient(90deg, red,blue).
    text.style.backgroundImage = `linear-gradient(90deg, ${colours.join()})`;
    return make('span', { className: 'look' }, text);
  }
  // faceIn is a uid, passed for frames only. Without it the array is empty and the picture stands
  // alone.
  const face = faceIn ? [make('img', { className: 'face', src: `/avatar/user/${faceIn}`, alt: '' })] : [];
  return make('span', { className: 'look' }, ...face, make('img', { className: 'worn-picture', src: picture, alt: '' }));
}

async function show() {
  const { uid, token, languageCode: language } = await ask('getBaseInfo');
  const { texts, coins, kinds: all } = await fetchAs(token, 'decorations', { language });
  const wanted = new URLSearchParams(location.search).get('type');
  // First the kind asked for in the address, if any, compared as text because the address holds no
  // numbers. Then, outside the store, only items with days left. Kinds are checked for emptiness
  // last, because the step before may have emptied them.
  const kinds = all
    .filter(({ type }) => !wanted || `${type}` === wanted)
    .map((kind) => ({ ...kind, items: kind.items.filter(({ daysLeft }) => isStore || daysLeft) }))
    .filter(({ items }) => items.length);
  translate(language, texts);
  tell('setTitleBar', { title: isStore ? texts.Store : texts.Decorations });

  // isWearable comes from the kind and isWorn from the item. The first case that fits wins: wear
  // or take off, nothing outside the store, a VIP label where there is no price, and otherwise the
  // buy button. An owned item that can't be worn thus still shows its price in the store.
  function actionOf({ id, name, price, vip, isWorn, daysLeft }: Item, isWearable: boolean) {
    if (daysLeft && isWearable) {
      const wear = pressed(async () => {
        // Sends the state wished for, the opposite of the one drawn: a worn item sends false.
        await fetchAs(token, 'wear', { id, isWorn: !isWorn });
        await begin(show);
      });
      return make('button', { type: 'button', textContent: texts[isWorn ? 'Take off' : 'Wear'], onclick: wear });
    }
    if (!isStore) return '';
    if (!price) return make('span', { className: 'vip', textContent: `VIP${vip}` });
    const buy = pressed(async () => {
      // Declining ends it here, before any coins are spent.
      if (!(await confirm(name, number(price)))) return;
      await fetchAs(token, 'buyDecoration', { id });
      await begin(show);
    });
    // A price equal to the coins can still be bought; only a higher one disables the button and
    // explains itself in the title.
    const isDear = price > coins;
    const title = isDear ? texts['Not enough coins'] : '';
    const button = { type: 'button' as const, className: 'buy', disabled: isDear, title, onclick: buy };
    return make('button', button, image('/pictures/coin.svg', 14), number(price));
  }

  // Needs the kind beside the item, for whether a face belongs in the frame and whether it can be
  // worn. With 999 days left the days show, with 1000 they don't.
  const itemOf = (item: Item, { type, isWorn }: Kind) =>
    make(
      'li',
      { className: item.isWorn ? 'worn' : '' },
      lookOf(item, type === FRAMES ? uid : undefined),
      make('span', { textContent: item.name }),
      make('span', { className: 'quiet', textContent: item.daysLeft && item.daysLeft < LONGEST_DAYS ? days(item.daysLeft) : '' }),
      actionOf(item, isWorn),
    );
  // flatMap lays heading and list side by side, with no wrapper around a kind.
  find('kinds').replaceChildren(
    ...kinds.flatMap((kind) => [make('h2', { textContent: kind.name }), make('ul', {}, ...kind.items.map((item) => itemOf(item, kind)))]),
  );
  if (isStore) find('coins').textContent = number(coins);
  else find('none').hidden = kinds.length > 0;
  document.querySelector('main')!.hidden = false;
}

void begin(show);
addEventListener('QyPageShow', () => void begin(show));
