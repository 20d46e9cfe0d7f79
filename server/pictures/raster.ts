import { Resvg } from '@resvg/resvg-js';

const LARGEST = 600;
const KEPT = 2000;
const kept = new Map<string, Buffer>();

/** The width that the app asks for: "x-oss-process=image/resize,w_216,h_216/format,webp". */
const widthOf = (address: string) => Math.min(Number(/x-oss-process=image[^&]*resize,[^&/]*w_(\d+)/.exec(address)?.[1] ?? 0), LARGEST);

/**
 * A drawing as pixels, when the address asks for a size: a phone shows hundreds of small pictures much faster than
 * hundreds of small drawings.
 */
export function pixelsFor(address: string, draw: () => string): Buffer | undefined {
  const width = widthOf(address);
  if (!width) return undefined;
  const known = kept.get(address);
  if (known) return known;
  const pixels = new Resvg(draw(), { fitTo: { mode: 'width', value: width }, font: { loadSystemFonts: false } }).render().asPng();
  if (kept.size >= KEPT) kept.delete(kept.keys().next().value!);
  kept.set(address, pixels);
  return pixels;
}
