import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import opentype, { type Font } from 'opentype.js';

/** The app's font, for words in pictures: these can't use a page's fonts, so they are drawn as outlines. */
export function readPoppins(weight: 600 | 700): Font {
  const { buffer, byteOffset, byteLength } = readFileSync(
    fileURLToPath(import.meta.resolve(`@fontsource/poppins/files/poppins-latin-${weight}-normal.woff`)),
  );
  return opentype.parse(buffer.slice(byteOffset, byteOffset + byteLength));
}
