import { readFileSync } from 'node:fs';

const theme = readFileSync(new URL('../../theme.css', import.meta.url), 'utf8');
const role = (name: string) => new RegExp(`--color-${name}: (#[0-9a-f]{6})`).exec(theme)?.[1] ?? '';

/** The theme's colours by role, and the few more that only pictures need. */
export const colours: Readonly<Record<string, string>> = {
  ink: role('ink'),
  white: role('white'),
  black: role('black'),
  accent: role('accent'),
  gold: role('gold'),
  danger: role('danger'),
  blue: role('link'),
  violet: role('violet'),
  pink: role('pink'),
  sky: '#5ac8fa',
  cyan: '#23d9d0',
  lime: '#a6e34b',
  orange: '#ff7a2f',
  silver: '#b9c7dc',
  bronze: '#d9935b',
  brown: '#6b3f1d',
  quiet: '#8e96a3',
  pale: '#eef1f7',
  /** Pale on white, a glow on dark */
  mint: '#19e59d2b',
  night: '#1a1530',
  glass: '#ffffff2e',
  clear: '#ffffff00',
  facebook: '#1877f2',
  whatsapp: '#25d366',
  youtube: '#ff0033',
  telegram: '#26a5e4',
};

type Gradient = readonly [from: string, to: string];

function gradient(name: string): Gradient {
  const [, from = '', to = ''] = new RegExp(`gradient-${name}: linear-gradient\\(135deg, #(\\w{6}), #(\\w{6})\\)`).exec(theme) ?? [];
  return [from.toUpperCase(), to.toUpperCase()];
}

/** The theme's gradients, such as "FF3C8C" and "7A5CFF". Their colours are neighbours: others turn grey where they meet. */
export const gradients = {
  brand: gradient('brand'),
  play: gradient('play'),
  party: gradient('party'),
  warm: gradient('warm'),
  gold: gradient('gold'),
  deep: gradient('deep'),
};

/** In the dark, orange light turns brown. Its neighbour pink glows. */
export const glowing = (colour: string): string =>
  colour.replace(/^(#?..)(..)(..)$/, (_, red, green, blue) => (red.slice(-2) > green && green > blue ? red + blue + green : colour));

const channels = (colour: string) => [1, 3, 5].map((at) => Number.parseInt(colour.slice(at, at + 2), 16));

/** `share` of the second colour in the first. */
export function mix(colour: string, other: string, share: number): string {
  const to = channels(other);
  const mixed = channels(colour).map((value, i) => Math.round(value + ((to[i] ?? 0) - value) * share));
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}${colour.slice(7)}`;
}

/** Whether ink reads better than white on this colour; or whether it is lighter than another limit, up to 255. */
export function isLight(colour: string, limit = 205): boolean {
  const [red = 0, green = 0, blue = 0] = channels(colour);
  return red * 0.3 + green * 0.59 + blue * 0.11 > limit && colour.length === 7;
}
