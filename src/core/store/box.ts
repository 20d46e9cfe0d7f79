/*
 * Keeps named tables in memory and copies every change to the device and to other tabs. `openBox`
 * loads a table once and shares it; after that, reads come from the map, and each change goes
 * through `setAll`, which updates memory first, then the device, then the tabs. Values with a
 * schema are stored as bytes and live in memory as messages.
 */
import { type DescMessage, fromBinary, type MessageShape, toBinary } from '@bufbuild/protobuf';
import { logError, logWarn } from '#core/log';
import { deviceStore } from '#platform/deviceStore';
import { listenToTabs } from '#platform/tabs';
import { tellWhenFull } from './trouble';

/** A named table of values. Once it is open, reading needs no waiting. */
export interface Box<T> {
  /**
   * The live map, not a copy: it changes with each `set` and with what other tabs send.
   */
  readonly entries: ReadonlyMap<string, T>;
  get(key: string): T | undefined;
  /** Counts at once. True when it has also reached the device; it never fails. Without a value the key is removed. */
  set(key: string, value: T | undefined): Promise<boolean>;
  setAll(entries: Iterable<readonly [key: string, value: T | undefined]>): Promise<boolean>;
  remove(key: string): Promise<boolean>;
  clear(): Promise<boolean>;
}

const boxes = new Map<string, Promise<Box<never>>>();

/** Opens the box of that name, the same one for everybody. Give the record's schema where the values are records. */
export function openBox<D extends DescMessage>(name: string, schema: D): Promise<Box<MessageShape<D>>>;
export function openBox<T extends boolean | number | bigint | string | object>(name: string): Promise<Box<T>>;
export function openBox(name: string, schema?: DescMessage): Promise<Box<unknown>> {
  // The first to open a box decides about its schema; for later callers theirs is ignored.
  let box = boxes.get(name) as Promise<Box<unknown>> | undefined;
  if (!box) {
    box = load(name, schema);
    // The promise is kept before loading has finished, so that two who open a box at the same time
    // don't get separate maps.
    boxes.set(name, box as Promise<Box<never>>);
  }
  return box;
}

async function load(name: string, schema?: DescMessage): Promise<Box<unknown>> {
  const prefix = `box/${name}/`;
  // `undefined` passes through unpacked, because it stands for a removed key all the way to the
  // device and the tabs.
  const pack = (value: unknown) => (schema && value ? toBinary(schema, value as MessageShape<DescMessage>) : value);
  const unpack = (value: unknown) => (schema && value ? fromBinary(schema, value as Uint8Array) : value);
  const values = new Map<string, unknown>();

  function take(key: string, value: unknown) {
    if (value === undefined) values.delete(key);
    else values.set(key, value);
  }
  function takeStored(entries: Iterable<readonly [string, unknown]>) {
    for (const [key, stored] of entries) {
      // Tried one by one, so that a single unreadable record is left out and the rest still load.
      try {
        take(key, unpack(stored));
      } catch (error) {
        logError('box', `"${key}" in "${name}" can not be read`, error);
      }
    }
  }
  // Changes from other tabs only go into the map. Through `setAll` they would be written and
  // announced again.
  const tellTabs = listenToTabs<[string, unknown][]>(prefix, takeStored);

  async function setAll(entries: Iterable<readonly [string, unknown]>): Promise<boolean> {
    // Runs before the first `await`, so a reader sees the new values as soon as `setAll` has been
    // called.
    const stored = Array.from(entries, ([key, value]): [string, unknown] => {
      take(key, value);
      return [key, pack(value)];
    });
    try {
      await deviceStore.write(stored.map(([key, value]) => [prefix + key, value]));
      // Told only after the write succeeded, in stored form, which the other tab unpacks itself.
      tellTabs(stored);
      return true;
    } catch (error) {
      logWarn('box', `"${name}" could not be written`, error);
      tellWhenFull(error);
      // Memory is not rolled back: the new value counts here until the app closes, though neither
      // the device nor other tabs have it.
      return false;
    }
  }

  try {
    // Keys lose their prefix: "box/seq/1001" without its first 8 characters is "1001".
    takeStored((await deviceStore.list(prefix)).map(([key, value]) => [key.slice(prefix.length), value]));
  } catch (error) {
    // The box still opens, empty but usable, so callers need not handle a failure.
    logError('box', `"${name}" could not be opened`, error);
  }
  return {
    entries: values,
    get: (key) => values.get(key),
    set: (key, value) => setAll([[key, value]]),
    setAll,
    remove: (key) => setAll([[key, undefined]]),
    // The list of keys is complete before `take` deletes the first one from the same map.
    clear: () => setAll(Array.from(values.keys(), (key) => [key, undefined])),
  };
}
