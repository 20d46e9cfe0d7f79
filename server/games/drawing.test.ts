/*
 * Plays the drawing rules without a service or a room: each step takes a match and gives back the
 * next one, so the tests pass the clock in by hand. The word is drawn at random, so they read it
 * through the drawer's own view.
 */
import { expect, test } from 'vitest';
import { drawing } from './drawing';

const nameOf = (uid: string) => `open-${uid}`;
const begin = () => drawing.begin(['ana', 'ben', 'cleo'], 'en', 0);
type State = ReturnType<typeof begin>;
const viewOf = (state: State, uid: string, since = 0) =>
  drawing.view(state, uid, nameOf, since) as {
    word?: string;
    drawer: string;
    round: number;
    lines: number[][];
    players: { openId: string; score: number }[];
  };
/**
 * The view for nobody names the drawer; taking "open-" off gives the uid whose view holds the
 * word.
 */
const wordOf = (state: State) => viewOf(state, viewOf(state, '').drawer.replace('open-', '')).word!;

test('only who draws knows the word, until somebody finds it; the first gets the most', () => {
  let match = begin();
  expect(viewOf(match, 'ana').word).toBeTruthy();
  expect(viewOf(match, 'ben').word).toBeUndefined();
  match = drawing.play(match, 'ben', { guess: ` ${wordOf(match).toUpperCase()} ` }, 0);
  expect(viewOf(match, 'ben').word).toBeTruthy();
  expect(viewOf(match, 'cleo').word).toBeUndefined();
  match = drawing.play(match, 'cleo', { guess: wordOf(match) }, 0);
  // Ana drew and gets 3 for each finder, Ben 10 as the first, Cleo 8 as the second.
  expect(viewOf(match, 'cleo')).toMatchObject({ round: 2, drawer: 'open-ben', players: [{ score: 6 }, { score: 10 }, { score: 8 }] });
});

test('lines come from who draws alone, and only those that are new', () => {
  let match = begin();
  // The last three are dropped: an odd count, a text among the numbers, and 2000 beyond the edge
  // at 1000.
  for (const line of [[1, 2, 3, 4], [5, 6], [1], ['x', 2], [2000, 1]]) match = drawing.play(match, 'ana', { line }, 0);
  match = drawing.play(match, 'ben', { line: [1, 1] }, 0);
  expect(viewOf(match, 'cleo', 1).lines).toEqual([[5, 6]]);
});

test('a match is over when everybody has drawn twice, or one is left', () => {
  let match = begin();
  // Steps of 100 seconds are longer than a round of 75, so "next" counts each time, even from a
  // visitor.
  for (let now = 100_000, rounds = 0; rounds < 6; rounds++, now += 100_000) {
    expect(drawing.ranking(match)).toBeUndefined();
    match = drawing.play(match, 'visitor', { wants: 'next' }, now);
  }
  expect(drawing.ranking(match)).toHaveLength(3);
  const afterAna = drawing.without(begin(), (uid) => uid === 'ana', 0);
  expect(viewOf(afterAna, 'ben')).toMatchObject({ round: 2, drawer: 'open-ben' });
  expect(drawing.ranking(drawing.without(afterAna, (uid) => uid === 'ben', 0))).toEqual([{ uid: 'cleo', score: 0 }]);
});
