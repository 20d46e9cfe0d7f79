import type { Row, Statement } from './connection';

/** Runs one statement and gives its rows. */
export type RunSql = (statement: Statement) => Row[];

export interface Schema {
  /** The tables as they are today: all that a new file needs. */
  tables: readonly string[];
  /**
   * What has changed since the first version, in order. A new step gets a name that says what it brings, so that two
   * people can add one on the same day.
   */
  steps: Readonly<Record<string, (run: RunSql) => void>>;
  /** Made last, also in a file that was upgraded. */
  indexes: readonly string[];
}

/** The file was written by a newer version of the app than this one. */
export class OutdatedError extends Error {}

/** The last version with a number. Since then files know the names of the steps that they have had. */
const VERSION = 10;

/** Files without names have had the steps whose numbers are below their version. */
function stepsDone(run: RunSql, version: number): string[] {
  const hasNames = run({ sql: "SELECT 1 FROM sqlite_schema WHERE name = 'done_step'" }).length > 0;
  if (!hasNames) return Array.from({ length: version - 1 }, (_, index) => `${index + 1}`);
  return run({ sql: 'SELECT name FROM done_step' }).map(({ name }) => String(name));
}

/** The names of the steps that a file lacks; nothing for a new file, which has no tables yet. */
export function missingSteps(run: RunSql, { steps }: Schema): string[] | undefined {
  const version = Number(run({ sql: 'PRAGMA user_version' })[0]?.user_version);
  if (version === 0) return undefined;
  if (version > VERSION) throw new OutdatedError(`the stored tables have version ${version}, this app knows ${VERSION}`);
  const done = stepsDone(run, version);
  const unknown = done.filter((name) => !Object.hasOwn(steps, name));
  if (unknown.length) throw new OutdatedError(`the stored tables have had "${unknown.join('", "')}", which this app doesn't know`);
  return Object.keys(steps).filter((name) => !done.includes(name));
}

/** Brings a file to today's tables. Run it in a transaction: a file never stays between two versions. */
export function migrate(run: RunSql, schema: Schema): void {
  const missing = missingSteps(run, schema);
  if (missing) for (const name of missing) schema.steps[name]!(run);
  else for (const sql of schema.tables) run({ sql });
  for (const sql of schema.indexes) run({ sql });
  run({ sql: 'CREATE TABLE IF NOT EXISTS done_step (name TEXT PRIMARY KEY)' });
  for (const name of Object.keys(schema.steps)) run({ sql: 'INSERT OR IGNORE INTO done_step VALUES (?1)', values: [name] });
  run({ sql: `PRAGMA user_version = ${VERSION}` });
}

/** Adds a column unless the table has it. */
export function addColumn(run: RunSql, table: string, column: string, type: string) {
  const has = run({ sql: 'SELECT 1 FROM pragma_table_info(?1) WHERE name = ?2', values: [table, column] }).length > 0;
  if (!has) run({ sql: `ALTER TABLE \`${table}\` ADD \`${column}\` ${type}` });
}
