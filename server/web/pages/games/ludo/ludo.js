/**
 * Shows a race along a winding path. The lobby, a click on the die and the timer all lead to
 * showRace, which asks for the race, redraws the path if its length has changed and sets the
 * pieces anew. A throw is only a wish sent along with that question, so its result comes with the
 * answer.
 */
const COLUMNS = 6;
const faces = ['🎲', '⚀', '⚁', '⚂', '⚃', '⚄', '⚅'];
const board = document.getElementById('board');
const die = document.getElementById('die');
let cells = [];
let timer;

const lobby = openLobby({
  modes: { long: 'long', short: 'short' },
  texts: {
    en: { die: 'Throw the die', long: 'Long way', short: 'Short way' },
    id: { die: 'Lempar dadu', long: 'Jalur panjang', short: 'Jalur pendek' },
    ar: { die: 'ارمِ النرد', long: 'طريق طويل', short: 'طريق قصير' },
    'zh-TW': { die: '擲骰子', long: '長路線', short: '短路線' },
  },
  showMatch: () => void showRace(),
  hideMatch() {
    clearTimeout(timer);
    die.hidden = true;
    for (const piece of board.querySelectorAll('img')) piece.remove();
  },
});

/** The way winds upwards from the lower left corner, as on a board of snakes and ladders. */
function drawBoard(goal) {
  if (cells.length === goal) return;
  cells = Array.from({ length: goal }, (_, index) => {
    const row = Math.floor(index / COLUMNS);
    // Odd rows run from right to left: index 5 ends row 0 in column 5, and index 6 sits right
    // above it.
    const column = row % 2 ? COLUMNS - 1 - (index % COLUMNS) : index % COLUMNS;
    const isGoal = index === goal - 1;
    const cell = lobby.make('li', { textContent: isGoal ? '🏁' : `${index + 1}`, className: isGoal ? 'goal' : '' });
    // Grid rows count from the top, so of 24 squares index 0 lands in row 4 and index 23 in row 1.
    // The goal has to be a multiple of COLUMNS.
    cell.style.gridArea = `${goal / COLUMNS - row} / ${column + 1}`;
    return cell;
  });
  board.replaceChildren(...cells);
}
drawBoard(24);

async function showRace(wants) {
  const race = await lobby.ask({ wants });
  if (!race) return;
  const { racers, goal, turn, leftMs } = race;
  const me = lobby.me().openId;
  drawBoard(goal);
  for (const piece of board.querySelectorAll('img')) piece.remove();
  racers.forEach(({ openId, place }, index) => {
    const piece = lobby.make('img', { src: lobby.playerOf(openId)?.headerUrl ?? '', alt: '' });
    piece.style.setProperty('--shift', index - (racers.length - 1) / 2);
    if (openId === me) piece.style.setProperty('--mine', '#41ffbc');
    // Place 0 has no square of its own and shares the first one with place 1.
    cells[Math.max(0, place - 1)].append(piece);
  });
  lobby.showPlayers(({ openId }) => ({ look: openId === turn ? 'on' : '' }));
  die.hidden = false;
  die.disabled = turn !== me;
  die.textContent = faces[race.die];
  die.ariaLabel = lobby.say('die');
  // Whoever takes too long is helped by those who wait.
  clearTimeout(timer);
  timer = setTimeout(() => void showRace('throw'), leftMs + 500);
}
die.onclick = () => void showRace('throw');
