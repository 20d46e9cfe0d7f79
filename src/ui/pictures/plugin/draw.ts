import { createHash } from 'node:crypto';
import { colours, gradients, isLight } from './colours.ts';
import { emojiAt, type Figure, readFigure } from './figures.ts';
import { drawGround, isShape, RIBBON_BAND } from './grounds.ts';

export interface Sketch {
  box: string;
  body: string;
  /** The size in CSS pixels where the view sets none. */
  width: number;
  height: number;
  /** Drawn in the page, so that it can take the text's colour and move; everything else is an image of its own. */
  inline: boolean;
  mirrored: boolean;
  /** How the picture moves as a whole: the browser does that without drawing it anew. */
  motion?: string;
}

/** How much of its ground's height a figure takes. */
const shares: Record<string, number> = {
  patch: 0.62,
  card: 0.62,
  festive: 0.66,
  room: 0.16,
  frame: 0.3,
  ribbon: 0.42,
  bubble: 0.45,
  pill: 0.62,
};

/** How much of its ground's width words or several figures take at most, where it narrows. */
const widths: Record<string, number> = { hexagon: 0.56, shield: 0.56 };

const short = (value: number) => Math.round(value * 100) / 100;

const place = (figure: Figure, x: number, y: number, height: number, fill: string) => {
  const width = (height * figure.width) / figure.height;
  const body = figure.isEmoji ? figure.body.replace(/emoji:([\w-]+):\d+/, (_, name) => emojiAt(name, height)) : figure.body;
  const drawn = `<svg x="${short(x)}" y="${short(y)}" width="${short(width)}" height="${short(height)}" viewBox="${figure.box}" overflow="visible"${figure.plain ? ` fill="${fill}"` : ''}>${body}</svg>`;
  return { drawn, width };
};

/** Gradients of one drawing must not be taken for those of another in the same page. */
export function withOwnIds(body: string): string {
  if (!body.includes(' id="')) return body;
  const mark = createHash('sha256').update(body).digest('hex').slice(0, 6);
  return body.replace(/ id="([\w-]+)"/g, ` id="$1-${mark}"`).replace(/url\(#([\w-]+)\)/g, `url(#$1-${mark})`);
}

/** On these, things stand as on the service's cards: turned, with a shadow, and in a light as strong as this. */
const lights: Record<string, number> = { card: 0.45, festive: 0.45, patch: 0 };

function lit(drawn: string, x: number, y: number, size: number, light: number): string {
  const [cx, cy] = [short(x), short(y)];
  return (
    (light
      ? `<radialGradient id="l"><stop stop-color="#fff" stop-opacity="${light}"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient><circle cx="${cx}" cy="${cy}" r="${short(size * 0.9)}" fill="url(#l)"/>`
      : '') +
    `<filter id="s" color-interpolation-filters="sRGB"><feDropShadow dx="0" dy="${short(size / 12)}" stdDeviation="${short(size / 24)}" flood-color="#10002a" flood-opacity=".4"/></filter>` +
    `<g filter="url(#s)"><g transform="rotate(-8 ${cx} ${cy})">${drawn}</g></g>`
  );
}

function drawAlone(figure: Figure): Sketch {
  const height = figure.naturalHeight;
  const width = short((height * figure.width) / figure.height);
  const { motion, body } = (!figure.mirrored && figure.whole) || { motion: undefined, body: figure.body };
  const inline = !figure.isEmoji && (figure.plain || figure.moving || !figure.body.includes('fill='));
  return { box: figure.box, body: inline ? withOwnIds(body) : body, width, height, inline, mirrored: figure.mirrored, motion };
}

/**
 * Draws what a row of the picture table says:
 *
 *     lock fill gold                                an icon, its weight and colour; without a colour it takes the text's
 *     emoji crown on violet disc                    a figure on a ground
 *     user with emoji star                          a small figure at the lower corner of another
 *     emoji joystick, emoji headphone on sky card 320x160      several side by side
 *     violet pink room                              a ground alone
 */
export function draw(description: string): Sketch {
  const [, figures = '', groundWords] = /^(.*?)(?: ?\bon ([a-z0-9 ]+))?$/.exec(description) ?? [];
  const [first = '', second = ''] = figures.split(' ');
  const isGround = first in colours || (first in gradients && isShape(second)); // "play" is an icon, too
  const items = isGround ? [] : figures.split(', ').map((item) => item.split(' with ').map(readFigure));

  const only = items.length === 1 && items[0]?.length === 1 ? items[0][0] : undefined;
  if (only && !groundWords) return drawAlone(only);

  const ground = drawGround(groundWords ?? (isGround ? figures : 'nothing'));
  const fill = isLight(ground.colour) || ground.shape === 'nothing' ? (colours.ink ?? '') : '#ffffff';
  const ratios = items.map(([figure]) => (figure ? figure.width / figure.height : 1));
  const gap = 0.25;
  const total = ratios.reduce((sum, ratio) => sum + ratio + gap, -gap);
  const share = groundWords ? (shares[ground.shape] ?? 0.58) : 1;
  const size = Math.min(ground.height * share, (ground.width * (groundWords ? (widths[ground.shape] ?? 0.8) : 1)) / Math.max(total, 0.1));
  let x = (ground.width - total * size) / 2;
  const y = (ground.height * (ground.shape === 'ribbon' ? RIBBON_BAND : 1) - size) / 2;
  const drawn = items.map(([figure, badge]) => {
    if (!figure) return '';
    const main = place(figure, x, y, size, fill);
    const light = lights[ground.shape];
    if (figure.isEmoji && light !== undefined) main.drawn = lit(main.drawn, x + size / 2, y + size / 2, size, light);
    const small = badge ? place(badge, x + main.width - size * 0.34, y + size * 0.58, size * 0.5, fill).drawn : '';
    x += main.width + gap * size;
    return main.drawn + small;
  });
  const inline = ground.moving || items.flat().some((figure) => figure.moving);
  const body = ground.body + drawn.join('');
  return {
    box: `0 0 ${ground.width} ${ground.height}`,
    body: inline ? withOwnIds(body) : body,
    width: ground.width,
    height: ground.height,
    inline,
    mirrored: items.length === 1 && items[0]?.[0]?.mirrored === true,
  };
}
