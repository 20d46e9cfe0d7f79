import { renderAsync } from '@resvg/resvg-js';

/** Phones ask for any size. These are near enough, and each is drawn once. */
const widths = [72, 144, 216, 288, 432, 600] as const;
const MOST_BYTES = 32 * 1024 * 1024;

/** Those that were asked for last stand last. */
const kept = new Map<string, Buffer>();
let keptBytes = 0;
const beingDrawn = new Map<string, Promise<Buffer>>();

/** Files and passwords need the other threads. */
const AT_ONCE = 2;
/** When so many wait, phones draw by themselves. */
const MOST_WAITING = 40;
const waiting: (() => void)[] = [];
let drawing = 0;

/** Draws beside the thread that answers everybody, when it's this drawing's turn. */
async function render(svg: string, width: number): Promise<Buffer> {
  if (drawing < AT_ONCE) drawing++;
  else await new Promise<void>((turn) => waiting.push(turn));
  try {
    return (await renderAsync(svg, { fitTo: { mode: 'width', value: width }, font: { loadSystemFonts: false } })).asPng();
  } finally {
    const next = waiting.shift();
    if (next) next();
    else drawing--;
  }
}

/** The width that the app asks for: "x-oss-process=image/resize,w_216,h_216/format,webp". */
function widthOf(address: string): number | undefined {
  const wanted = Number(/x-oss-process=image[^&]*resize,[^&/]*w_(\d+)/.exec(address)?.[1] ?? 0);
  return wanted ? (widths.find((width) => width >= wanted) ?? widths.at(-1)) : undefined;
}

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
    const pixels = await render(svg, width);
    keep(name, pixels);
    return pixels;
  } finally {
    beingDrawn.delete(name);
  }
}

/**
 * A drawing as pixels, when the address asks for a size: a phone shows hundreds of small pictures much faster than
 * hundreds of small drawings. `drawing` names what is drawn, whatever else stands in the address.
 */
export async function pixelsFor(address: string, drawing: string, svg: () => string): Promise<Buffer | undefined> {
  const width = widthOf(address);
  if (!width) return undefined;
  const name = `${drawing} ${width}`;
  const known = kept.get(name);
  if (known) {
    kept.delete(name);
    kept.set(name, known);
    return known;
  }
  const underway = beingDrawn.get(name);
  if (!underway && waiting.length >= MOST_WAITING) return undefined;
  const coming = underway ?? draw(name, svg(), width);
  beingDrawn.set(name, coming);
  return coming;
}
