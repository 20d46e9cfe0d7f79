import { DAY_MS, twoDigits } from '#core/clock';
import { isForeground } from '#platform/foreground';
import { type LogLine, listenToLog, recentLog } from '../log';
import { type Scope, setScopedInterval, watch } from '../scope';
import { listFolder, readFile, removeFiles, writeFiles } from './files';

const writeEveryMs = 30_000;
const daysKept = 7;

let unwritten: LogLine[] = [];

/** The day as "20260131", by the clock of this place. */
function dayOf(time: number): string {
  const date = new Date(time);
  return [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('');
}
const textOf = ({ time, level, tag, text }: LogLine) => `${new Date(time).toISOString()} ${level} [${tag}] ${text}\n`;

/** Keeps the log of the last days on the device, so that a report can also tell of earlier runs. */
export function startLogFiles(scope: Scope): void {
  unwritten = [...recentLog()];
  scope.own(listenToLog((line) => void unwritten.push(line)));
  setScopedInterval(scope, () => void flushLog(), writeEveryMs);
  watch(scope, () => {
    if (!isForeground.value) void flushLog();
  });
  void removeOldDays();
}

/** Writes what has collected. A device without room does without the log. */
export async function flushLog(): Promise<void> {
  const lines = unwritten;
  unwritten = [];
  const [first] = lines;
  if (!first) return;
  // Each piece is a file of its own: two tabs never write over each other's lines.
  const path = `log/${dayOf(first.time)}/${first.time}-${Math.random()}`;
  await writeFiles([[path, new Blob(lines.map(textOf))]]).catch(() => {});
}

async function removeOldDays() {
  const oldest = dayOf(Date.now() - daysKept * DAY_MS);
  const days = new Set((await listFolder('log')).map((path) => path.split('/')[1] ?? ''));
  for (const day of days) if (day < oldest) await removeFiles(`log/${day}`);
}

/** The log of some days as one archive, a text for each day; nothing, when there is none. */
export async function collectLogs(from: Date, to: Date): Promise<File | undefined> {
  await flushLog();
  const texts: Record<string, string> = {};
  for (const path of await listFolder('log')) {
    const day = path.split('/')[1] ?? '';
    if (day < dayOf(from.getTime()) || day > dayOf(to.getTime())) continue;
    texts[`${day}.txt`] = (texts[`${day}.txt`] ?? '') + ((await (await readFile(path))?.text()) ?? '');
  }
  if (Object.keys(texts).length === 0) return undefined;
  const { strToU8, zipSync } = await import('fflate');
  const archive = zipSync(Object.fromEntries(Object.entries(texts).map(([name, text]) => [name, strToU8(text)])));
  return new File([archive as Uint8Array<ArrayBuffer>], 'logs.zip', { type: 'application/zip' });
}
