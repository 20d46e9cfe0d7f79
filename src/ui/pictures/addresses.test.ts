/*
 * Pins the exact addresses that both builders give, since the order of steps and parameters is
 * part of the result.
 */
import { expect, test } from 'vitest';
import { avatarUrl, processImageUrl } from './addresses';

test('an avatar address changes with its key, and says so when there is none', () => {
  expect(avatarUrl('user', 1001n, '', { size: 'raw' })).toMatch(/\/avatar\/user\/1001\?size=raw&nouse=null$/);
  // No size is given, so `normal` applies: with a pixel ratio below 3 the edge is 216, not 288.
  expect(avatarUrl('channel', -5n, 'k7')).toMatch(
    /\/avatar\/channel\/-5\?size=raw&nouse=k7&x-oss-process=image\/resize,w_216,h_216\/format,webp$/,
  );
  expect(avatarUrl('user', 1n, 'k', { round: true })).toMatch(/\/format,webp\/circle,r_4096$/);
});

// Sides are doubled, then rounded down: 10.3 becomes 20.6, then 20. An image process already in
// the address keeps its size and gains only the format.
test.each([
  ['https://p/a.png', { webp: true }, 'https://p/a.png?x-oss-process=image/format,webp'],
  ['https://p/a.webp', { webp: true }, 'https://p/a.webp'],
  ['https://p/a.png?size=resize&t=1', { width: 50 }, 'https://p/a.png?size=raw&t=1&x-oss-process=image/resize,w_100'],
  ['https://p/a.png?x-oss-process=image/resize,w_9&t=1', { webp: true }, 'https://p/a.png?x-oss-process=image/resize,w_9/format,webp&t=1'],
  ['https://p/a.png', { width: 10.3, height: 20 }, 'https://p/a.png?x-oss-process=image/resize,w_20,h_40'],
  ['https://p/a.png', {}, 'https://p/a.png'],
  ['', { webp: true }, ''],
])('%s with %o', (address, options, expected) => expect(processImageUrl(address, options)).toBe(expected));
