/*
 * Feeds small hand-made inputs to the readers of video, SVGA and Lottie animations and checks what
 * they return. Each test builds its own data in memory, so no sample files are needed and no state
 * passes between tests.
 */
import { deflateSync } from 'node:zlib';
import { create, toBinary } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { MovieEntitySchema, ShapeEntity_ShapeType } from '#proto/svga/movie_pb';
import { needsPage } from './composition';
import { readMovie } from './svga';
import { readLayout, textStyleOf } from './video';

test('finds the layout of a video animation behind its other boxes', () => {
  const box = (name: string, content: string) => {
    // The four zeros only hold room for the length, which is written over them and counts the
    // header too: `ftyp` with `isom` gives 12.
    const bytes = Buffer.from(`0000${name}${content}`);
    bytes.writeUInt32BE(bytes.length);
    return bytes;
  };
  const layout = { info: { w: 2, h: 3 } };
  expect(readLayout(Buffer.concat([box('ftyp', 'isom'), box('vapc', JSON.stringify(layout)), box('mdat', 'x')]))).toEqual(layout);
  expect(readLayout(Buffer.concat([box('ftyp', 'isom'), box('mdat', 'film')]))).toBeUndefined();
  // A box that claims 2 bytes, fewer than its own header of 8, must give no layout.
  expect(readLayout(Buffer.from([0, 0, 0, 2, 1, 1, 1, 1, 1]))).toBeUndefined();
});

test('a film says how its texts are written', () => {
  const text = { type: 'txt', tag: 'name' };
  // The image shares its tag with the first text and stands before it, so a search by tag alone
  // would find the wrong entry.
  const style = [
    { ...text, type: 'img' },
    { ...text, fontWeight: 'w600', fontSize: 12, color: '#80FF0000', textAlign: 'left' },
    { ...text, tag: 'gift', fontWeight: 'BOLD ', color: '0x80ff0000', textAlign: 'middle' },
    { ...text, tag: 'count', color: '#FFF' },
  ];
  // Eight digits carry opacity first, while CSS wants it last: `80FF0000` becomes `FF000080`.
  expect(textStyleOf({ style }, 'name')).toEqual({ weight: 600, size: 12, colour: '#FF000080', align: 'left' });
  expect(textStyleOf({ style }, 'gift')).toEqual({ weight: 700, colour: '#ff000080', align: 'center' });
  expect(textStyleOf({ style }, 'count')?.colour).toBeUndefined();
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
  // No bytes at all still decode as a valid message with every field at its default, so the reader
  // itself must reject it.
  await expect(readMovie(new Uint8Array(deflateSync(new Uint8Array())))).rejects.toThrow('no frames');
});

test.each([
  ['shapes, and cuts by another layer', [{ ty: 4 }, { ty: 4, tt: 1 }], false],
  ['letters', [{ ty: 4 }, { ty: 5 }], true],
  ['cuts by how bright another layer is', [{ ty: 4, tt: 3 }], true],
])('Lottie files with %s are drawn where that can be done', (_what, layers, expected) => {
  const part = { ip: 0, op: 1, fr: 1, w: 1, h: 1 };
  expect(needsPage({ ...part, layers })).toBe(expected);
  // The same layers inside an asset must count as well, though the top level is empty.
  expect(needsPage({ ...part, layers: [], assets: [{ id: 'within', layers }] })).toBe(expected);
});
