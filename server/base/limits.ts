import { Code } from '@connectrpc/connect';
import { refusal } from '#server/base/refusal';
import type { Service } from './service';

/** So many keys are remembered; the oldest make way, so that nobody fills the memory with made-up ones. */
const MOST_KEYS = 50_000;

/** A rate limit: lets something happen so many times within a while, for each key on its own. What weighs more counts more. */
export function createLimit(most: number, minutes: number, now: () => number) {
  const windows = new Map<string, { count: number; end: number }>(); // those that end first stand first
  /** Counts it, unless it was enough already. */
  function takes(key: string, weight = 1): boolean {
    for (const [old, { end }] of windows) {
      if (end > now() && windows.size < MOST_KEYS) break;
      windows.delete(old);
    }
    const window = windows.get(key) ?? { count: 0, end: now() + minutes * 60_000 };
    if (window.count + weight > most) return false;
    window.count += weight;
    windows.set(key, window);
    return true;
  }
  return {
    takes,
    count(key: string, weight?: number): void {
      if (!takes(key, weight)) throw refusal(Code.ResourceExhausted, 'TOO_MANY_TRIES', 'Too many tries, please wait a few minutes');
    },
    forget: (key: string): void => void windows.delete(key),
  };
}

export type Limit = ReturnType<typeof createLimit>;

/** The same for functions that any area calls: each service has a limit of its own, since tests run several at a time. */
export function limitPerService(most: number, minutes: number) {
  const limits = new WeakMap<Service['database'], Limit>();
  return ({ database, now }: Pick<Service, 'database' | 'now'>): Limit => {
    const limit = limits.get(database) ?? createLimit(most, minutes, now);
    limits.set(database, limit);
    return limit;
  };
}
