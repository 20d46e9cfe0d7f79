import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { colours } from './colours.ts';
import { emojiNames } from './emojis.ts';
import { readPoppins } from './poppins.ts';

const require = createRequire(import.meta.url);
const iconFolder = join(dirname(require.resolve('@phosphor-icons/core')), '../assets');
const emojis = new Set(emojiNames());
const ownFolder = join(import.meta.dirname, '../own');
const font = readPoppins(700);

const weights = ['thin', 'light', 'bold', 'fill', 'duotone'];
const wholeMotions = ['spinning', 'turning', 'pulsing', 'bouncing', 'floating', 'swinging', 'blinking', 'sliding', 'popping'];
/** Move each piece of a drawing by itself. */
const pieceMotions = ['waving', 'hopping', 'rippling', 'raining', 'bursting', 'rising'];
export const motions = [...wholeMotions, ...pieceMotions];

/** One drawn thing. A plain one has no colours of its own and takes those of its surroundings. */
export interface Figure {
  box: string;
  width: number;
  height: number;
  /** How high it stands, in CSS pixels, where nothing else says so. */
  naturalHeight: number;
  body: string;
  /** A motion of all of it, and the drawing without it. */
  whole?: { motion: string; body: string };
  plain: boolean;
  isEmoji: boolean;
  moving: boolean;
  mirrored: boolean;
}

/** Icons that point along the reading direction, and so turn around with it. */
const directed = /^(?!arrows-).*-(left|right)\b|^(paper-plane-tilt|sign-(in|out)|share-fat|list\b|playlist|queue|arrow-square-out)/;

function readIcon(icon: string, weight: string | undefined) {
  const file = join(iconFolder, weight ?? 'regular', `${icon}${weight ? `-${weight}` : ''}.svg`);
  return { box: '0 0 256 256', body: readFileSync(file, 'utf8').replace(/^<svg[^>]*>|<\/svg>\s*$/g, '') };
}

/** Emojis come as pixels, for phones with three to a point. */
const SHARPNESS = 3;
/** Views show an emoji without a ground up to so many CSS pixels large. */
const ALONE = 72;
const LARGEST = 600;
export function emojiAt(name: string, size: number): string {
  if (!emojis.has(name)) throw new Error(`no emoji "${name}"`);
  return `emoji:${name}:${Math.min(Math.ceil((size * SHARPNESS) / 24) * 24, LARGEST)}`; // a few sizes serve many places
}

/** An own drawing may hold emojis: `<image href="emoji:crown" x="8" y="8" width="24" height="24"/>` */
const withEmojis = (text: string) =>
  text.replace(/emoji:([\w-]+)(".*? width="(\d+))/g, (_, name, rest, width) => emojiAt(name, Number(width)) + rest);

function readOwn(name: string) {
  const text = withEmojis(readFileSync(join(ownFolder, `${name}.svg`), 'utf8'));
  return {
    box: /viewBox="([^"]+)"/.exec(text)?.[1] ?? '',
    body: text.replace(/^[\s\S]*?<svg[^>]*>|<\/svg>\s*$/g, '').replace(/\n\s*/g, ''),
  };
}

/** Letters as outlines, so that they look the same everywhere and need no font. */
function writeWord(text: string) {
  const path = font.getPath(text, 0, 0, 100, { kerning: true });
  const { x1, x2 } = path.getBoundingBox();
  return { box: `${x1.toFixed(1)} -74 ${(x2 - x1).toFixed(1)} 78`, body: `<path d="${path.toPathData(1)}"/>` };
}

/**
 * `lock fill gold`, `emoji crown`, `own logo`, `word "VS" white`; each may end with how it moves (`spinning`).
 * `fixed` keeps an arrow's direction where the view itself chooses between left and right. A colour is one of the theme's roles or of `colours.ts`.
 */
export function readFigure(description: string): Figure {
  const [, text] = /^word "([^"]+)"/.exec(description) ?? [];
  const [first = '', ...words] = (text ? description.replace(`"${text}"`, '') : description).split(/\s+/);
  const kind = ['emoji', 'own', 'word'].includes(first) ? first : 'icon';
  const name = kind === 'icon' || kind === 'word' ? first : (words.shift() ?? '');
  const colour = words.find((word) => word in colours);
  const weight = words.find((word) => weights.includes(word));
  const motion = words.find((word) => motions.includes(word));
  const unknown = words.filter((word) => ![colour, weight, motion, 'fixed', ''].includes(word));
  if (unknown.length) throw new Error(`"${unknown}" is no colour, weight or motion`);

  let drawn: { box: string; body: string };
  if (kind === 'own') drawn = readOwn(name);
  else if (kind === 'word') drawn = writeWord(text ?? '');
  else if (kind === 'icon') drawn = readIcon(name, weight);
  else drawn = { box: '0 0 32 32', body: `<image href="${emojiAt(name, ALONE)}" width="32" height="32"/>` };
  const [, , width = 0, height = 0] = drawn.box.split(' ').map(Number);
  const moving = motion ? `<g class="motion-${motion}">${drawn.body}</g>` : drawn.body;
  const coloured = (body: string) => (colour ? `<g fill="${colours[colour]}">${body}</g>` : body);
  return {
    box: drawn.box,
    width,
    height,
    naturalHeight: kind === 'own' ? height : kind === 'word' ? 20 : 24,
    body: coloured(moving),
    whole: motion && wholeMotions.includes(motion) ? { motion, body: coloured(drawn.body) } : undefined,
    plain: !colour && !/fill="(#|url)|<image/.test(drawn.body),
    isEmoji: kind === 'emoji',
    moving: motion !== undefined || drawn.body.includes('motion-'),
    mirrored: kind === 'icon' && directed.test(name) && !words.includes('fixed'),
  };
}
