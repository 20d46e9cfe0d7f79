/*
 * Draws screens with known texts and runs them through readScreenshot, to check both the
 * recognition and the pairing of figures with labels.
 */
import { expect, test } from 'vitest';
import { readScreenshot } from './reader';
import { drawScreen, type Written } from './testing';

const labels = {
  matches: /matches/i,
  winRate: /win rate/i,
  mvp: /^mvp$/i,
  streak: /win streak/i,
};
const values = { matches: 1284, winRate: 57.3, mvp: 212, streak: 14 };
/**
 * Likes and Savage aren't asked for: their figures stand between the others to show that no label
 * takes its neighbour's.
 */
const shown = [
  ['Total Matches', '1,284'],
  ['Win Rate', '57.3%'],
  ['Likes', '96'],
  ['MVP', '212'],
  ['Savage', '3'],
  ['Win Streak', '14'],
] as const;

const layouts: Record<string, Written[]> = {
  'above their labels': shown.flatMap(([label, value], at): Written[] => {
    // Three to a row: Savage, at 4, gets x = 120 + 380 = 500 and y = 220 + 140 = 360, with its
    // label 40 lower.
    const [x, y] = [120 + (at % 3) * 380, 220 + Math.floor(at / 3) * 140];
    return [
      [value, x + 20, y, 40],
      [label, x, y + 40, 24],
    ];
  }),
  'at the other end of the row': shown.flatMap(([label, value], at): Written[] => [
    [label, 80, 120 + at * 70],
    [value, 1050, 120 + at * 70],
  ]),
};

test.each(Object.entries(layouts))('figures are read that stand %s', async (_, written) => {
  const { figures, unread, texts } = await readScreenshot(drawScreen([['Mythic', 900, 50, 40], ...written]), labels);
  expect({ figures, unread }).toEqual({ figures: values, unread: [] });
  expect(texts).toContain('Mythic');
});

test('what is missing is said and not guessed, and what is no picture has nothing to read', async () => {
  const victory = await readScreenshot(
    drawScreen([
      ['VICTORY', 500, 200, 70],
      ['MVP', 200, 400, 30],
      ['17', 210, 350, 40],
    ]),
    labels,
  );
  // "17" is drawn after "MVP" but stands higher, so it comes first in texts.
  expect(victory).toMatchObject({ figures: { mvp: 17 }, unread: ['matches', 'winRate', 'streak'], texts: ['VICTORY', '17', 'MVP'] });
  // Neither a picture cut off after 2000 bytes nor plain text may throw, and "1,284 matches" must
  // not count although it would fit a label.
  const broken = drawScreen(layouts['above their labels']!).slice(0, 2000);
  for (const picture of [broken, new TextEncoder().encode('1,284 matches')])
    expect(await readScreenshot(picture, labels)).toEqual({ figures: {}, unread: Object.keys(labels), texts: [] });
});
