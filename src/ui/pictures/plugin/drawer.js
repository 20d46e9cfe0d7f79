// Plain JavaScript, because a thread starts without whatever lets its parent read TypeScript.
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parentPort } from 'node:worker_threads';
import encode, { init } from '@jsquash/webp/encode.js';
import { Resvg } from '@resvg/resvg-js';

// What a drawing takes lies outside the thread's own memory, which looks empty meanwhile: by itself it would clear away
// hundreds of megabytes too late.
setFlagsFromString('--expose-gc');
const clearAway = runInNewContext('gc');
const DRAWINGS = 20;
let drawn = 0;

const encoder = fileURLToPath(import.meta.resolve('@jsquash/webp/codec/enc/webp_enc_simd.wasm'));
const ready = WebAssembly.compile(readFileSync(encoder)).then(init);

/** The renderer's colours are weaker where a picture is clear; files have them in full. */
function withFullColours(pixels) {
  const data = new Uint8ClampedArray(pixels);
  for (let at = 3; at < data.length; at += 4) {
    const opacity = data[at];
    if (opacity === 0 || opacity === 255) continue;
    for (let colour = at - 3; colour < at; colour++) data[colour] = (data[colour] * 255) / opacity;
  }
  return data;
}

parentPort.on('message', async ({ svg, width, quality = 84 }) => {
  await ready;
  const {
    pixels,
    width: across,
    height,
  } = new Resvg(svg, {
    fitTo: width ? { mode: 'width', value: width } : { mode: 'original' },
    font: { loadSystemFonts: false },
  }).render();
  const picture = { data: withFullColours(pixels), width: across, height };
  parentPort.postMessage(new Uint8Array(await encode(picture, { quality, alpha_quality: 90, alpha_filtering: 0, method: 2 })));
  if (++drawn % DRAWINGS === 0) setImmediate(clearAway);
});
