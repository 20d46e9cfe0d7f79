import { closeSync, mkdirSync, openSync, readFileSync, readSync, renameSync, statSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

/** Where the drawing of each emoji begins and ends in the package's file. */
type Places = Readonly<Record<string, readonly [begin: number, end: number]>>;

const file = fileURLToPath(import.meta.resolve('@iconify-json/fluent-emoji/icons.json'));
/** Keeps what takes long to find or draw. */
export const cacheFolder = join(dirname(file), '../../.cache/emojis');

/** The file has a line for each name and each drawing. */
function findPlaces(): Places {
  const bytes = readFileSync(file);
  const places: Record<string, [number, number]> = {};
  const startsWith = (text: string, at: number) => bytes.toString('latin1', at, at + text.length) === text;
  let name = '';
  for (let begin = 0, end = bytes.indexOf('\n'); end >= 0; begin = end + 1, end = bytes.indexOf('\n', begin)) {
    if (startsWith('\t\t"', begin)) name = bytes.toString('latin1', begin + 3, bytes.indexOf('"', begin + 3));
    else if (startsWith('\t\t\t"body": ', begin)) places[name] = [begin + 11, end];
  }
  return places;
}

/** Reading its 99 MB takes a second and much memory: that happens once after each installation. */
function readPlaces(): Places {
  const known = join(cacheFolder, `${statSync(file).size}.json`);
  try {
    return JSON.parse(readFileSync(known, 'utf8'));
  } catch {
    const places = findPlaces();
    try {
      mkdirSync(cacheFolder, { recursive: true });
      writeFileSync(`${known}.${process.pid}`, JSON.stringify(places));
      renameSync(`${known}.${process.pid}`, known);
    } catch {} // where nothing may be written, each start looks anew
    return places;
  }
}

let places: Places | undefined;

/** All Fluent emojis, such as "crown" and "waving-hand-dark". */
export function emojiNames(): string[] {
  places ??= readPlaces();
  return Object.keys(places);
}

/** What is drawn inside the 32 by 32 units of a Fluent emoji. Its gradients have names that no other has. */
export function readEmoji(name: string): string | undefined {
  places ??= readPlaces();
  if (!Object.hasOwn(places, name)) return undefined;
  const [begin, end] = places[name]!;
  const bytes = Buffer.alloc(end - begin);
  const opened = openSync(file, 'r');
  readSync(opened, bytes, 0, bytes.length, begin);
  closeSync(opened);
  const body: string = JSON.parse(bytes.toString().replace(/,$/, ''));
  return body.replace(/( id="|url\(#|href="#)/g, `$1${name}-`);
}
