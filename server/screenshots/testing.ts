import { Resvg } from '@resvg/resvg-js';
import { readPoppins } from '#ui/pictures/plugin/poppins';

const font = readPoppins(600);

/** A text on a drawn screen: where its baseline begins, and how large it is. */
export type Written = readonly [text: string, x: number, y: number, size?: number];

/** What a game could show, as a PNG file; no font of the machine is asked for, so it looks the same everywhere. */
export function drawScreen(written: readonly Written[], { width = 1280, height = 590, scale = 1 } = {}): Uint8Array<ArrayBuffer> {
  const paths = written.map(([text, x, y, size = 26]) => `<path fill="#f4f0dc" d="${font.getPath(text, x, y, size).toPathData(1)}"/>`);
  const spots = Array.from({ length: 40 }, (_, at) => {
    const [x, y, radius] = [(at * 389) % width, (at * 211) % height, 30 + ((at * 17) % 90)];
    return `<circle cx="${x}" cy="${y}" r="${radius}" fill="#4a5fa8" opacity="0.25"/>`;
  });
  const ground = `<rect width="100%" height="100%" fill="#1b2450"/>${spots.join('')}`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width * scale}">${ground}${paths.join('')}</svg>`;
  return new Uint8Array(new Resvg(svg, { font: { loadSystemFonts: false } }).render().asPng());
}
