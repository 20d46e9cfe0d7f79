import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { logWarn } from '#core/log';
import { type Row, readRows, runStatement } from './connection';
import { insertRow } from './rows';

/** Copies what can still be read of a damaged file into the tables of a sound one, and closes the damaged one. Gives the number of rows. */
export function copyReadableRows(sqlite: Sqlite3Static, damaged: Database, sound: Database): number {
  let copied = 0;
  try {
    const tables = runStatement(sqlite, sound, { sql: "SELECT name FROM sqlite_schema WHERE type = 'table'" }).rows;
    for (const { name } of tables) copied += copyTable(sqlite, damaged, sound, String(name));
  } finally {
    damaged.close();
  }
  return copied;
}

function copyTable(sqlite: Sqlite3Static, damaged: Database, sound: Database, table: string): number {
  const known = runStatement(sqlite, sound, { sql: 'SELECT name FROM pragma_table_info(?1)', values: [table] }).rows;
  const columns = new Set(known.map(({ name }) => name));
  let copied = 0;
  for (const row of readableRows(sqlite, damaged, table)) {
    const readable = Object.fromEntries(Object.entries(row).filter(([column]) => columns.has(column)));
    copied += runStatement(sqlite, sound, insertRow(table, readable, 'IGNORE')).changes;
  }
  return copied;
}

/** Reads a table in order. Where a page can not be read it tries the next thousand places, and then ever wider jumps. */
function* readableRows(sqlite: Sqlite3Static, damaged: Database, table: string): Generator<Row> {
  const end = 2n ** 63n - 1n;
  let after = -end;
  let failures = 0;
  while (after < end) {
    try {
      const sql = `SELECT rowid AS place, * FROM \`${table}\` NOT INDEXED WHERE rowid > ?1 ORDER BY rowid`;
      for (const { place, ...row } of readRows(sqlite, damaged, { sql, values: [after] })) {
        after = place as bigint;
        failures = 0;
        yield row;
      }
      return;
    } catch (error) {
      if (failures === 0) logWarn('db_init_cb', `"${table}" of a damaged file has a gap after ${after}`, error);
      failures++;
      after += 2n ** BigInt(Math.max(0, failures - 1000));
    }
  }
}
