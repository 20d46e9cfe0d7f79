import type { Service } from './service';

const SILENCE_MS = 10_000;

/** Tells of an error where it happened; of each place once in a while, or one caller could fill the disk with lines. */
export type TellFailure = (place: string, error: unknown) => void;

export function createFailureLog(log: (line: string) => void): TellFailure {
  const silentUntil = new Map<string, number>();
  return (place, error) => {
    if ((silentUntil.get(place) ?? 0) > Date.now()) return;
    silentUntil.set(place, Date.now() + SILENCE_MS);
    log(`${place} failed: ${error instanceof Error ? error.stack : error}`);
  };
}

const tellers = new WeakMap<Service['log'], TellFailure>();

/** For duties that go through many: does the work for each row, all of it or nothing, and one that fails holds up no other. */
export function each<Row>({ database, log }: Pick<Service, 'database' | 'log'>, rows: Iterable<Row>, work: (row: Row) => unknown): void {
  for (const row of rows) {
    try {
      database.transaction(() => work(row));
    } catch (error) {
      const tellFailure = tellers.get(log) ?? createFailureLog(log);
      tellers.set(log, tellFailure);
      tellFailure(work.name || 'One of many', error);
    }
  }
}
