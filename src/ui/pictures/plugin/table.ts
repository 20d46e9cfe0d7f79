import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const tableFolder = join(import.meta.dirname, '../table');

/** All pictures by full name, with the words that say how each is drawn. */
export function readTable(): Map<string, string> {
  const table = new Map<string, string>();
  for (const file of readdirSync(tableFolder)) {
    const rows: Record<string, string> = JSON.parse(readFileSync(join(tableFolder, file), 'utf8'));
    for (const [name, words] of Object.entries(rows)) table.set(`assets/${file.replace('.json', '')}/${name}`, words);
  }
  return table;
}
