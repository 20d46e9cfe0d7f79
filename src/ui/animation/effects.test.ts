import { deflateSync } from 'node:zlib';
import { create, toBinary } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { MovieEntitySchema, ShapeEntity_ShapeType } from '#proto/svga/movie_pb';
import { isOnlyMoving, type MovingPicture } from './moving';
import { readMovie } from './svga';
import { readLayout, textStyleOf } from './video';

test('finds the layout of a video animation behind its other boxes', () => {
  const box = (name: string, content: string) => {
    const bytes = Buffer.from(`0000${name}${content}`);
    bytes.writeUInt32BE(bytes.length);
    return bytes;
  };
  const layout = { info: { w: 2, h: 3 } };
  expect(readLayout(Buffer.concat([box('ftyp', 'isom'), box('vapc', JSON.stringify(layout)), box('mdat', 'x')]))).toEqual(layout);
  expect(readLayout(Buffer.concat([box('ftyp', 'isom'), box('mdat', 'film')]))).toBeUndefined();
  expect(readLayout(Buffer.from([0, 0, 0, 2, 1, 1, 1, 1, 1]))).toBeUndefined();
});

test('a film says how its texts are written', () => {
  const text = { type: 'txt', tag: 'name' };
  const style = [
    { ...text, type: 'img' },
    { ...text, fontWeight: 'w600', fontSize: 12, color: '#80FF0000', textAlign: 'left' as const },
  ];
  expect(textStyleOf({ style }, 'name')).toEqual({ weight: 600, size: 12, colour: '#FF000080', align: 'left' });
  expect(textStyleOf({ style }, 'other')).toBeUndefined();
});

test('an SVGA frame that keeps its shapes gets those of the frame before', async () => {
  const rect = { type: ShapeEntity_ShapeType.RECT, args: { case: 'rect' as const, value: { width: 4 } } };
  const movie = create(MovieEntitySchema, {
    params: { fps: 20, frames: 2 },
    sprites: [{ frames: [{ shapes: [rect] }, { shapes: [{ type: ShapeEntity_ShapeType.KEEP }] }] }],
  });
  const read = await readMovie(new Uint8Array(deflateSync(toBinary(MovieEntitySchema, movie))));
  expect(read.sprites[0]?.frames[1]?.shapes).toMatchObject([rect]);
  await expect(readMovie(new Uint8Array(deflateSync(new Uint8Array())))).rejects.toThrow('no frames');
});

test.each([
  ['pictures that move at one pace', {}, true],
  ['a text', { ty: 5 }, false],
  ['a picture that comes later', { ip: 10 }, false],
  ['a picture that another one cuts out', { tt: 1 }, false],
  ['a curved way', { ks: { p: { a: 1, k: [{ t: 0, s: [0, 0], to: [5, 5] }] } } }, false],
  ['axes with a pace of their own', { ks: { s: { a: 1, k: [{ t: 0, s: [0, 0], i: { x: [0.3, 0.6], y: [1, 1] } }] } } }, false],
])('%s: whether the browser plays it by itself', (_, change, expected) => {
  const p = {
    a: 1,
    k: [
      { t: 0, s: [0, 0], i: { x: [0.3], y: [1] }, o: { x: 0.5, y: 0 } },
      { t: 50, s: [9, 9] },
    ],
  };
  const layer: MovingPicture = { ty: 2, refId: 'thing', ip: 0, op: 50, ks: { p, o: { a: 0, k: 100 } }, ...change };
  expect(isOnlyMoving({ ip: 0, op: 50, fr: 25, w: 10, h: 10, layers: [layer] })).toBe(expected);
});
