/*
 * Carries database requests to an engine and brings back its answers. In the worker host, each
 * request gets a number, and its promise waits in a map until the reply with that number settles
 * it; log lines and storage troubles come over the same channel unasked. Under `SSR` the engine
 * runs in this thread instead.
 */
import { effect } from '@preact/signals';
import { acceptLogLine } from '#core/log';
import { storageTrouble } from '#core/store/trouble';
import { isForeground } from '#platform/foreground';
import type { Outcome, Statement } from './connection';
import { DatabaseError } from './failure';
import type { DatabaseReply, DatabaseRequest } from './worker';

/** Where the statements run: beside the app in a worker, in tests in the same thread and in memory. */
export interface DatabaseHost {
  execute(file: string, statements: readonly Statement[]): Promise<Outcome[]>;
  remove(file: string): Promise<void>;
}

function createWorkerHost(): DatabaseHost {
  const waiting = new Map<number, { resolve(outcomes: Outcome[]): void; reject(error: DatabaseError): void }>();
  let worker: Worker | undefined;
  let lastId = 0;

  function start() {
    const started = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name: 'database' });
    started.onmessage = ({ data }: MessageEvent<DatabaseReply>) => {
      if ('line' in data) return acceptLogLine(data.line);
      if ('trouble' in data) {
        storageTrouble.value = data.trouble;
        return;
      }
      const request = waiting.get(data.id);
      waiting.delete(data.id);
      if ('outcomes' in data) request?.resolve(data.outcomes);
      else request?.reject(new DatabaseError(data.failure.message, data.failure.trouble));
    };
    // A worker that could not load, or broke down: what runs ends with an error, and the next request starts another.
    started.onerror = (event) => {
      started.terminate();
      worker = undefined;
      for (const { reject } of waiting.values()) reject(new DatabaseError(event.message || 'the database could not be started'));
      waiting.clear();
    };
    // Arrives before the first request, as `ask` posts its own message after `start` has returned.
    started.postMessage({ inSight: isForeground.peek() });
    return started;
  }
  effect(() => worker?.postMessage({ inSight: isForeground.value }));

  const ask = (file: string, statements?: readonly Statement[]) =>
    new Promise<Outcome[]>((resolve, reject) => {
      worker ??= start();
      const request: DatabaseRequest = { id: ++lastId, file, statements };
      // Should posting throw, the promise rejects and nothing is left in `waiting`. A reply can't
      // overtake the next line, since messages arrive in a later task.
      worker.postMessage(request);
      waiting.set(request.id, { resolve, reject });
    });
  return {
    execute: ask,
    // A request without statements is one to remove the file.
    remove: async (file) => void (await ask(file)),
  };
}

function createLocalHost(): DatabaseHost {
  let engine: Promise<DatabaseHost> | undefined;
  const start = () => {
    // Keeps the promise, not the engine, so that calls made during the import share one engine and
    // its files.
    engine ??= import('./memoryEngine').then(({ startMemoryEngine }) => startMemoryEngine());
    return engine;
  };
  return {
    execute: async (file, statements) => (await start()).execute(file, statements),
    remove: async (file) => (await start()).remove(file),
  };
}

export const databaseHost: DatabaseHost = import.meta.env.SSR ? createLocalHost() : createWorkerHost();
