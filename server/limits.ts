import { Code } from '@connectrpc/connect';
import { refusal } from '#server/refusal';

/** So many keys are remembered; the oldest make way, so that nobody fills the memory with made-up ones. */
const MOST_KEYS = 50_000;

/** Lets something happen so many times within a while, for each key on its own. What weighs more counts more. */
export function createLimit(most: number, minutes: number, now: () => number) {
  const windows = new Map<string, { count: number; end: number }>(); // those that end first stand first
  return {
    count(key: string, weight = 1): void {
      for (const [old, { end }] of windows) {
        if (end > now() && windows.size < MOST_KEYS) break;
        windows.delete(old);
      }
      const window = windows.get(key) ?? { count: 0, end: now() + minutes * 60_000 };
      if (window.count + weight > most)
        throw refusal(Code.ResourceExhausted, 'TOO_MANY_TRIES', 'Too many tries, please wait a few minutes');
      window.count += weight;
      windows.set(key, window);
    },
    forget: (key: string): void => void windows.delete(key),
  };
}

export type Limit = ReturnType<typeof createLimit>;
