import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { filmIn } from './packed';

const file = (text: string) => new TextEncoder().encode(text);

test.each([
  [['__MACOSX/a.mp4', 'film/a.vap'], 'film/a.vap'],
  [['a.vap', 'deep/er/b.MP4'], 'deep/er/b.MP4'],
  [['.hidden.mp4', 'data.json', 'images/0.png'], undefined],
])('of %j the film is %s', (paths, expected) => {
  const film = filmIn(zipSync(Object.fromEntries(paths.map((path) => [path, file(path)]))));
  expect(film && new TextDecoder().decode(film)).toBe(expected);
});
