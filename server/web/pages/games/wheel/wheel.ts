// A game of its own: it knows the person by a code that opens nothing else, and asks the app for all that has to do with
// coins. Bet and win are one step in the service; the wheel only shows what has happened.
import { ask, begin, called, fetchAs, pressed, tell, translate } from '../../app';
import { find, make, priced } from '../../elements';

const wheel = find('wheel');
const TURN_MS = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 3_000;
let code = '';
let bet = 0;
let turns = 0;
/** The turn that is shown. What it wins stays unknown until it is over. */
let turning = Promise.resolve();

/** From so many times the bet on, one may want to tell others. */
const LUCKY = 5;
const LUCKY_WHEEL = 100;
let recharge = '';

function showCoins(coins: number) {
  find('coins').replaceChildren(priced(`${coins} +`));
  find('coins').ariaLabel = `${coins}, ${recharge}`;
}

function choose(amount: number) {
  bet = amount;
  for (const button of document.querySelectorAll<HTMLButtonElement>('#bets button')) button.ariaChecked = `${button.value === `${amount}`}`;
}

async function show() {
  const { language, ...config } = await ask('getConfig');
  code = config.code;
  const { coins, bets, fields, texts } = await fetchAs(code, 'game/wheel', { language });
  translate(language, texts);
  recharge = texts.Recharge;
  showCoins(coins);
  const angle = 360 / fields.length;
  wheel.replaceChildren(
    ...fields.map((times, index) => {
      const label = make('b', { textContent: `×${times}` });
      label.style.rotate = `${index * angle}deg`;
      return label;
    }),
  );
  find('bets').replaceChildren(
    ...bets.map((amount) =>
      make('button', { type: 'button', role: 'radio', value: `${amount}`, onclick: () => choose(amount) }, priced(`${amount}`)),
    ),
  );
  choose(bet || bets[0]);
  document.querySelector('main')!.hidden = false;
  tell('gameLoaded');
}

async function spin() {
  const share = find<HTMLAnchorElement>('tell');
  find('won').textContent = '';
  share.hidden = true;
  const { field, won, coins } = await fetchAs(code, 'game/spin', { bet });
  turns += 1;
  wheel.style.rotate = `${turns * 1800 - (field * 360) / wheel.children.length}deg`;
  await new Promise((resolve) => setTimeout(resolve, TURN_MS));
  showCoins(coins);
  if (won) find('won').textContent = `+${won}`;
  share.hidden = won < bet * LUCKY;
  share.href = `ombrel://ugcPostCreater?diamondCount=${won}&diamondScene=${LUCKY_WHEEL}`;
}

find('spin').onclick = pressed(() => {
  turning = spin();
  return turning;
});
find('coins').onclick = () => tell('gameRecharge');
find('close').onclick = () => tell('closeGame');
// In a room that plays it, the wheel is part of the room.
const isPartOfRoom = new URLSearchParams(location.search).has('web_game_channel_id');
find('close').hidden = isPartOfRoom;
document.documentElement.classList.toggle('in-room', isPartOfRoom);
// The app tells when the person's coins have changed elsewhere.
called.walletUpdate = async () => {
  await turning.catch(() => {});
  showCoins((await fetchAs(code, 'game/wheel')).coins);
};

void begin(show);
