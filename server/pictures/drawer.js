// Plain JavaScript, because a thread starts without whatever lets its parent read TypeScript.
import { parentPort } from 'node:worker_threads';
import { Resvg } from '@resvg/resvg-js';

parentPort.on('message', ({ svg, width }) => {
  const image = new Resvg(svg, { fitTo: { mode: 'width', value: width }, font: { loadSystemFonts: false } });
  parentPort.postMessage(image.render().asPng());
});
