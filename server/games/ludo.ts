import { randomInt } from 'node:crypto';
import type { Rules } from './rules';

const TURN_MS = 15_000;
/** A piece waits in its yard, walks 51 squares round the board and five up to the middle, where it is home. */
const YARD = -1;
const START = 0;
const LAST_ROUND = 50;
const HOME = 56;
const ROUND = 52;
/** From one colour's start to the next one's */
const QUARTER = 13;
/** Within each quarter: the start, and the square with a star. Nobody is sent home from there. */
const SAFE = [0, 8];

/** How many pieces everybody has. In the short game one of them stands on the board already. */
const pieces: Readonly<Record<string, readonly number[]>> = { short: [START, YARD], long: [YARD, YARD, YARD, YARD] };
/** Two players sit across from each other. */
const coloursOf = (players: number): readonly number[] => (players === 2 ? [0, 2] : [0, 1, 2, 3]);

interface Player {
  uid: string;
  /** Its corner of the board, clockwise */
  colour: number;
  /** How far each piece is on its way */
  pieces: number[];
  /** How many pieces of others they have sent back */
  hits?: number;
}

export interface Board {
  players: Player[];
  /** Whose turn it is, as a place in the list */
  turn: number;
  /** The last throw, and whose it was */
  die: number;
  thrower?: string;
  /** One has thrown and chooses a piece. */
  isChoosing: boolean;
  /** Sixes in a row: the third one ends the turn. */
  sixes: number;
  /** When whoever has the turn is helped */
  until: number;
}

/** Where a piece gets with this throw. Nowhere when it has to wait for a six, or for the exact number that brings it home. */
function walk(place: number, die: number): number | undefined {
  if (place === YARD) return die === 6 ? START : undefined;
  return place + die <= HOME ? place + die : undefined;
}

/** The square of the round that a piece stands on, the same for all colours. */
const squareOf = (colour: number, place: number): number | undefined =>
  place >= START && place <= LAST_ROUND ? (colour * QUARTER + place) % ROUND : undefined;

/** Whom a piece of this colour sends back to the yard when it comes to this place. */
function isMet(colour: number, place: number) {
  const square = squareOf(colour, place);
  const isSafe = square === undefined || SAFE.includes(square % QUARTER);
  return (other: Player, piece: number) => !isSafe && other.colour !== colour && squareOf(other.colour, piece) === square;
}

const isHome = (place: number) => place === HOME;

/** The pieces that can walk, by their places in the list. Of those that stand together the first one stands for all. */
function choicesOf({ players, turn, die }: Board): number[] {
  const { pieces } = players[turn]!;
  return pieces.flatMap((place, index) => (walk(place, die) !== undefined && pieces.indexOf(place) === index ? index : []));
}

const pass = (board: Board, now: number): Board => ({
  ...board,
  turn: (board.turn + 1) % board.players.length,
  isChoosing: false,
  sixes: 0,
  until: now + TURN_MS,
});
const throwAgain = (board: Board, now: number): Board => ({ ...board, isChoosing: false, until: now + TURN_MS });

/** Walks with a piece. A six, a piece sent back and one brought home each give another throw. */
function move(board: Board, piece: number, now: number): Board {
  const { players, turn, die } = board;
  const own = players[turn]!;
  const place = walk(own.pieces[piece]!, die)!;
  const meets = isMet(own.colour, place);
  const met = players.flatMap((player) => player.pieces.filter((one) => meets(player, one))).length;
  const next = players.map((player) => ({
    ...player,
    ...(player === own && met && { hits: (own.hits ?? 0) + met }),
    pieces: player.pieces.map((one, index) => (player === own && index === piece ? place : meets(player, one) ? YARD : one)),
  }));
  const moved = { ...board, players: next };
  return die === 6 || met || isHome(place) ? throwAgain(moved, now) : pass(moved, now);
}

/** The board after a throw. Where there is nothing to choose, the piece walks by itself. */
export function afterThrow(board: Board, die: number, now: number): Board {
  const sixes = die === 6 ? board.sixes + 1 : 0;
  const thrown = { ...board, die, sixes, thrower: board.players[board.turn]!.uid };
  if (sixes === 3) return pass(thrown, now);
  const [only, ...others] = choicesOf(thrown);
  if (others.length) return { ...thrown, isChoosing: true, until: now + TURN_MS };
  if (only !== undefined) return move(thrown, only, now);
  return die === 6 ? throwAgain(thrown, now) : pass(thrown, now);
}

/** What a sensible player does: send somebody back, come home, bring out a piece, or else hurry with the first one. */
function bestOf(board: Board): number {
  const { players, turn, die } = board;
  const own = players[turn]!;
  const worth = (piece: number) => {
    const from = own.pieces[piece]!;
    const place = walk(from, die)!;
    const meets = isMet(own.colour, place);
    if (players.some((player) => player.pieces.some((one) => meets(player, one)))) return 300;
    return isHome(place) ? 200 : from === YARD ? 100 : place;
  };
  return choicesOf(board).reduce((best, piece) => (worth(piece) > worth(best) ? piece : best));
}

const wantedNext = (board: Board) => (board.isChoosing ? { wants: 'walk', piece: bestOf(board) } : { wants: 'throw' });

function act(board: Board, { wants, piece }: Readonly<Record<string, unknown>>, now: number): Board {
  if (wants === 'throw' && !board.isChoosing) return afterThrow(board, randomInt(1, 7), now);
  const isChosen = wants === 'walk' && board.isChoosing && choicesOf(board).includes(piece as number);
  return isChosen ? move(board, piece as number, now) : board;
}

/** The cross with four colours: with a six a piece comes out, and whoever has all of theirs home first has won. */
export const ludo = {
  page: '/omcCommonality/games/ludo/',
  modes: { short: [2, 3, 4], long: [2, 3, 4] },
  begin: (uids, mode, now) => ({
    players: uids.map((uid, index) => ({ uid, colour: coloursOf(uids.length)[index]!, pieces: [...pieces[mode]!] })),
    turn: 0,
    die: 0,
    isChoosing: false,
    sixes: 0,
    until: now + TURN_MS,
  }),
  play(board, uid, asked, now) {
    if (board.players[board.turn]!.uid === uid) return act(board, asked, now);
    // Somebody who takes too long is helped by whoever looks on.
    return asked.wants === 'help' && now >= board.until ? act(board, wantedNext(board), now) : board;
  },
  moveOf: (board, uid) => (board.players[board.turn]?.uid === uid ? wantedNext(board) : undefined),
  /** The turn stays with the one who had it, or goes on. */
  without(board, isGone, now) {
    const { players, turn } = board;
    const stay = players.filter(({ uid }) => !isGone(uid));
    const before = players.slice(0, turn).filter(({ uid }) => !isGone(uid)).length;
    const next = { ...board, players: stay, turn: stay.length ? before % stay.length : 0 };
    return players[turn] && isGone(players[turn].uid) ? { ...next, isChoosing: false, sixes: 0, until: now + TURN_MS } : next;
  },
  /** What counts is how far all pieces have come. */
  ranking({ players }) {
    if (players.length > 1 && !players.some((player) => player.pieces.every(isHome))) return undefined;
    const score = (player: Player) => player.pieces.reduce((sum, place) => sum + Math.max(0, place), 0);
    return players
      .map((player) => ({ uid: player.uid, score: score(player), hits: player.hits }))
      .sort((one, other) => other.score - one.score);
  },
  view(board, uid, nameOf) {
    const { players, turn, die, thrower, isChoosing } = board;
    const isOwnChoice = isChoosing && players[turn]!.uid === uid;
    return {
      players: players.map(({ uid: one, ...player }) => ({ openId: nameOf(one), ...player })),
      turn: nameOf(players[turn]!.uid),
      die,
      thrower: thrower && nameOf(thrower),
      isChoosing,
      choices: isOwnChoice ? choicesOf(board) : [],
    };
  },
} satisfies Rules<Board>;
