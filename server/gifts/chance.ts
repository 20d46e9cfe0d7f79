import { randomInt } from 'node:crypto';
import { HIGHEST_WIN } from './lists';

export const DRAWS = 10_000;

/** So many times its price a gift gives back, and how often in 10,000 gifts. Three quarters of all coins come back. */
export const wins = [
  { times: HIGHEST_WIN, chances: 2 },
  { times: 50, chances: 20 },
  { times: 10, chances: 100 },
  { times: 5, chances: 300 },
  { times: 2, chances: 800 },
  { times: 1, chances: 1500 },
] as const;

/** The same for a fortune cookie: what comes back must stay well below the price, for all that is given counts as wealth. */
export const fortunes = [
  { times: 2, chances: 1500, level: 1 },
  { times: 5, chances: 400, level: 2 },
  { times: 30, chances: 80, level: 3 },
] as const;

/** Picks one by luck; none when the chances don't add up to `all`. */
export function pickByChance<T>(items: readonly T[], chanceOf: (item: T) => number, all?: number): T | undefined {
  let left = randomInt(all ?? items.reduce((sum, item) => sum + chanceOf(item), 0));
  for (const item of items) {
    left -= chanceOf(item);
    if (left < 0) return item;
  }
}
