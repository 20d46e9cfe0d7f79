import { Code } from '@connectrpc/connect';
import { refusal } from '#server/refusal';

/** Lets something happen so many times within a while, for each key on its own. */
export function createLimit(most: number, minutes: number, now: () => number) {
  const windows = new Map<string, { count: number; end: number }>();
  return {
    count(key: string): void {
      if (windows.size > 10_000) for (const [old, { end }] of windows) if (end <= now()) windows.delete(old);
      const known = windows.get(key);
      const window = known && known.end > now() ? known : { count: 0, end: now() + minutes * 60_000 };
      if (window.count >= most) throw refusal(Code.ResourceExhausted, 'TOO_MANY_TRIES', 'Too many tries, please wait a few minutes');
      window.count++;
      windows.set(key, window);
    },
    forget: (key: string): void => void windows.delete(key),
  };
}

export type Limit = ReturnType<typeof createLimit>;
