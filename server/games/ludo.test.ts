/*
 * Plays single throws of ludo on small boards and compares where the pieces stand and whose turn
 * it is. The die is handed to `afterThrow` and the time is a plain number, so nothing depends on
 * chance or on the clock. Where a throw leaves a choice open, `ludo.play` makes the walk.
 */
import { expect, test } from 'vitest';
import { afterThrow, type Board, ludo } from './ludo';

const [YARD, HOME] = [-1, 56];
/**
 * Colour 2 starts 2 * 13 = 26 squares on, so its piece at 3 stands on square 29, where colour 0
 * lands with 25 + 4.
 */
const board = (pieces: number[][], rest: Partial<Board> = {}): Board => ({
  players: pieces.map((own, index) => ({ uid: `${index}`, colour: index * 2, pieces: own })),
  turn: 0,
  die: 0,
  isChoosing: false,
  sixes: 0,
  until: 0,
  ...rest,
});
const piecesOf = ({ players }: Board) => players.map(({ pieces }) => pieces);

test.each([
  ['waits in the yard for a six', [[YARD], [3]], 5, [[YARD], [3]], 1],
  ['comes out with a six, and throws again', [[YARD], [3]], 6, [[0], [3]], 0],
  ['walks on, and the next one throws', [[1], [3]], 2, [[3], [3]], 1],
  ['sends back whom they land on, and throws again', [[25], [3]], 4, [[29], [YARD]], 0],
  ['leaves whoever stands on a star', [[30], [8]], 4, [[34], [8]], 1],
  ['leaves whoever is on the way to the middle', [[48], [52]], 4, [[52], [52]], 1],
  ['comes home with the exact number, and throws again', [[54, 9], [3]], 2, undefined, 0],
  ['needs the exact number', [[54], [3]], 3, [[54], [3]], 1],
])('a piece %s', (_, before, die, after, turn) => {
  const next = afterThrow(board(before), die, 0);
  // With 54 and 9 both able to walk 2, the throw only opens a choice, so that row names no places
  // and piece 0 is walked here.
  if (after) expect(piecesOf(next)).toEqual(after);
  else expect(piecesOf(ludo.play(next, '0', { wants: 'walk', piece: 0 }, 0))[0]).toEqual([HOME, 9]);
  expect(next.turn).toBe(turn);
});

test('the third six in a row ends the turn', () => {
  // The count reaches 3 and the turn passes before anything walks, so the piece stays at 1.
  expect(afterThrow(board([[1], [3]], { sixes: 2 }), 6, 0)).toMatchObject({ turn: 1, players: [{ pieces: [1] }, {}] });
});

test('whoever has a choice makes it, and nobody else', () => {
  const thrown = afterThrow(board([[1, 9, YARD, HOME], [3]]), 2, 0);
  const asks = (uid: string, piece: unknown, wants = 'walk') => piecesOf(ludo.play(thrown, uid, { wants, piece }, 1))[0];
  expect(ludo.view(thrown, '0', String)).toMatchObject({ choices: [0, 1] });
  expect(ludo.view(thrown, '1', String)).toMatchObject({ choices: [] });
  // The wrong player, a piece in the yard, one at home, and an index sent as text: the board stays
  // as it was.
  for (const [uid, piece] of [
    ['1', 0],
    ['0', 2],
    ['0', 3],
    ['0', '0'],
  ] as const)
    expect(asks(uid, piece)).toEqual([1, 9, YARD, HOME]);
  expect(asks('0', 1)).toEqual([1, 11, YARD, HOME]);
  expect(asks('1', undefined, 'help')).toEqual([1, 9, YARD, HOME]); // there is time left
  // Help takes the piece that gets furthest here: 9 + 2 beats 1 + 2.
  expect(piecesOf(ludo.play(thrown, '1', { wants: 'help' }, thrown.until))[0]).toEqual([1, 11, YARD, HOME]);
});

test('the first one with all pieces at home has won', () => {
  const all = board([
    [HOME, 55],
    [40, 41],
  ]);
  expect(ludo.ranking(all)).toBeUndefined();
  // 56 + 56 and 40 + 41; `toEqual` overlooks the undefined `hits`.
  expect(ludo.ranking(afterThrow(all, 1, 0))).toEqual([
    { uid: '0', score: 112 },
    { uid: '1', score: 81 },
  ]);
});

test('the turn stays with its player when another leaves, and goes on when that player leaves', () => {
  const three = board([[1], [2], [3]], { turn: 2 });
  // One player before the turn is gone, so place 2 becomes 1.
  expect(ludo.without(three, (uid) => uid === '0', 0)).toMatchObject({ turn: 1 });
  expect(ludo.without({ ...three, isChoosing: true }, (uid) => uid === '2', 0)).toMatchObject({ turn: 0, isChoosing: false });
});
