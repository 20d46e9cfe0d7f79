/*
 * Shows a match of ludo on a board drawn once as SVG, with the pieces as buttons added to it. The
 * lobby, the die, the pieces and the timer all call showMatch, which sends a wish if there is one
 * and paints the match that comes back. Pieces go from there through showPiece to walkTo, which
 * moves them by put, while spotOf turns a place into row and column. The pieces map keeps the
 * buttons between answers, so that a move can start where the piece was last seen.
 */
import type { ludo } from '../../../../games/ludo';
import type { Seen } from '../../../../games/play';
import { find } from '../../elements';
import { openLobby } from '../lobby';

/**
 * Derived from the game's own definition, so a field changed there shows up here as a type error,
 * while the type-only import brings no game code into the page.
 */
type Match = Seen<typeof ludo>;
type Player = Match['players'][number];
/** Row and column on the board */
type Spot = readonly [row: number, column: number];

const SIZE = 15;
/**
 * A place counts steps from the colour's own start, not squares of the board: -1 is the yard, 0 to
 * 50 the shared round, 51 to 55 the coloured lane and 56 the end.
 */
const [YARD, START, LAST_ROUND, HOME] = [-1, 0, 50, 56];
const STEP_MS = 130;
const faces = ['🎲', '⚀', '⚁', '⚂', '⚃', '⚄', '⚅'];
const colours = ['#f04452', '#1fa463', '#f5b301', '#2b7fff'];
const board = find('board');
const die = find<HTMLButtonElement>('die');
const hint = find('hint');
let timer: ReturnType<typeof setTimeout> | undefined;

/** A quarter turn of the board for each colour: all is told for the first one. */
const turned = ([row, column]: Spot, times: number): Spot => (times ? turned([column, SIZE - 1 - row], times - 1) : [row, column]);
const range = <Value>(count: number, place: (index: number) => Value): Value[] => Array.from({ length: count }, (_, index) => place(index));
/** The 13 squares from a colour's start on, and the five that lead it to the middle */
const quarter: readonly Spot[] = [...range(5, (step): Spot => [6, 1 + step]), ...range(6, (step): Spot => [5 - step, 6]), [0, 7], [0, 8]];
/**
 * Six spots for places 51 to 56; the last, [7, 6], already lies in the middle, which is why
 * drawBoard colours only the first five.
 */
const wayHome = range(6, (step): Spot => [7, 1 + step]);
const yard: readonly Spot[] = [
  [1.5, 1.5],
  [1.5, 3.5],
  [3.5, 1.5],
  [3.5, 3.5],
];

/** Where a piece stands */
function spotOf(colour: number, place: number, index: number): Spot {
  if (place === YARD) return turned(yard[index]!, colour);
  if (place > LAST_ROUND) return turned(wayHome[place - LAST_ROUND - 1]!, colour);
  // The round is four quarters of 13 squares, each a turn further. Colour 1 at place 15 takes
  // quarter[2], [6, 3], turned 1 + 1 times: [3, 8], then [8, 11]. For colour 0, place 50 gives [7,
  // 0], the square just before its lane.
  return turned(quarter[place % 13]!, (colour + Math.floor(place / 13)) % 4);
}

const STAR = 'M0-.34 .1-.1 .34-.1 .15 .06 .22 .3 0 .16-.22 .3-.15 .06-.34-.1-.1-.1Z';

function drawBoard() {
  const square = ([row, column]: Spot, fill: string) => `<rect x="${column}" y="${row}" width="1" height="1" fill="${fill}"/>`;
  const corner = (colour: number) => {
    // A spot names the upper left corner of a square one unit wide, and turned keeps to that. So
    // the yard's middle is 2.5 here and not 3: colour 1 gives row 2.5 and column 11.5, and its
    // corner is drawn from x 9, y 0.
    const [row, column] = turned([2.5, 2.5], colour);
    const [starRow, starColumn] = turned(quarter[8]!, colour);
    const fill = colours[colour]!;
    return `
      <rect x="${column - 2.5}" y="${row - 2.5}" width="6" height="6" rx=".7" fill="${fill}"/>
      <rect x="${column - 1.5}" y="${row - 1.5}" width="4" height="4" rx=".6" fill="#fff"/>
      ${yard.map((spot) => turned(spot, colour)).map(([y, x]) => `<circle cx="${x + 0.5}" cy="${y + 0.5}" r=".62" fill="${fill}" opacity=".3"/>`)}
      ${quarter.map((spot, step) => square(turned(spot, colour), step === START ? fill : '#fff')).join('')}
      ${wayHome.slice(0, 5).map((spot) => square(turned(spot, colour), fill))}
      <path d="M7.5 7.5 6 6V9Z" transform="rotate(${90 * colour} 7.5 7.5)" fill="${fill}"/>
      <path d="${STAR}" transform="translate(${starColumn + 0.5} ${starRow + 0.5})" fill="#8a93a6"/>`;
  };
  const lines = range(SIZE + 1, (at) => `M${at} 6V9M6 ${at}H9`).join('');
  const across = range(4, (at) => `M0 ${6 + at}H6M9 ${6 + at}H15M${6 + at} 0V6M${6 + at} 9V15`).join('');
  // The lines at 7 and 8 that run across the arms would also cut through the triangles in the
  // middle, so they are taken out again; those at 6 and 9 stay as its frame.
  const grid = `<path d="${lines.replaceAll(/M(?:7|8) 6V9|M6 (?:7|8)H9/g, '')}${across}" stroke="#c3c9d6" stroke-width=".04" fill="none"/>`;
  board.innerHTML = `<svg viewBox="0 0 15 15" aria-hidden="true">${range(4, corner).join('')}${grid}</svg>`;
}
// Setting innerHTML throws out whatever the board holds, so this has to run before the first piece
// is added.
drawBoard();

const lobby = openLobby<Match>({
  modes: { short: 'short', long: 'long' },
  texts: {
    en: {
      die: 'Throw the die',
      choose: 'Choose a piece',
      piece: 'Move piece',
      short: 'Two pieces',
      long: 'Four pieces',
    },
    id: { die: 'Lempar dadu', choose: 'Pilih bidak', piece: 'Jalankan bidak', short: 'Dua bidak', long: 'Empat bidak' },
    ar: { die: 'ارمِ النرد', choose: 'اختر قطعة', piece: 'حرّك القطعة', short: 'قطعتان', long: 'أربع قطع' },
    'zh-TW': { die: '擲骰子', choose: '選一枚棋子', piece: '移動棋子', short: '兩枚棋子', long: '四枚棋子' },
    bn: { die: 'ছক্কা চালুন', choose: 'একটি গুটি বাছুন', piece: 'গুটি চালুন', short: 'দুই গুটি', long: 'চার গুটি' },
    es: { die: 'Tirar el dado', choose: 'Elige una ficha', piece: 'Mover ficha', short: 'Dos fichas', long: 'Cuatro fichas' },
    hi: { die: 'पासा फेंकें', choose: 'एक गोटी चुनें', piece: 'गोटी चलें', short: 'दो गोटियाँ', long: 'चार गोटियाँ' },
    ms: { die: 'Baling dadu', choose: 'Pilih buah', piece: 'Gerakkan buah', short: 'Dua buah', long: 'Empat buah' },
    pt: { die: 'Jogar o dado', choose: 'Escolha uma peça', piece: 'Mover peça', short: 'Duas peças', long: 'Quatro peças' },
    ru: { die: 'Бросить кубик', choose: 'Выберите фишку', piece: 'Ходить фишкой', short: 'Две фишки', long: 'Четыре фишки' },
    th: { die: 'ทอยลูกเต๋า', choose: 'เลือกหมาก', piece: 'เดินหมาก', short: 'หมาก 2 ตัว', long: 'หมาก 4 ตัว' },
    tl: {
      die: 'Ihagis ang dice',
      choose: 'Pumili ng piyesa',
      piece: 'Igalaw ang piyesa',
      short: 'Dalawang piyesa',
      long: 'Apat na piyesa',
    },
    tr: { die: 'Zarı at', choose: 'Bir taş seç', piece: 'Taşı oynat', short: 'İki taş', long: 'Dört taş' },
    ur: { die: 'پانسہ پھینکیں', choose: 'ایک گوٹی چنیں', piece: 'گوٹی چلائیں', short: 'دو گوٹیاں', long: 'چار گوٹیاں' },
    vi: { die: 'Tung xúc xắc', choose: 'Chọn một quân', piece: 'Di chuyển quân', short: 'Hai quân', long: 'Bốn quân' },
  },
  // Both callbacks use constants that are set only further down, lobby and pieces, so they must
  // not be called while openLobby is still running.
  showMatch: () => void showMatch(),
  hideMatch() {
    clearTimeout(timer);
    die.hidden = true;
    hint.textContent = '';
    for (const { element } of pieces.values()) element.remove();
    pieces.clear();
  },
});

/** What stands on the board: where it is seen, which follows where it is */
interface Piece {
  element: HTMLButtonElement;
  colour: number;
  index: number;
  place: number;
  timer?: ReturnType<typeof setTimeout>;
}
const pieces = new Map<string, Piece>();

/**
 * Moves a piece at once. The piece must already be in the map and gets its new place first, as the
 * search for those on the same square has to find it too.
 */
function put(piece: Piece, place: number): void {
  piece.place = place;
  const [row, column] = spotOf(piece.colour, place, piece.index);
  piece.element.style.setProperty('--row', `${row}`);
  piece.element.style.setProperty('--column', `${column}`);
  // Those that share a square stand beside each other.
  const together = [...pieces.values()].filter(
    (one) => one.place >= START && `${spotOf(one.colour, one.place, one.index)}` === `${[row, column]}`,
  );
  // Offsets are centred on the square: a piece alone gets 0, two get -0.25 and 0.25.
  together.forEach(({ element }, index) => {
    element.style.setProperty('--aside', `${(index - (together.length - 1) / 2) / together.length}`);
  });
}

/** Walks square by square, and falls back to the yard at once. */
function walkTo(piece: Piece, place: number): void {
  // A newer answer replaces a walk still under way, which then goes on from the square reached so
  // far.
  clearTimeout(piece.timer);
  const isFar = place < piece.place || place - piece.place > 6 || matchMedia('(prefers-reduced-motion: reduce)').matches;
  // Out of the yard there are no squares to walk, so the piece is put down directly. From 10 to 13
  // it is put on 11 now, then on 12 and 13, each 130 ms later; one more call finds it there and
  // ends the walk.
  if (isFar || piece.place === YARD) put(piece, place);
  else if (piece.place !== place) {
    put(piece, piece.place + 1);
    piece.timer = setTimeout(() => walkTo(piece, place), STEP_MS);
  }
}

function showPiece(player: Player, index: number, isChoice: boolean): void {
  const { openId, colour } = player;
  const key = `${openId} ${index}`;
  let piece = pieces.get(key);
  if (!piece) {
    const element = lobby.button('', () => void showMatch({ wants: 'walk', piece: index }), { className: 'piece' });
    element.style.setProperty('--colour', colours[colour]!);
    // The yard is only a first value: put sets the real place right below, so whoever opens the
    // page during a match sees the pieces where they stand instead of watching them walk there.
    piece = { element, colour, index, place: YARD };
    pieces.set(key, piece);
    board.append(element);
    put(piece, player.pieces[index]!);
  }
  piece.element.disabled = !isChoice;
  piece.element.ariaLabel = `${lobby.say('piece')} ${index + 1}`;
  walkTo(piece, player.pieces[index]!);
}

/**
 * Without an argument it only reads the match; with one it also asks for a throw, a walk or help.
 * Either way the page is painted from the answer alone, and without an answer it stays as it was.
 */
async function showMatch(wanted?: object) {
  const match = await lobby.ask(wanted).catch(() => undefined); // without a network, until the room tells the next turn
  if (!match) return;
  const { players, turn, thrower, isChoosing, choices, leftMs } = match;
  const isMine = lobby.isMe(turn);
  // Buttons of players no longer in the match go, while the others stay, as walkTo needs their
  // last place.
  for (const [key, { element }] of pieces) {
    if (players.some(({ openId }) => key.startsWith(openId))) continue;
    element.remove();
    pieces.delete(key);
  }
  for (const player of players) {
    player.pieces.forEach((_, index) => {
      showPiece(player, index, player.openId === turn && choices.includes(index));
    });
  }
  // An id that is missing or not in the match looks up index -1, which gives undefined, so callers
  // add their own fallback colour.
  const colourOf = (wantedId?: string) => colours[players.find(({ openId }) => openId === wantedId)?.colour ?? -1];
  lobby.showPlayers(({ openId }) => {
    const own = players.find((player) => player.openId === openId);
    return {
      look: openId === turn ? 'on' : '',
      line: own ? `${own.pieces.filter((place) => place === HOME).length}/${own.pieces.length}` : '',
    };
  });
  // Tiles carry no id here and are matched to lobby.players() by position, so both must be in the
  // same order.
  [...document.querySelectorAll<HTMLElement>('#players li')].forEach((tile, index) => {
    tile.style.setProperty('--colour', colourOf(lobby.players()[index]?.openId) ?? 'transparent');
  });
  die.hidden = false;
  // After a throw that leaves a choice, the die stays locked until a piece has been chosen.
  die.disabled = !isMine || isChoosing;
  die.textContent = faces[match.die]!;
  die.ariaLabel = lobby.say('die');
  die.style.setProperty('--colour', colourOf(thrower) ?? '#8a93a6');
  hint.textContent = isMine ? lobby.say(isChoosing ? 'choose' : 'die') : (lobby.playerOf(turn)?.nickName ?? '');
  // Whoever takes too long is helped by those who wait.
  clearTimeout(timer);
  if (!isMine) timer = setTimeout(() => void showMatch({ wants: 'help' }), leftMs + 500);
}
die.onclick = () => void showMatch({ wants: 'throw' });
