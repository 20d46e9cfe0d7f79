import loadSqlite from '@sqlite.org/sqlite-wasm';
import { listenToLog, logWarn } from '#core/log';
import { createMemoryFiles, createPrivateFiles, hasPrivateFiles } from '#platform/databaseFiles';
import type { Outcome, Statement } from './connection';
import { createEngine } from './engine';
import type { DatabaseError } from './failure';
import { userTables } from './userTables';

export interface DatabaseRequest {
  id: number;
  file: string;
  /** Without them the file is removed. */
  statements?: readonly Statement[] | undefined;
}
export type DatabaseReply =
  | { id: number; outcomes: Outcome[] }
  | { id: number; failure: Pick<DatabaseError, 'message' | 'trouble'> }
  | { trouble: NonNullable<DatabaseError['trouble']> }
  | { line: Parameters<Parameters<typeof listenToLog>[0]>[0] };

const reply = (message: DatabaseReply) => self.postMessage(message);
listenToLog((line) => reply({ line }));

const engine = loadSqlite().then(async (sqlite) => {
  const keepsFiles = await hasPrivateFiles();
  if (!keepsFiles) logWarn('db_init_cb', 'this window keeps no files: messages last until the app is closed');
  const files = keepsFiles ? createPrivateFiles(sqlite, share) : createMemoryFiles(sqlite);
  return createEngine(sqlite, files, userTables, (trouble) => reply({ trouble }));
});

// Without SQLite, for want of a network perhaps, this worker is of no use: the app ends it and starts another.
engine.catch(reportError);
const rest = async () => (await engine).rest();

/** While another tab waits, this one goes on for a moment, since each change of hands takes about as long. */
const shareMs = 30;
let sharing: ReturnType<typeof setTimeout> | undefined;
function share() {
  if (sharing) return;
  sharing = setTimeout(() => {
    sharing = undefined;
    rest();
  }, shareMs);
}

/** A tab in the background may be frozen at any moment; it must not hold the files then. */
const idleMs = 2000;
let idle: ReturnType<typeof setTimeout> | undefined;
let inSight = true;

self.onmessage = async ({ data }: MessageEvent<DatabaseRequest | { inSight: boolean }>) => {
  clearTimeout(idle);
  if ('inSight' in data) inSight = data.inSight;
  if (!inSight) idle = setTimeout(rest, idleMs);
  if ('inSight' in data) return;
  const { id, file, statements } = data;
  try {
    const { execute, remove } = await engine;
    if (!statements) await remove(file);
    reply({ id, outcomes: statements ? await execute(file, statements) : [] });
  } catch (error) {
    const { message, trouble } = error as DatabaseError;
    reply({ id, failure: { message, trouble } });
  }
};
