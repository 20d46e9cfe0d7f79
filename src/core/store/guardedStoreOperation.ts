const running = new WeakMap<object, Promise<unknown>>();

/** Runs asynchronous work on one object one after the other. */
export function guardedStoreOperation<T>(owner: object, work: () => T | Promise<T>): Promise<T> {
  const result = (running.get(owner) ?? Promise.resolve()).then(work, work);
  running.set(owner, result);
  return result;
}
