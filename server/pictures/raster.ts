import { drawingsWaiting, drawPixels } from '#ui/pictures/plugin/pixels';

/** Phones ask for any size. These are near enough, and each is drawn once. */
const widths = [72, 144, 216, 288, 432, 600] as const;
const MOST_BYTES = 32 * 1024 * 1024;

/** Those that were asked for last stand last. */
const kept = new Map<string, Buffer>();
let keptBytes = 0;
const beingDrawn = new Map<string, Promise<Buffer>>();

/** When so many wait, phones draw by themselves. */
const MOST_WAITING = 40;

/** The width that the app asks for: "x-oss-process=image/resize,w_216,h_216/format,webp". */
export const widthIn = (address: string): number => Number(/x-oss-process=image[^&]*resize,[^&/]*w_(\d+)/.exec(address)?.[1] ?? 0);

function keep(name: string, pixels: Buffer): void {
  kept.set(name, pixels);
  keptBytes += pixels.length;
  for (const [oldest, { length }] of kept) {
    if (keptBytes <= MOST_BYTES) break;
    kept.delete(oldest);
    keptBytes -= length;
  }
}

async function draw(name: string, svg: string, width: number): Promise<Buffer> {
  try {
    const pixels = await drawPixels({ svg, width });
    keep(name, pixels);
    return pixels;
  } finally {
    beingDrawn.delete(name);
  }
}

/**
 * A drawing as a WebP picture of about this width, unless too many others wait: a phone shows hundreds of small pictures
 * much faster than hundreds of small drawings. `drawing` names what is drawn, whatever else stands in the address.
 */
export async function pixelsOf(drawing: string, wanted: number, svg: () => string): Promise<Buffer | undefined> {
  const width = widths.find((each) => each >= wanted) ?? widths.at(-1)!;
  const name = `${drawing} ${width}`;
  const known = kept.get(name);
  if (known) {
    kept.delete(name);
    kept.set(name, known);
    return known;
  }
  const underway = beingDrawn.get(name);
  if (!underway && drawingsWaiting() >= MOST_WAITING) return undefined;
  const coming = underway ?? draw(name, svg(), width);
  beingDrawn.set(name, coming);
  return coming;
}

/** The same, when the address asks for a size. */
export async function pixelsFor(address: string, drawing: string, svg: () => string): Promise<Buffer | undefined> {
  const width = widthIn(address);
  return width ? pixelsOf(drawing, width, svg) : undefined;
}
