// Plain JavaScript, because a thread starts without whatever lets its parent read TypeScript.
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parentPort } from 'node:worker_threads';
import { Resvg } from '@resvg/resvg-js';

// What a drawing takes lies outside the thread's own memory, which looks empty meanwhile: by itself it would clear away
// hundreds of megabytes too late.
setFlagsFromString('--expose-gc');
const clearAway = runInNewContext('gc');
const DRAWINGS = 20;
let drawn = 0;

parentPort.on('message', ({ svg, width }) => {
  const image = new Resvg(svg, { fitTo: { mode: 'width', value: width }, font: { loadSystemFonts: false } });
  parentPort.postMessage(image.render().asPng());
  if (++drawn % DRAWINGS === 0) setImmediate(clearAway);
});
