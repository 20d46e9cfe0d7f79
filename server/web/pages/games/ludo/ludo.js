const texts = {
  en: { join: 'Join', ready: 'Ready', wait: 'Not yet', start: 'Start', leave: 'Leave', die: 'Throw the die' },
  id: { join: 'Ikut', ready: 'Siap', wait: 'Belum siap', start: 'Mulai', leave: 'Keluar', die: 'Lempar dadu' },
  ar: { join: 'انضمام', ready: 'جاهز', wait: 'ليس بعد', start: 'ابدأ', leave: 'مغادرة', die: 'ارمِ النرد' },
  'zh-TW': { join: '加入', ready: '準備', wait: '還沒好', start: '開始', leave: '離開', die: '擲骰子' },
};
const COLUMNS = 6;
const CELLS = 24;
const faces = ['🎲', '⚀', '⚁', '⚂', '⚃', '⚄', '⚅'];

// What the room calls its buttons, and what the person may do in each state that it names
const JOIN = 0;
const READY = 1;
const CANCEL_READY = 2;
const LEAVE = 3;
const START = 4;
const choices = {
  2: [['join', JOIN]],
  3: [
    ['ready', READY],
    ['leave', LEAVE],
  ],
  4: [
    ['wait', CANCEL_READY],
    ['leave', LEAVE],
  ],
  5: [
    ['start', START],
    ['leave', LEAVE],
  ],
  6: [
    ['start', undefined],
    ['leave', LEAVE],
  ],
};

const $ = (id) => document.getElementById(id);
const make = (tag, values, ...children) => {
  const element = Object.assign(document.createElement(tag), values);
  element.append(...children);
  return element;
};

let say = texts.en;
let players = [];
let me;
let timer;

// The way winds upwards from the lower left corner, as on a board of snakes and ladders.
const cells = Array.from({ length: CELLS }, (_, index) => {
  const row = Math.floor(index / COLUMNS);
  const column = row % 2 ? COLUMNS - 1 - (index % COLUMNS) : index % COLUMNS;
  const cell = make('li', { textContent: index === CELLS - 1 ? '🏁' : `${index + 1}`, className: index === CELLS - 1 ? 'goal' : '' });
  cell.style.gridArea = `${CELLS / COLUMNS - row} / ${column + 1}`;
  return cell;
});
$('board').append(...cells);

function showPlayers(isOn) {
  const tile = (player) =>
    make(
      'li',
      { className: isOn(player) ? 'on' : '' },
      make('img', { src: player.headerUrl, alt: '' }),
      make('span', { textContent: player.nickName }),
    );
  $('players').replaceChildren(...players.map(tile));
}

function showLobby(state) {
  clearTimeout(timer);
  $('die').hidden = true;
  for (const piece of document.querySelectorAll('#board img')) piece.remove();
  showPlayers(({ isReady }) => isReady);
  const button = ([name, number], index) =>
    make('button', {
      type: 'button',
      textContent: say[name],
      disabled: number === undefined,
      className: index ? 'quiet' : '',
      onclick: () => void room.ask('sdkButtonClicked', number).catch(() => {}),
    });
  $('buttons').replaceChildren(...(choices[state] ?? []).map(button));
}

async function showRace(wants) {
  me ??= (await room.ask('login', await game)).result;
  const response = await fetch('/omcCommonality/play', { method: 'POST', body: JSON.stringify({ code: me.code, wants }) });
  if (!response.ok) return;
  const { racers, turn, die, leftMs } = await response.json();
  if (!racers.length) return;
  $('buttons').replaceChildren();
  for (const piece of document.querySelectorAll('#board img')) piece.remove();
  racers.forEach(({ openId, place }, index) => {
    const piece = make('img', { src: players.find((player) => player.openId === openId)?.headerUrl ?? '', alt: '' });
    piece.style.setProperty('--shift', index - (racers.length - 1) / 2);
    if (openId === me.openId) piece.style.setProperty('--mine', '#41ffbc');
    cells[Math.max(0, place - 1)].append(piece);
  });
  showPlayers(({ openId }) => openId === turn);
  $('die').hidden = false;
  $('die').disabled = turn !== me.openId;
  $('die').textContent = faces[die];
  $('die').ariaLabel = say.die;
  // Whoever takes too long is helped by those who wait.
  clearTimeout(timer);
  timer = setTimeout(() => void showRace('throw'), leftMs + 500);
}
$('die').onclick = () => void showRace('throw');

const game = new Promise((resolve) => {
  room.on.setGameInfo = ([gameId, cpId]) => resolve([cpId, gameId]);
});
room.on.setLanguage = (language) => {
  say = texts[language] ?? texts.en;
  document.documentElement.lang = language;
  document.documentElement.dir = language === 'ar' ? 'rtl' : 'ltr';
};
room.on.setUserList = (list) => {
  players = list;
};
room.on.setGameSDKState = (state) => void (state === 0 ? showRace() : showLobby(state));
room.on.startGame = () => {
  void room.ask('onGameLoadSuccess');
  void room.ask('gameAllReady');
};
