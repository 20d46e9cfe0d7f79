import { type IDBPDatabase, openDB } from 'idb';

/** Keeps values of any kind under a key on the device: texts, numbers, bytes, whole files. */
export interface DeviceStore {
  get(key: string): Promise<unknown>;
  keys(prefix: string): Promise<string[]>;
  list(prefix: string): Promise<[key: string, value: unknown][]>;
  /** Writes all or nothing. A value of `undefined` removes its key. */
  write(entries: Iterable<readonly [key: string, value: unknown]>): Promise<void>;
}

function createMemoryStore(): DeviceStore {
  const values = new Map<string, unknown>();
  const list = async (prefix: string) => [...values].filter(([key]) => key.startsWith(prefix));
  return {
    list,
    get: async (key) => values.get(key),
    keys: async (prefix) => (await list(prefix)).map(([key]) => key),
    write: async (entries) => {
      for (const [key, value] of entries) value === undefined ? values.delete(key) : values.set(key, value);
    },
  };
}

/** Private windows of Safari refuse to keep files, and take their bytes. */
interface FileBytes {
  fileBytes: ArrayBuffer;
  type: string;
}

const toBytes = async (value: unknown): Promise<unknown> =>
  value instanceof Blob ? ({ fileBytes: await value.arrayBuffer(), type: value.type } satisfies FileBytes) : value;

function fromBytes(value: unknown): unknown {
  const { fileBytes, type } = (value ?? {}) as Partial<FileBytes>;
  return fileBytes ? new Blob([fileBytes], { type }) : value;
}

function createBrowserStore(name: string): DeviceStore {
  let opened: Promise<IDBPDatabase> | undefined;
  let refusesFiles = false;
  const forget = () => {
    opened = undefined;
  };
  const open = () => {
    opened ??= openDB(name, 1, {
      upgrade: (database) => void database.createObjectStore('values'),
      blocking: (_current, _next, event) => {
        (event.target as IDBDatabase).close();
        forget();
      },
      terminated: forget,
    }).catch((error) => {
      forget();
      throw error;
    });
    return opened;
  };
  /** Browsers drop the connection of a page that rested for long; the next use opens another. */
  async function withStore<T>(work: (database: IDBPDatabase) => Promise<T>): Promise<T> {
    try {
      return await work(await open());
    } catch (error) {
      if (!(error instanceof DOMException) || error.name !== 'InvalidStateError') throw error;
      forget();
      return work(await open());
    }
  }
  const write = (entries: readonly (readonly [key: string, value: unknown])[]) =>
    withStore(async (database) => {
      const { store, done } = database.transaction('values', 'readwrite');
      const writes = entries.map(([key, value]) => (value === undefined ? store.delete(key) : store.put(value, key)));
      await Promise.all([...writes, done]);
    });
  const below = (prefix: string) => IDBKeyRange.bound(prefix, `${prefix}\uffff`);
  return {
    get: (key) => withStore(async (database) => fromBytes(await database.get('values', key))),
    keys: (prefix) => withStore(async (database) => (await database.getAllKeys('values', below(prefix))) as string[]),
    list: (prefix) =>
      withStore(async (database) => {
        const { store, done } = database.transaction('values');
        const [keys, values] = await Promise.all([store.getAllKeys(below(prefix)), store.getAll(below(prefix)), done]);
        return keys.map((key, index) => [key as string, fromBytes(values[index])]);
      }),
    async write(given) {
      const entries = [...given];
      const hasFiles = entries.some(([, value]) => value instanceof Blob);
      try {
        if (!hasFiles || !refusesFiles) return await write(entries);
      } catch (error) {
        if (!hasFiles || !(error instanceof DOMException) || error.name !== 'UnknownError') throw error;
        refusesFiles = true;
      }
      await write(await Promise.all(entries.map(async ([key, value]) => [key, await toBytes(value)] as const)));
    },
  };
}

/** The store of this origin, also inside workers. Without one (private windows of some browsers) things last until the app is closed. */
export const deviceStore = typeof indexedDB === 'undefined' ? createMemoryStore() : createBrowserStore('vemo');

/** Asks the browser not to clear the stores of this origin when the device gets full. */
export async function keepStores(): Promise<void> {
  await globalThis.navigator?.storage?.persist?.();
}
