const units = [
  [1e12, 'T'],
  [1e9, 'G'],
  [1e6, 'M'],
  [1e3, 'K'],
] as const;

/** A count that may be large, in a word: 1.5K, 12.3M. */
export function formatCompactNumber(value: number | bigint): string {
  const number = Number(value);
  if (number < 1) return '0';
  // What is rounded up to 1000K is 1M.
  const [size, suffix] = units.find(([unit]) => unit * 0.99995 <= number) ?? [1, ''];
  return `${(number / size).toFixed(1).replace(/\.0$/, '')}${suffix}`;
}

/** Points that people were given: 9999, 12.34k, 2.5m. Cut, so that nobody seems to have more than they do. */
export function formatCharm(value: number | bigint): string {
  const number = Number(value);
  if (number < 10_000) return String(number);
  const [size, suffix] = number < 1e6 ? [1e3, 'k'] : [1e6, 'm'];
  const short = Math.floor(number / (size / 100)) / 100;
  return `${Number.isInteger(short) ? short.toFixed(1) : short}${suffix}`;
}

/** What somebody gave to a team: 999, 1.50k, 1.23M. */
export function formatPkPoints(points: number): string {
  if (points < 1000) return String(points);
  return points < 1e6 ? `${(points / 1e3).toFixed(2)}k` : `${(points / 1e6).toFixed(2)}M`;
}

/** The count under a post: nothing for none, then 999, 1.0k, 2.5m. Never more than there is. */
export function formatFeedCount(value: number | bigint): string {
  const number = Number(value);
  if (number < 1) return '';
  if (number < 1000) return String(number);
  const [size, suffix] = number < 1e6 ? [1e3, 'k'] : [1e6, 'm'];
  return `${(Math.floor(number / (size / 10)) / 10).toFixed(1)}${suffix}`;
}

/** Made with the first number: the browser's knowledge of numbers and times takes long to load, and the start doesn't need it. */
let grouped: Intl.NumberFormat | undefined;
/** Whole coins: 12,500 */
export function formatCoins(value: number | bigint): string {
  grouped ??= new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 });
  return grouped.format(value);
}

/** A count in a narrow place: 999, 1.9k, 25.5M. Cut, so that nothing seems full before it is. */
export function formatShort(value: number): string {
  if (value < 1000) return String(value);
  const [size, suffix] = value < 1e6 ? [1e3, 'k'] : [1e6, 'M'];
  return `${Math.floor(value / (size / 10)) / 10}${suffix}`;
}
