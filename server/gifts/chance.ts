import { randomInt } from 'node:crypto';

/** Picks one by luck; none when the chances don't add up to `all`. */
export function pickByChance<T>(items: readonly T[], chanceOf: (item: T) => number, all?: number): T | undefined {
  let left = randomInt(all ?? items.reduce((sum, item) => sum + chanceOf(item), 0));
  for (const item of items) {
    left -= chanceOf(item);
    if (left < 0) return item;
  }
}
