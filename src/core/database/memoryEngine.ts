import loadSqlite from '@sqlite.org/sqlite-wasm';
import { createMemoryFiles } from '#platform/databaseFiles';
import { createEngine, type DatabaseEngine } from './engine';
import { userTables } from './userTables';

/** The same database without a worker and without a disk, for tests. */
export async function startMemoryEngine(files?: Map<string, Uint8Array<ArrayBuffer>>, tell = () => {}): Promise<DatabaseEngine> {
  const sqlite = await loadSqlite();
  return createEngine(sqlite, createMemoryFiles(sqlite, files), userTables, tell);
}
