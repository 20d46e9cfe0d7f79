import { once } from 'node:events';
import { Worker } from 'node:worker_threads';

/** Phones ask for any size. These are near enough, and each is drawn once. */
const widths = [72, 144, 216, 288, 432, 600] as const;
const MOST_BYTES = 32 * 1024 * 1024;

/** Those that were asked for last stand last. */
const kept = new Map<string, Buffer>();
let keptBytes = 0;
const beingDrawn = new Map<string, Promise<Buffer>>();

/** Phones ask for many at once when they open a page, and others have their turn beside it. */
const MOST_THREADS = 2;
/** When so many wait, phones draw by themselves. */
const MOST_WAITING = 40;
const idle: Worker[] = [];
const waiting: ((thread: Worker) => void)[] = [];
let threads = 0;

function startThread(): Worker {
  threads++;
  const thread = new Worker(new URL('./drawer.js', import.meta.url), { execArgv: [] });
  thread.once('exit', () => threads--);
  thread.unref();
  return thread;
}

/** Draws beside the thread that answers everybody. */
async function render(drawing: { svg: string; width: number }): Promise<Buffer> {
  const free = idle.pop() ?? (threads < MOST_THREADS ? startThread() : undefined);
  const thread = free ?? (await new Promise<Worker>((turn) => waiting.push(turn)));
  let next: Worker | undefined = thread;
  try {
    thread.postMessage(drawing);
    const [pixels] = await once(thread, 'message');
    return Buffer.from(pixels);
  } catch (error) {
    next = undefined; // what it couldn't draw has ended it
    throw error;
  } finally {
    const turn = waiting.shift();
    if (turn) turn(next ?? startThread());
    else if (next) idle.push(next);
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
    const pixels = await render({ svg, width });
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
