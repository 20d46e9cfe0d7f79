import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { listFolder, readFile, removeFiles, writeFiles } from '#core/files/files';
import { logError, logInfo, logWarn } from '#core/log';
import { guardedStoreOperation } from '#core/store/guardedStoreOperation';
import type { StorageTrouble } from '#core/store/trouble';
import { type DatabaseFiles, openBytes } from '#platform/databaseFiles';
import { deviceStore } from '#platform/deviceStore';
import { type Outcome, runStatement, runStatements, type Statement } from './connection';
import { DatabaseError } from './failure';
import { migrate, missingSteps, OutdatedError, type RunSql, type Schema } from './migrations';
import { copyReadableRows } from './salvage';

const tag = 'db_init_cb';

export interface DatabaseEngine {
  /** Runs all statements on the file of that name or, when one fails, none. Fails with a `DatabaseError`. */
  execute(file: string, statements: readonly Statement[]): Promise<Outcome[]>;
  /** Removes the file, and what was set aside of it. */
  remove(file: string): Promise<void>;
  /** Closes the open file, so that another tab can use it. */
  rest(): Promise<void>;
}

/** Runs one request after the other on the files of this device, and opens, upgrades and repairs them as needed. */
export function createEngine(
  sqlite: Sqlite3Static,
  files: DatabaseFiles,
  schema: Schema,
  tell: (trouble: StorageTrouble) => void,
): DatabaseEngine {
  let open: { name: string; database: Database } | undefined;
  /** The files that this engine has had open, and should find again */
  const known = new Set<string>();

  function close() {
    open?.database.close();
    open = undefined;
  }

  async function connect(name: string): Promise<Database> {
    if (open?.name === name) return open.database;
    close();
    const database = files.open(name);
    try {
      const isNew = await prepare(name, database);
      if (isNew && known.has(name)) tell('lost');
      known.add(name);
    } catch (error) {
      database.close();
      throw error;
    }
    open = { name, database };
    return database;
  }

  /** Gives the file today's tables, and tells whether it had none. */
  async function prepare(name: string, database: Database): Promise<boolean> {
    const run: RunSql = (statement) => runStatement(sqlite, database, statement).rows;
    run({ sql: 'PRAGMA foreign_keys = ON' });
    // A write-ahead log makes single writes five times faster here; the file system can only give it to a sole user.
    run({ sql: 'PRAGMA locking_mode = EXCLUSIVE' });
    run({ sql: 'PRAGMA journal_mode = WAL' });
    const missing = missingSteps(run, schema);
    if (missing?.length === 0) return false;
    const damaged = missing ? undefined : await lastSetAside(name);
    database.transaction('IMMEDIATE', () => {
      migrate(run, schema);
      if (damaged) logWarn(tag, `${copyReadableRows(sqlite, openBytes(sqlite, damaged), database)} rows of a damaged file were kept`);
    });
    logInfo(tag, missing ? `database has been upgraded: ${missing.join(', ')}` : 'database has been created');
    return !missing;
  }

  async function attempt(name: string, statements: readonly Statement[]) {
    const database = await connect(name);
    return runStatements(sqlite, database, statements);
  }

  /** A browser short of room removes files under an open app, and what was opened of them stays of no use. */
  async function openAnew(_name: string, error: unknown) {
    logWarn(tag, `the files are opened anew: ${error}`);
    close();
    files.letGo();
  }

  async function startAfresh(name: string, error: unknown) {
    logError(tag, 'a damaged database file is set aside', error);
    close();
    await setAside(name, files.read(name));
    files.remove(name);
    known.delete(name);
  }

  /** One trouble may follow the other; what a cure didn't help, it won't help the next time. */
  async function execute(name: string, statements: readonly Statement[], tried: readonly unknown[] = []): Promise<Outcome[]> {
    await files.hold();
    try {
      return await attempt(name, statements);
    } catch (error) {
      const isDamaged = isOneOf(error, SQLITE_CORRUPT, SQLITE_NOTADB);
      const cure = isDamaged ? startAfresh : openAnew;
      if (!(isDamaged || isOneOf(error, SQLITE_IOERR)) || tried.includes(cure)) throw error;
      await cure(name, error);
      const outcomes = await execute(name, statements, [...tried, cure]);
      if (isDamaged) tell('repaired');
      return outcomes;
    }
  }

  /** The code that SQLite gave, without its finer distinctions. */
  const codeOf = (error: unknown) => (error instanceof sqlite.SQLite3Error ? error.resultCode & 0xff : 0);
  const { SQLITE_CORRUPT, SQLITE_NOTADB, SQLITE_FULL, SQLITE_IOERR, SQLITE_CANTOPEN, SQLITE_CONSTRAINT, SQLITE_ERROR } = sqlite.capi;
  const isOneOf = (error: unknown, ...codes: number[]) => codes.includes(codeOf(error));

  async function explain(error: unknown): Promise<DatabaseError> {
    const message = error instanceof Error ? error.message : String(error);
    const name = error instanceof Error ? error.name : '';
    if (error instanceof OutdatedError) return new DatabaseError(message, 'outdated');
    if (name === 'TimeoutError') return new DatabaseError(message, 'busy');
    if (name === 'QuotaExceededError' || isOneOf(error, SQLITE_FULL)) return new DatabaseError(message, 'full');
    if (isOneOf(error, SQLITE_IOERR, SQLITE_CANTOPEN) && (await isFull())) return new DatabaseError(message, 'full');
    return new DatabaseError(message);
  }

  return {
    execute: (name, statements) =>
      guardedStoreOperation(files, async () => {
        try {
          return await execute(name, statements);
        } catch (error) {
          // After a failed read or write only a newly opened file is known to be sound.
          if (!isOneOf(error, SQLITE_ERROR, SQLITE_CONSTRAINT)) close();
          const explained = await explain(error);
          if (explained.trouble) tell(explained.trouble);
          throw explained;
        }
      }),
    remove: (name) =>
      guardedStoreOperation(files, async () => {
        await files.hold();
        close();
        files.remove(name);
        known.delete(name);
        await removeFiles(folderOf(name));
      }),
    rest: () =>
      guardedStoreOperation(files, () => {
        close();
        files.letGo();
      }),
  };
}

/** Only a trial tells: what browsers say about the room that is left can be far off. */
async function isFull() {
  const trial = 'trial';
  try {
    await deviceStore.write([[trial, new Blob([new Uint8Array(5_000_000)])]]);
    await deviceStore.write([[trial, undefined]]);
    return false;
  } catch {
    return true;
  }
}

const folderOf = (name: string) => `damaged/${name}`;
const setAside = (name: string, bytes: Uint8Array<ArrayBuffer>) => writeFiles([[`${folderOf(name)}/${Date.now()}`, new Blob([bytes])]]);

async function lastSetAside(name: string): Promise<Uint8Array | undefined> {
  const path = (await listFolder(folderOf(name))).at(-1);
  const file = path && (await readFile(path));
  return file ? new Uint8Array(await file.arrayBuffer()) : undefined;
}
