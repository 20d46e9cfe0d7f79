/*
 * Checks how `pixelsFor` rounds widths, shares drawings and limits memory, by drawing real
 * pictures. The tests use the module's own store, so their drawing names must differ from each
 * other. The first counts calls of the SVG function to tell a fresh drawing from a kept one.
 */
import { imageSize } from 'image-size';
import { expect, test, vi } from 'vitest';
import { pixelsFor } from './raster';

test('a picture is drawn once for all sizes that are near, whatever else an address says', async () => {
  const svg = vi.fn(() => '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><rect width="2" height="1"/></svg>');
  const ask = (width: number, more = '') => pixelsFor(`/p.svg?${more}&x-oss-process=image/resize,w_${width},h_1`, 'dot', svg);
  // Both widths round up to 144, and the second request joins the first while it is still being
  // drawn.
  const [first, second] = await Promise.all([ask(100), ask(101, 'version=2')]);
  expect(imageSize(first!)).toMatchObject({ type: 'webp', width: 144 });
  expect([second, await ask(144, 'x')]).toEqual([first, first]);
  expect(svg).toHaveBeenCalledTimes(1);
  // Beyond the largest width, the largest is used.
  expect(imageSize((await ask(9999))!).width).toBe(600);
  expect(await pixelsFor('/p.svg', 'dot', svg)).toBeUndefined();
});

test('drawing for strangers takes no more and more memory', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 2"><rect width="2" height="1"/></svg>';
  const draw = (name: number) => pixelsFor('/p.svg?x-oss-process=image/resize,w_600,h_600', `square ${name}`, () => svg);
  await draw(0);
  // Measured after one drawing, so that what the first one loads doesn't count as growth.
  const before = process.memoryUsage().rss;
  for (let name = 1; name <= 400; name++) await draw(name);
  expect((process.memoryUsage().rss - before) / 2 ** 20).toBeLessThan(250);
}, 120_000);
