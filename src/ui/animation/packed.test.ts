/*
 * Checks which paths of an archive are chosen to play, and in what order, with settings and hidden
 * files left out.
 */
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { playableIn } from './packed';

test.each([
  [['__MACOSX/a.mp4', 'film/a.vap'], ['film/a.vap']],
  [['a.vap', 'deep/er/b.MP4'], ['deep/er/b.MP4']],
  [['.hidden.mp4', 'data.json', 'images/0.png'], ['data.json']],
  [['preview.png', 'frame.svga'], ['frame.svga']],
  [
    ['config.json', 'frame/a.9.png', 'pet/a/vapc.json', 'pet/a/b.mp4', 'decorate/data.json'],
    ['decorate/data.json', 'pet/a/b.mp4'],
  ],
  [['readme.txt', 'config.json'], []],
])('of %j plays %j', (paths, expected) => {
  // One byte each is enough, because the choice looks at names and unpacks nothing.
  const archive = zipSync(Object.fromEntries(paths.map((path) => [path, new Uint8Array(1)])));
  expect(playableIn(archive).map(({ path }) => path)).toEqual(expected);
});
