import type { SqlValue, Statement } from './connection';

type Values = Readonly<Record<string, SqlValue>>;
const quote = (name: string) => `\`${name.replaceAll('`', '``')}\``;

/** Writes a row; one with the same key makes way for it, or stays when told to `IGNORE`. */
export function insertRow(table: string, row: Values, onConflict: 'REPLACE' | 'IGNORE' = 'REPLACE'): Statement {
  const columns = Object.keys(row);
  const places = columns.map((_, index) => `?${index + 1}`);
  return {
    sql: `INSERT OR ${onConflict} INTO ${quote(table)} (${columns.map(quote)}) VALUES (${places})`,
    values: Object.values(row),
  };
}

/** The places of a list in a statement: `placeholders(3)` is "?1,?2,?3", `placeholders(2, 4)` is "?4,?5". */
export function numberedPlaceholders(count: number, first = 1): string {
  return Array.from({ length: Math.max(count, 0) }, (_, index) => `?${first + index}`).join(',');
}
