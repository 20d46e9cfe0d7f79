import { readFile } from 'node:fs/promises';
import encode, { init } from '@jsquash/webp/encode.js';
import { renderAsync } from '@resvg/resvg-js';

/** What stands before the picture itself in a WebP file without transparency. */
const WEBP_HEADER = 20;

let encoder: Promise<unknown> | undefined;

/** A drawing as a picture of a film. A lossy WebP picture is a key frame of VP8, which browsers play. */
export async function keyFrameOf(svg: string, quality: number): Promise<Uint8Array> {
  const { pixels, width, height } = await renderAsync(svg, { font: { loadSystemFonts: false } });
  encoder ??= readFile(new URL(import.meta.resolve('@jsquash/webp/codec/enc/webp_enc_simd.wasm'))).then(async (code) =>
    init(await WebAssembly.compile(new Uint8Array(code))),
  );
  await encoder;
  const picture = { data: new Uint8ClampedArray(pixels), width, height, colorSpace: 'srgb' } as ImageData;
  return new Uint8Array(await encode(picture, { quality, method: 2 })).subarray(WEBP_HEADER);
}
