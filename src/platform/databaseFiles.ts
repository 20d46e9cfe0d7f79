import type { Database, SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm';
import { listenToTabs } from './tabs';

/** The SQLite files of this device. One tab at a time can hold them. */
export interface DatabaseFiles {
  /** Waits for this tab's turn; fails with a `TimeoutError` when another one does not let go. */
  hold(): Promise<void>;
  /** Gives the next tab its turn. No file may be open any more. */
  letGo(): void;
  open(name: string): Database;
  read(name: string): Uint8Array<ArrayBuffer>;
  remove(name: string): void;
}

const lock = 'vemo-database';
const patienceMs = 10_000;
/** In a private window, Chromium forgets files at which nobody has looked for ten minutes. */
const lookMs = 4 * 60_000;

/** Some browsers have no file system in private windows or on addresses without encryption. */
export async function hasPrivateFiles(): Promise<boolean> {
  try {
    await navigator.storage.getDirectory();
    return 'locks' in navigator;
  } catch {
    return false;
  }
}

/** Keeps the files in the origin's private file system. Only workers can. `onWanted` tells that another tab waits. */
export function createPrivateFiles(sqlite: Sqlite3Static, onWanted: () => void): DatabaseFiles {
  const ask = listenToTabs<true>(lock, onWanted);
  let pool: SAHPoolUtil | undefined;
  let release: (() => void) | undefined;
  const look = async () => void (await (await navigator.storage.getDirectory()).keys().next());
  setInterval(() => look().catch(() => {}), lookMs);

  function takeLock() {
    // Asked again and again: the tab that gets the files next may not have been holding them when the first call went out.
    const asking = setInterval(() => ask(true), 50);
    ask(true);
    return new Promise<() => void>((resolve, reject) => {
      const held = () => new Promise<void>((end) => resolve(end));
      navigator.locks.request(lock, { signal: AbortSignal.timeout(patienceMs) }, held).catch(reject);
    }).finally(() => clearInterval(asking));
  }

  async function openPool() {
    // A failed start must never remove the files, which is what happens unless told otherwise.
    const options = { name: 'vemo', preserveOnInitFailure: true, forceReinitIfPreviouslyFailed: true };
    try {
      pool = pool ? await pool.unpauseVfs() : await sqlite.installOpfsSAHPoolVfs(options);
      await pool.reserveMinimumCapacity(pool.getFileNames().length + 4);
    } catch (error) {
      if (pool && error instanceof DOMException && error.name === 'NotFoundError') {
        const lost = pool;
        pool = undefined; // The browser has removed its folder: the next try makes a new one.
        await lost.removeVfs().catch(() => {});
      }
      throw error;
    }
  }

  return {
    async hold() {
      if (release) return;
      const end = await takeLock();
      try {
        // The browser may still be closing the files of a tab that has just gone.
        await openPool().catch(() => new Promise((resolve) => setTimeout(resolve, 300)).then(openPool));
        release = end;
      } catch (error) {
        end();
        throw error;
      }
    },
    letGo() {
      if (!release) return;
      pool?.pauseVfs();
      release();
      release = undefined;
    },
    open: (name) => new pool!.OpfsSAHPoolDb(`/${name}`),
    read: (name) => pool!.exportFile(`/${name}`) as Uint8Array<ArrayBuffer>,
    remove(name) {
      for (const ending of ['', '-wal', '-journal']) pool!.unlink(`/${name}${ending}`);
    },
  };
}

/** Keeps the files until the app is closed: for tests, and for private windows without a file system. */
export function createMemoryFiles(sqlite: Sqlite3Static, files = new Map<string, Uint8Array<ArrayBuffer>>()): DatabaseFiles {
  return {
    hold: async () => {},
    letGo: () => {},
    open(name) {
      const database = openBytes(sqlite, files.get(name));
      const close = database.close.bind(database);
      database.close = () => {
        if (database.isOpen()) files.set(name, sqlite.capi.sqlite3_js_db_export(database));
        close();
      };
      return database;
    },
    read: (name) => files.get(name) ?? new Uint8Array(),
    remove: (name) => void files.delete(name),
  };
}

/** Opens a copy of a database file in memory. */
export function openBytes(sqlite: Sqlite3Static, bytes: Uint8Array = new Uint8Array()): Database {
  const database = new sqlite.oo1.DB(':memory:');
  if (bytes.length === 0) return database;
  const { capi, wasm } = sqlite;
  const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE;
  const copy = wasm.allocFromTypedArray(bytes);
  // Memory has no room for a write-ahead log beside the file, so the copy must not ask for one.
  wasm.heap8u().fill(1, Number(copy) + 18, Number(copy) + 20);
  database.checkRc(capi.sqlite3_deserialize(database.pointer!, 'main', copy, bytes.length, bytes.length, flags));
  return database;
}
