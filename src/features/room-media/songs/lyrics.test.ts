/*
 * Checks how the JSON of a song becomes timed lines, and how a position in milliseconds picks a
 * line and the filled share of a part.
 */
import { expect, test } from 'vitest';
import { lineAt, readLyrics, sungOf } from './lyrics';

const song = (...lines: object[][]) => JSON.stringify({ name: 'Moon', length: 9000, lyric: lines.map((line) => ({ line })) });
const part = (start: number, length: unknown, text: string) => ({ start, length, text, height: 0 });

test('the line of a moment is the one that is sung, else the next', () => {
  // The second line has exactly two parts, so only its first counts and it ends at 5000 + 800 =
  // 5800. The empty third line vanishes.
  const lyrics = readLyrics(
    song([part(1000, 500, 'la '), part(1500, '500', 'la '), part(2000, 1000, 'la')], [part(5000, 800, 'whole line'), part(0, 0, 'x')], []),
  );
  expect(lyrics.lines.map(({ start, end, parts }) => [start, end, parts.length])).toEqual([
    [1000, 3000, 3],
    [5000, 5800, 1],
  ]);
  const textAt = (position: number) => lineAt(lyrics, position).now?.parts[0]?.text;
  // A line's end is no longer part of it: 3000 already gives the next line.
  expect([0, 2999, 3000, 99_999].map(textAt)).toEqual(['la ', 'la ', 'whole line', 'whole line']);
});

test('a part fills while it is sung', () => {
  const sung = { start: 1000, length: 400, text: '' };
  // At 1100, 100 of 400 ms are over, which makes 0.25.
  expect([999, 1000, 1100, 1400].map((position) => sungOf(sung, position))).toEqual([0, 0, 0.25, 1]);
  expect(sungOf({ ...sung, length: 0 }, 1000)).toBe(1);
});

test.each(['', 'null', '{"name":1}', song([part(0.5, 1, 'a')])])('what is no song is refused: %s', (text) => {
  expect(() => readLyrics(text)).toThrow();
});
