import type { BindableValue, Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

export type SqlValue = string | number | bigint | boolean | Uint8Array | null | undefined;
export interface Statement {
  sql: string;
  /** Bound to ?1, ?2, … Never part of the text. */
  values?: readonly SqlValue[];
}
/** Whole numbers always come as bigint, however small, since most of them are ids. */
export type Row = Record<string, string | number | bigint | Uint8Array | null>;
export interface Outcome {
  rows: Row[];
  /** How many rows the statement has written or removed. */
  changes: number;
}

/** Runs all statements or, when one fails, none. */
export function runStatements(sqlite: Sqlite3Static, database: Database, statements: readonly Statement[]): Outcome[] {
  const work = () => statements.map((statement) => runStatement(sqlite, database, statement));
  return statements.length === 1 ? work() : database.transaction('IMMEDIATE', work);
}

export function runStatement(sqlite: Sqlite3Static, database: Database, statement: Statement): Outcome {
  const before = database.changes(true);
  const rows = [...readRows(sqlite, database, statement)];
  return { rows, changes: Number(database.changes(true)) - Number(before) };
}

/** Gives the rows as they are read. */
export function* readRows(sqlite: Sqlite3Static, database: Database, { sql, values = [] }: Statement): Generator<Row> {
  const { sqlite3_column_type, sqlite3_column_int64, SQLITE_INTEGER } = sqlite.capi;
  const prepared = database.prepare(sql);
  try {
    if (values.length > 0) prepared.bind(values.map((value) => value ?? null) as BindableValue[]);
    const names = prepared.columnCount > 0 ? prepared.getColumnNames() : [];
    const read = (column: number) =>
      sqlite3_column_type(prepared, column) === SQLITE_INTEGER ? sqlite3_column_int64(prepared, column) : prepared.get(column);
    while (prepared.step()) yield Object.fromEntries(names.map((name, column) => [name, read(column)])) as Row;
  } finally {
    prepared.finalize();
  }
}
