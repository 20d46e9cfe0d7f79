// A game of its own: it knows the person by a code that opens nothing else, and asks the app for all that has to do with
// coins. Bet and win are one step in the service; the wheel only shows what has happened.
const $ = (id) => document.getElementById(id);
const wheel = $('wheel');
const TURN_MS = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : 3_000;
let code;
let bet;
let turns = 0;
/** The turn that is shown. What it wins stays unknown until it is over. */
let turning = Promise.resolve();

/** From so many times the bet on, one may want to tell others. */
const LUCKY = 5;
const LUCKY_WHEEL = 100;
let recharge;

function showCoins(coins) {
  $('coins').replaceChildren(app.price(`${coins} +`));
  $('coins').ariaLabel = `${coins}, ${recharge}`;
}

function choose(amount) {
  bet = amount;
  for (const button of $('bets').children) button.setAttribute('aria-checked', button.value === String(amount));
}

async function show() {
  const config = await app.ask('getConfig');
  const { language } = config;
  code = config.code;
  const { coins, bets, fields, texts } = await app.fetchAs(code, 'game/wheel', { language });
  app.translate(language, texts);
  recharge = texts.Recharge;
  showCoins(coins);
  const angle = 360 / fields.length;
  wheel.replaceChildren(
    ...fields.map((times, index) => {
      const label = Object.assign(document.createElement('b'), { textContent: `×${times}` });
      label.style.rotate = `${index * angle}deg`;
      return label;
    }),
  );
  $('bets').replaceChildren(
    ...bets.map((amount) => {
      const button = Object.assign(document.createElement('button'), { type: 'button', value: amount, onclick: () => choose(amount) });
      button.role = 'radio';
      button.append(app.price(`${amount}`));
      return button;
    }),
  );
  choose(bet ?? bets[0]);
  document.querySelector('main').hidden = false;
  app.tell('gameLoaded');
}

async function spin() {
  $('won').textContent = '';
  $('tell').hidden = true;
  const { field, won, coins } = await app.fetchAs(code, 'game/spin', { bet });
  turns += 1;
  wheel.style.rotate = `${turns * 1800 - (field * 360) / wheel.children.length}deg`;
  await new Promise((resolve) => setTimeout(resolve, TURN_MS));
  showCoins(coins);
  if (won) $('won').textContent = `+${won}`;
  $('tell').hidden = won < bet * LUCKY;
  $('tell').href = `ombrel://ugcPostCreater?diamondCount=${won}&diamondScene=${LUCKY_WHEEL}`;
}

$('spin').onclick = ({ currentTarget }) =>
  app.press(currentTarget, () => {
    turning = spin();
    return turning;
  });
$('coins').onclick = () => app.tell('gameRecharge');
$('close').onclick = () => app.tell('closeGame');
// In a room that plays it, the wheel is part of the room.
const isPartOfRoom = new URLSearchParams(location.search).has('web_game_channel_id');
$('close').hidden = isPartOfRoom;
document.documentElement.classList.toggle('in-room', isPartOfRoom);
// The app tells when the person's coins have changed elsewhere.
window.walletUpdate = async () => {
  await turning.catch(() => {});
  showCoins((await app.fetchAs(code, 'game/wheel')).coins);
};

void app.begin(show);
