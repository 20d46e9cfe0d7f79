/** A part of a line that is sung by itself, in milliseconds from the beginning of the song. */
export interface Sung {
  start: number;
  length: number;
  text: string;
}

export interface LyricLine {
  start: number;
  end: number;
  /** Its syllables or words; one alone for a line that is lit up as a whole. */
  parts: readonly Sung[];
}

export interface Lyrics {
  name: string;
  /** Of the song, in milliseconds. */
  length: number;
  lines: readonly LyricLine[];
}

type Record = { readonly [key: string]: unknown };

const isRecord = (value: unknown): value is Record => typeof value === 'object' && value !== null;
const whole = (value: unknown): number =>
  typeof value === 'string' && /^-?\d+$/.test(value) ? Number(value) : Number.isInteger(value) ? (value as number) : 0;

function readPart(part: unknown): Sung {
  if (!isRecord(part) || !Number.isInteger(part.start) || typeof part.text !== 'string')
    throw new Error('a part of a line has a start and a text');
  return { start: part.start as number, length: whole(part.length), text: part.text };
}

/** A line of exactly two parts is one that has no parts: the first tells all of it. */
function readLine(entry: unknown): LyricLine[] {
  const line = isRecord(entry) ? entry.line : undefined;
  if (!Array.isArray(line)) throw new Error('a line is a list');
  const parts = (line.length === 2 ? line.slice(0, 1) : line).map(readPart);
  const [first, last] = [parts[0], parts.at(-1)];
  return first && last ? [{ start: first.start, end: last.start + last.length, parts }] : [];
}

/** Reads the words of a karaoke song. Fails when they can't be read. */
export function readLyrics(text: string): Lyrics {
  const song: unknown = JSON.parse(text);
  if (!isRecord(song) || typeof song.name !== 'string' || !Array.isArray(song.lyric)) throw new Error('this is no song');
  return { name: song.name, length: whole(song.length), lines: song.lyric.flatMap(readLine) };
}

/** The line that is sung at this moment, or comes next; the last one until the end. */
export function lineAt({ lines }: Lyrics, position: number): { now?: LyricLine | undefined; next?: LyricLine | undefined } {
  const index = lines.findIndex(({ end }) => position < end);
  return index < 0 ? { now: lines.at(-1) } : { now: lines[index], next: lines[index + 1] };
}

/** How much of a part has been sung, from 0 to 1. */
export const sungOf = ({ start, length }: Sung, position: number): number =>
  position < start ? 0 : length <= 0 ? 1 : Math.min(1, (position - start) / length);
