import { fileURLToPath } from 'node:url';
import type { Worker as Thread } from 'node:worker_threads';
import { Code } from '@connectrpc/connect';
import { renderAsync } from '@resvg/resvg-js';
import { imageSize } from 'image-size';
import { createWorker, type Line, PSM, type Worker } from 'tesseract.js';
import { refusal } from '#server/base/refusal';
import { amountIn, isFigure, type Piece, pairUp } from './layout';

/** Large enough for every phone; a picture with more would fill the memory. */
const MOST_PIXELS = 16_000_000;
const LONGEST_EDGE = 1280;
const MOST_WAITING = 20;
const TIME_LIMIT_MS = 30_000;
const REST_AFTER_MS = 60_000;
/** In percent. What is less sure counts as not read. */
const SURE = 60;

/** What stands on a screenshot of a game. */
export interface Reading<Name extends string> {
  /** The figures beside the labels that were asked for. */
  readonly figures: Partial<Record<Name, number>>;
  /** What was asked for and can't be read here. */
  readonly unread: readonly Name[];
  /** All texts, from top to bottom: a rank, a name, "Victory". None at all when this is no picture. */
  readonly texts: readonly string[];
}

/** Starts when first needed, and ends when nobody has needed it for a minute: it takes 100 MB. */
let reader: Promise<Worker> | undefined;
let rest: NodeJS.Timeout | undefined;
let waiting = 0;
let last: Promise<unknown> = Promise.resolve();

async function startReader(): Promise<Worker> {
  const words = fileURLToPath(new URL('4.0.0_best_int', import.meta.resolve('@tesseract.js-data/eng')));
  const worker = await createWorker('eng', undefined, { langPath: words, cacheMethod: 'none', errorHandler: () => {} });
  await worker.setParameters({ tessedit_pageseg_mode: PSM.SPARSE_TEXT, user_defined_dpi: '240' });
  const { worker: thread } = worker as Worker & { worker: Thread };
  thread.on('error', endReader); // out of memory, for one
  thread.unref();
  return worker;
}

function endReader(): void {
  const ending = reader;
  reader = undefined;
  ending?.then((worker) => worker.terminate()).catch(() => {});
}

/** Figures and words apart, also where they stand in one line. */
function piecesOf({ words }: Line): Piece[] {
  const pieces: Piece[] = [];
  for (const { text, bbox, confidence } of words) {
    if (confidence < SURE) continue;
    const before = pieces.at(-1);
    if (!before || isFigure(before) || isFigure({ text, ...bbox })) pieces.push({ text, ...bbox });
    else
      pieces[pieces.length - 1] = {
        text: `${before.text} ${text}`,
        x0: before.x0,
        x1: bbox.x1,
        y0: Math.min(before.y0, bbox.y0),
        y1: Math.max(before.y1, bbox.y1),
      };
  }
  return pieces;
}

/**
 * Only what stands out from its surroundings, however a game draws them, and as large as a phone's screen: larger pictures take
 * longer and read no better.
 */
async function withoutGround({ bytes, type, width, height }: Picture): Promise<Buffer> {
  const scale = Math.min(1, LONGEST_EDGE / Math.max(width, height));
  const size = `width="${Math.round(width * scale)}" height="${Math.round(height * scale)}"`;
  const stronger = ['R', 'G', 'B'].map((colour) => `<feFunc${colour} type="linear" slope="1.6"/>`).join('');
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" ${size}>
    <filter id="text" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
      <feColorMatrix type="saturate" values="0" result="grey"/>
      <feGaussianBlur stdDeviation="20" result="ground"/>
      <feBlend in="grey" in2="ground" mode="difference"/>
      <feComponentTransfer>${stronger}</feComponentTransfer>
    </filter>
    <image ${size} filter="url(#text)" href="data:image/${type};base64,${Buffer.from(bytes).toString('base64')}"/>
  </svg>`;
  return (await renderAsync(svg, { font: { loadSystemFonts: false } })).asPng();
}

async function readPieces(file: Picture): Promise<Piece[]> {
  reader ??= startReader();
  const [worker, picture] = await Promise.all([reader, withoutGround(file)]);
  const { data } = await worker.recognize(picture, {}, { blocks: true });
  const lines = (data.blocks ?? []).flatMap(({ paragraphs }) => paragraphs.flatMap((paragraph) => paragraph.lines));
  return lines.flatMap(piecesOf);
}

interface Picture {
  readonly bytes: Uint8Array;
  readonly type: string;
  readonly width: number;
  readonly height: number;
}

function pictureIn(bytes: Uint8Array): Picture | undefined {
  try {
    const { width, height, type } = imageSize(bytes);
    const kind = { jpg: 'jpeg', png: 'png', webp: 'webp' }[type ?? ''];
    return kind && width * height <= MOST_PIXELS ? { bytes, type: kind, width, height } : undefined;
  } catch {
    return undefined;
  }
}

/** One picture at a time, so that this service goes on answering everybody. */
async function inTurn(picture: Picture): Promise<Piece[]> {
  if (waiting >= MOST_WAITING)
    throw refusal(Code.ResourceExhausted, 'SCREENSHOTS_WAIT', 'Many pictures are being read right now, please try again in a minute');
  waiting += 1;
  clearTimeout(rest);
  let timer: NodeJS.Timeout | undefined;
  const turn = last.then(async () => {
    const late = new Promise<never>((_, reject) => {
      timer = setTimeout(
        () => reject(refusal(Code.DeadlineExceeded, 'SCREENSHOT_UNREADABLE', "This picture can't be read, please choose another one")),
        TIME_LIMIT_MS,
      );
    });
    try {
      return await Promise.race([readPieces(picture), late]);
    } catch (error) {
      endReader(); // nobody knows what state it is in
      throw error;
    }
  });
  last = turn.catch(() => {});
  try {
    return await turn;
  } finally {
    clearTimeout(timer);
    waiting -= 1;
    if (!waiting) rest = setTimeout(endReader, REST_AFTER_MS).unref();
  }
}

/**
 * Reads a screenshot of a game: for each name, the figure whose label matches. What can't be read is said and never guessed.
 * Whoever lets people send pictures for it limits how many.
 */
export async function readScreenshot<Name extends string>(
  picture: Uint8Array,
  labels: Readonly<Record<Name, RegExp>>,
): Promise<Reading<Name>> {
  const file = pictureIn(picture);
  const pieces = file ? await inTurn(file) : [];
  const pairs = [...pairUp(pieces)];
  const figures: Partial<Record<Name, number>> = {};
  const unread: Name[] = [];
  for (const [name, label] of Object.entries(labels) as [Name, RegExp][]) {
    const figure = pairs.find(([{ text }]) => label.test(text))?.[1];
    if (figure) figures[name] = amountIn(figure.text);
    else unread.push(name);
  }
  return { figures, unread, texts: pieces.toSorted((a, b) => a.y0 - b.y0).map(({ text }) => text) };
}
