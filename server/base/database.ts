import Sqlite from 'libsql';

type Value = string | number | bigint | boolean | Uint8Array | null | undefined;

/** The service's one SQLite file. Calls are synchronous, so a transaction is never mixed with another's. */
export interface Database {
  /** Whole numbers come back as bigint, like every identifier of the app; bytes as Uint8Array. */
  all<Row>(sql: string, values?: readonly Value[]): Row[];
  get<Row>(sql: string, values?: readonly Value[]): Row | undefined;
  /** Returns how many rows changed. */
  run(sql: string, values?: readonly Value[]): number;
  /** All or nothing. Inside another transaction it is a part of that one, which can fail alone. */
  transaction<T>(work: () => T): T;
  /** Runs at once, or inside a transaction when all of it is stored; never when it fails. */
  afterCommit(tell: () => void): void;
  close(): void;
}

/**
 * An area's tables. Each step runs once per file, in the order that stands there. A new one gets a name that says what
 * it brings, so that two people can add one on the same day; one that has landed is never edited.
 */
export interface Tables {
  readonly area: string;
  readonly steps: Readonly<Record<string, string>>;
}

// Node's own `node:sqlite` needs none of what follows, but Node 20 doesn't have it. It takes the driver's place as soon as that
// version is no longer asked for.
//
// The driver ends the whole process on a value that it doesn't know, and binds every number as a real.
function bindable(value: Value) {
  if (value === undefined) return null;
  if (typeof value === 'boolean') return value ? 1n : 0n;
  if (typeof value === 'number' && Number.isSafeInteger(value)) return BigInt(value);
  if (typeof value === 'bigint' && BigInt.asIntN(64, value) !== value) throw new RangeError('More than a row can hold');
  return value;
}

function readable<Row>(row: Record<string, unknown>): Row {
  delete row._metadata;
  for (const key in row) if (row[key] instanceof ArrayBuffer) row[key] = Buffer.from(row[key]);
  return row as Row;
}

/** Something that only whoever runs the service can mend; the message says how. */
export class DataTrouble extends Error {}

function explain(error: unknown, path: string): unknown {
  const { code = '' } = error as { code?: string };
  if (/^SQLITE_(CORRUPT|NOTADB)/.test(code)) {
    return new DataTrouble(`${path} is damaged (${error}).
Stop the service and save what can be read, or move the file away to begin anew:
  sqlite3 ${path} .recover | sqlite3 saved.sqlite`);
  }
  if (/^SQLITE_(FULL|IOERR)/.test(code))
    return new DataTrouble(`${path} can't be written (${error}). Is its disk full? Make room and try again.`);
  if (/^SQLITE_(CANTOPEN|READONLY|PERM)/.test(code))
    return new DataTrouble(`${path} can't be opened (${error}). May whoever starts the service read and write it, and its folder?`);
  return error;
}

export function openDatabase(path: string, tables: readonly Tables[]): Database {
  const attempt = <T>(work: () => T): T => {
    try {
      return work();
    } catch (error) {
      throw explain(error, path);
    }
  };
  const file = attempt(() => new Sqlite(path));
  file.defaultSafeIntegers(true);
  attempt(() => file.exec('PRAGMA busy_timeout = 5000; PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA foreign_keys = ON;'));

  // One that has just found nothing with `all` would find nothing with `get` either, whatever is there.
  const statements = { all: new Map<string, Sqlite.Statement>(), get: new Map<string, Sqlite.Statement>() };
  function prepared(sql: string, way: keyof typeof statements = 'all') {
    const known = statements[way].get(sql) ?? file.prepare(sql);
    statements[way].set(sql, known);
    return known;
  }

  let waiting: (() => void)[] | undefined; // there is a list while a transaction runs
  const database: Database = {
    all: <Row>(sql: string, values: readonly Value[] = []) =>
      attempt(() => prepared(sql).all(values.map(bindable)) as Record<string, unknown>[]).map((row) => readable<Row>(row)),
    get<Row>(sql: string, values: readonly Value[] = []) {
      // The driver stops after the first row and doesn't hear that a write came to nothing.
      if (/\bRETURNING\b/.test(sql)) return database.all<Row>(sql, values)[0];
      const row = attempt(() => prepared(sql, 'get').get(values.map(bindable)) as Record<string, unknown> | undefined);
      return row && readable<Row>(row);
    },
    run: (sql, values = []) => attempt(() => prepared(sql).run(values.map(bindable)).changes),
    transaction(work) {
      if (waiting) {
        const before = waiting.length;
        try {
          return inPart(file, work);
        } catch (error) {
          waiting.length = before;
          throw error;
        }
      }
      const told: (() => void)[] = [];
      waiting = told;
      let result: ReturnType<typeof work>;
      try {
        result = attempt(() => inTransaction(file, work));
      } finally {
        waiting = undefined;
      }
      for (const tell of told) tell();
      return result;
    },
    afterCommit(tell) {
      if (waiting) waiting.push(tell);
      else tell();
    },
    close() {
      for (const kept of Object.values(statements)) kept.clear();
      // Else the driver leaves everything in the write-ahead log, and a copy of the file alone would be empty.
      file.exec('PRAGMA wal_checkpoint(TRUNCATE)');
      file.close();
    },
  };

  database.transaction(() => bringUpToDate(file, database, tables));
  return database;
}

function inTransaction<T>(file: Sqlite.Database, work: () => T): T {
  file.exec('BEGIN IMMEDIATE');
  try {
    const result = work();
    file.exec('COMMIT');
    return result;
  } catch (error) {
    if (file.inTransaction) file.exec('ROLLBACK'); // a full disk has ended it already
    throw error;
  }
}

function inPart<T>(file: Sqlite.Database, work: () => T): T {
  file.exec('SAVEPOINT part');
  try {
    const result = work();
    file.exec('RELEASE part');
    return result;
  } catch (error) {
    if (file.inTransaction) file.exec('ROLLBACK TO part; RELEASE part');
    throw error;
  }
}

function bringUpToDate(file: Sqlite.Database, database: Database, tables: readonly Tables[]): void {
  database.run('CREATE TABLE IF NOT EXISTS done_step (area TEXT, name TEXT, PRIMARY KEY (area, name)) STRICT, WITHOUT ROWID');
  nameNumberedSteps(database);
  for (const { area, steps } of tables) {
    const done = new Set(database.all<{ name: string }>('SELECT name FROM done_step WHERE area = ?', [area]).map(({ name }) => name));
    for (const name of done) {
      if (!Object.hasOwn(steps, name)) throw new DataTrouble(`The data folder was written by a newer Vemo: "${area}" has "${name}"`);
    }
    for (const [name, step] of Object.entries(steps)) {
      if (done.has(name)) continue;
      file.exec(step);
      database.run('INSERT INTO done_step VALUES (?, ?)', [area, name]);
    }
  }
}

/** Older files only know how many steps each area has had. The names of those steps are their numbers. */
function nameNumberedSteps(database: Database): void {
  if (!database.get("SELECT 1 FROM sqlite_schema WHERE name = 'tables_step'")) return;
  for (const { area, done } of database.all<{ area: string; done: bigint }>('SELECT area, done FROM tables_step'))
    for (let number = 1; number <= done; number++) database.run('INSERT INTO done_step VALUES (?, ?)', [area, `${number}`]);
  database.run('DROP TABLE tables_step');
}
