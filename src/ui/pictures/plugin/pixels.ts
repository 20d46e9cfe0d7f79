import { once } from 'node:events';
import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';

/** Phones ask for many at once when they open a page, and others have their turn beside it. */
const MOST_THREADS = Math.max(2, Math.floor(availableParallelism() / 3));
const idle: Worker[] = [];
const waiting: ((thread: Worker) => void)[] = [];
let threads = 0;

/** How many drawings wait for their turn. */
export const drawingsWaiting = (): number => waiting.length;

function startThread(): Worker {
  threads++;
  const thread = new Worker(new URL('./drawer.js', import.meta.url), { execArgv: [] });
  thread.once('exit', () => threads--);
  return thread;
}

interface Order {
  svg: string;
  /** In pixels; the drawing's own without. */
  width?: number;
  /** From 1 to 100 */
  quality?: number;
}

/** A drawing as a WebP picture, made beside the thread that answers everybody. */
export async function drawPixels(drawing: Order): Promise<Buffer> {
  const free = idle.pop() ?? (threads < MOST_THREADS ? startThread() : undefined);
  const thread = free ?? (await new Promise<Worker>((turn) => waiting.push(turn)));
  let next: Worker | undefined = thread;
  try {
    thread.ref();
    thread.postMessage(drawing);
    const [pixels] = await once(thread, 'message');
    return Buffer.from(pixels);
  } catch (error) {
    next = undefined; // what it couldn't draw has ended it
    throw error;
  } finally {
    next?.unref(); // one that has nothing to do keeps no program running
    const turn = waiting.shift();
    if (turn) turn(next ?? startThread());
    else if (next) idle.push(next);
  }
}
