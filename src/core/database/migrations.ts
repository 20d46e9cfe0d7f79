import type { Row, Statement } from './connection';

/** Runs one statement and gives its rows. */
export type RunSql = (statement: Statement) => Row[];

export interface Schema {
  /** The tables as they are today: all that a new file needs. */
  tables: readonly string[];
  /** `steps[n]` brings a file of version n to version n + 1. The last one leads to today's tables. */
  steps: Readonly<Record<number, (run: RunSql) => void>>;
  /** Made last, also in a file that was upgraded. */
  indexes: readonly string[];
}

/** The file was written by a newer version of the app than this one. */
export class OutdatedError extends Error {}

export const versionOf = (schema: Schema) => Math.max(...Object.keys(schema.steps).map(Number)) + 1;

/** The version of a file; 0 for a new one. */
export const versionIn = (run: RunSql) => Number(run({ sql: 'PRAGMA user_version' })[0]?.user_version);

/** Brings a file to today's tables. Run it in a transaction: a file never stays between two versions. */
export function migrate(run: RunSql, schema: Schema): void {
  const wanted = versionOf(schema);
  const found = versionIn(run);
  if (found > wanted) throw new OutdatedError(`the stored tables have version ${found}, this app knows ${wanted}`);
  if (found === 0) for (const sql of schema.tables) run({ sql });
  else
    for (let version = found; version < wanted; version++) {
      const step = schema.steps[version];
      if (!step) throw new Error('There is no migration supplied to update the database to the current version. Aborting the migration.');
      step(run);
    }
  for (const sql of schema.indexes) run({ sql });
  run({ sql: `PRAGMA user_version = ${wanted}` });
}

/** Adds a column unless the table has it. */
export function addColumn(run: RunSql, table: string, column: string, type: string) {
  const has = run({ sql: 'SELECT 1 FROM pragma_table_info(?1) WHERE name = ?2', values: [table, column] }).length > 0;
  if (!has) run({ sql: `ALTER TABLE \`${table}\` ADD \`${column}\` ${type}` });
}
