/*
 * Tests `isMoving` on hand-made bytes that hold only the marks it looks for, not whole pictures.
 */
import { expect, test } from 'vitest';
import { isMoving } from './moving';

const frame = [0x21, 0xf9, 4, 0, 10, 0, 0, 0, 0x2c];
const letters = (text: string) => [...text].map((letter) => letter.charCodeAt(0));

// The letters fill bytes 0 to 15 and the size 16 to 19, so the last is byte 20: 2 has the tested
// bit, 16 hasn't.
test.each([
  ['a GIF with two frames', [...letters('GIF89a'), ...frame, 1, 2, ...frame], true],
  ['a GIF with one', [...letters('GIF89a'), ...frame, 0x21], false],
  ['a moving WebP', [...letters('RIFF....WEBPVP8X'), 10, 0, 0, 0, 2], true],
  ['a WebP that stands still', [...letters('RIFF....WEBPVP8X'), 10, 0, 0, 0, 16], false],
  ['a JPEG', [0xff, 0xd8, 0xff, 0xe0, ...frame, ...frame], false],
])('%s', async (_what, bytes, moves) => {
  expect(await isMoving(new Blob([new Uint8Array(bytes)]))).toBe(moves);
});
