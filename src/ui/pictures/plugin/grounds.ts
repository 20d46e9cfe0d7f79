/*
 * Turns a short description into the SVG markup of a ground that a figure can stand on.
 * `drawGround` sorts the words into shape, colours, size and motion, fills gaps with the shape's
 * own size and a default colour, and hands the resulting `Ground` to that shape's `draw` in
 * `grounds`. The draw functions join strings from the small helpers above them and keep no state.
 * Gradient ids such as `g`, `r` and `a` are fixed, so bodies that share one document need their
 * ids made distinct first.
 */
import { colours, glowing, gradients, mix } from './colours.ts';
import { motions } from './figures.ts';

interface Ground {
  width: number;
  height: number;
  /** Upper and lower (or start and end) colour. */
  from: string;
  to: string;
}

/**
 * One decimal is enough for drawing and keeps the markup short: a tile 48 high gets the corner
 * radius 48 * 0.28 = 13.44, written as 13.4.
 */
const round = (value: number) => Math.round(value * 10) / 10;
/**
 * Spreads the stops evenly: two stand at 0 and 1, three at 0, 0.5 and 1. It needs at least two, as
 * a single one would divide 0 by 0. Without a direction the colours run from top to bottom.
 */
const gradient = (id: string, stops: (string | [string, number])[], direction = 'x2="0" y2="1"') =>
  `<linearGradient id="${id}" x1="0" y1="0" ${direction}>${stops
    .map((stop, i) => {
      const [colour, opacity] = Array.isArray(stop) ? stop : [stop, 1];
      return `<stop offset="${round(i / (stops.length - 1))}" stop-color="${colour}"${opacity === 1 ? '' : ` stop-opacity="${opacity}"`}/>`;
    })
    .join('')}</linearGradient>`;
/**
 * The default fill points to the gradient `g`, so a shape that relies on it must put
 * `gradient('g', …)` into the same body.
 */
const box = ({ width, height }: Ground, radius = 0, fill = 'url(#g)', rest = '') =>
  `<rect width="${width}" height="${height}" rx="${radius}" fill="${fill}" ${rest}/>`;
const circle = (x: number, y: number, radius: number, rest: string) =>
  `<circle cx="${round(x)}" cy="${round(y)}" r="${round(radius)}" ${rest}/>`;

/** Light that fades to nothing around a point. */
const glow = (id: string, colour: string, x: number, y: number, radius: number, strength = 0.9) =>
  `<radialGradient id="${id}"><stop stop-color="${colour}" stop-opacity="${strength}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient>${circle(x, y, radius, `fill="url(#${id})"`)}`;

/**
 * Draws wedges from the centre with gaps of the same width: 12 rays take 24 steps of 15° each. At
 * 320x160 the wedges reach 178.9, half the diagonal, but their light has faded to nothing at 80,
 * half the shorter side, so their straight outer ends are never seen.
 */
function rays(width: number, height: number, count: number, colour: string, strength: number) {
  const reach = Math.hypot(width, height) / 2;
  const point = (turn: number) => `${round(width / 2 + reach * Math.cos(turn))} ${round(height / 2 + reach * Math.sin(turn))}`;
  const step = Math.PI / count;
  const path = Array.from({ length: count }, (_, i) => `M${width / 2} ${height / 2}L${point(2 * i * step)}L${point((2 * i + 1) * step)}Z`);
  return `<radialGradient id="r" gradientUnits="userSpaceOnUse" cx="${width / 2}" cy="${height / 2}" r="${round(Math.min(width, height) / 2)}"><stop stop-color="${colour}" stop-opacity="${strength}"/><stop offset="1" stop-color="${colour}" stop-opacity="0"/></radialGradient><path d="${path.join('')}" fill="url(#r)"/>`;
}

const stars = (width: number, height: number, colour = '#fff', opacity = 0.7) =>
  [
    [0.12, 0.22, 3],
    [0.86, 0.16, 4],
    [0.74, 0.78, 2.4],
    [0.2, 0.8, 2],
    [0.93, 0.58, 2],
    [0.06, 0.55, 1.6],
  ]
    .map(([x = 0, y = 0, size = 0]) => {
      // Sizes are meant for a shorter side of 90 and grow with it: at 96x96 a size of 3 gives r =
      // 3.2, and the star's tips lie 2r = 6.4 from its middle.
      const r = round((size * Math.min(width, height)) / 90);
      const [cx, cy] = [round(x * width), round(y * height)];
      // Four curves go from tip to tip, each with its control point in the star's middle, which
      // pulls the sides inwards and leaves sharp points.
      return `<path d="M${cx} ${round(cy - 2 * r)}Q${cx} ${cy} ${round(cx + 2 * r)} ${cy}Q${cx} ${cy} ${cx} ${round(cy + 2 * r)}Q${cx} ${cy} ${round(cx - 2 * r)} ${cy}Q${cx} ${cy} ${cx} ${round(cy - 2 * r)}Z" fill="${colour}" opacity="${opacity}"/>`;
    })
    .join('');

/** How much of a ribbon's height its band takes */
export const RIBBON_BAND = 0.82;

const across = 'x2="1" y2=".6"';

/** Everything that a figure can stand on. All fill their box; those for whole panels are clipped by the view that shows them. */
const grounds: Record<string, { size: [number, number]; draw: (ground: Ground) => string }> = {
  // Behind one icon
  disc: { size: [48, 48], draw: (g) => gradient('g', [g.from, g.to]) + circle(g.width / 2, g.height / 2, g.width / 2, 'fill="url(#g)"') },
  tile: { size: [48, 48], draw: (g) => gradient('g', [g.from, g.to]) + box(g, round(g.height * 0.28)) },
  pill: { size: [96, 32], draw: (g) => gradient('g', [g.from, g.to], across) + box(g, g.height / 2) },
  hexagon: {
    size: [48, 48],
    // The outline straddles the path, so the path keeps a distance from the edge: at 48 the top
    // corner is at 2.88 and half the stroke takes 1.44 of that.
    draw: ({ width: w, height: h, from, to }) =>
      `${gradient('g', [from, to])}<path d="M${w / 2} ${h * 0.06}L${w * 0.9} ${h * 0.28}V${h * 0.72}L${w / 2} ${h * 0.94}L${w * 0.1} ${h * 0.72}V${h * 0.28}Z" fill="url(#g)" stroke="${mix(from, '#ffffff', 0.55)}" stroke-width="${w * 0.06}" stroke-linejoin="round"/>`,
  },
  shield: {
    size: [48, 48],
    draw: ({ width: w, height: h, from, to }) =>
      `${gradient('g', [from, to])}<path d="M${w / 2} ${h * 0.06}L${w * 0.9} ${h * 0.2}V${h * 0.52}C${w * 0.9} ${h * 0.76} ${w * 0.66} ${h * 0.9} ${w / 2} ${h * 0.95}C${w * 0.34} ${h * 0.9} ${w * 0.1} ${h * 0.76} ${w * 0.1} ${h * 0.52}V${h * 0.2}Z" fill="url(#g)" stroke="${mix(from, '#ffffff', 0.55)}" stroke-width="${w * 0.06}" stroke-linejoin="round"/>`,
  },
  // A band for words, its ends folded behind it
  ribbon: {
    size: [120, 36],
    draw: ({ width: w, height: h, from, to }) => {
      // At 36 high, the ends reach in to 18 while the band starts at 10.8 and is 29.5 high, so it
      // overlaps each end by 7.2 and leaves their lower part in view.
      const [fold, inner, lower] = [round(h * 0.3), round(h * 0.5), round(h * RIBBON_BAND)];
      // One tail with a notch, and under the band a darker triangle that looks like the fold. Only
      // the left end is described; the matrix below turns x into w - x for the right one.
      const end = (colour: string) =>
        `<path d="M0 ${round(h * 0.2)}H${inner}V${h}H0L${round(h * 0.18)} ${round(h * 0.6)}Z" fill="${mix(colour, '#000000', 0.25)}"/>` +
        `<path d="M${fold} ${lower}H${inner}V${h}Z" fill="${mix(colour, '#000000', 0.5)}"/>`;
      const band = `<rect x="${fold}" width="${round(w - 2 * fold)}" height="${lower}" rx="${round(h * 0.04)}" fill="url(#g)"/>`;
      // The band comes last because later shapes cover earlier ones. Its gradient runs sideways,
      // so each side of it matches the end in the same colour.
      return `${gradient('g', [from, to], 'x2="1" y2="0"')}${end(from)}<g transform="matrix(-1 0 0 1 ${w} 0)">${end(to)}</g>${band}`;
    },
  },
  // A soft patch behind the picture of an empty or failed state
  patch: {
    size: [96, 96],
    draw: ({ width: w, height: h, from, to }) =>
      `${gradient('g', [from, to])}<path d="M${w * 0.5} ${h * 0.08}C${w * 0.74} ${h * 0.04} ${w * 0.95} ${h * 0.24} ${w * 0.93} ${h * 0.5}C${w * 0.92} ${h * 0.76} ${w * 0.74} ${h * 0.94} ${w * 0.48} ${h * 0.92}C${w * 0.22} ${h * 0.91} ${w * 0.05} ${h * 0.74} ${w * 0.07} ${h * 0.48}C${w * 0.08} ${h * 0.25} ${w * 0.26} ${h * 0.12} ${w * 0.5} ${h * 0.08}Z" fill="url(#g)"/>${circle(w * 0.9, h * 0.12, w * 0.035, `fill="${to}"`)}${circle(w * 0.1, h * 0.86, w * 0.025, `fill="${to}"`)}`,
  },
  // An avatar's frame, open in the middle
  frame: {
    size: [96, 96],
    // Radius and stroke follow the shorter side, and the outer edge lies at 0.45 + 0.035 = 0.485
    // of it, just inside the box.
    draw: ({ width: w, height: h, from, to }) =>
      `${gradient('g', [from, to])}${circle(w / 2, h / 2, Math.min(w, h) * 0.45, `fill="none" stroke="url(#g)" stroke-width="${round(Math.min(w, h) * 0.07)}"`)}`,
  },
  // Panels, banners and the tops of dialogs
  card: {
    size: [320, 160],
    draw: (g) =>
      `${gradient('g', [g.from, g.to], across)}${box(g)}${circle(g.width * 0.92, g.height * 0.1, g.height * 0.55, 'fill="#fff" opacity=".1"')}${circle(g.width * 0.06, g.height, g.height * 0.4, 'fill="#fff" opacity=".08"')}`,
  },
  festive: {
    size: [320, 160],
    draw: (g) =>
      `${gradient('g', [g.from, g.to], across)}${box(g)}${rays(g.width, g.height, 12, '#ffffff', 0.35)}${stars(g.width, g.height, '#fff', 0.25)}`, // words stand on it
  },
  // Dark and glowing, as rooms are
  room: {
    size: [375, 812],
    draw: (g) => {
      // Measured by the longer side, so that the lights also fill a tall screen: 812 gives the
      // first two a radius of 341. Each needs its own id, or all would take the colour of the
      // first.
      const reach = Math.max(g.width, g.height);
      const lights = [
        glow('a', glowing(g.from), g.width * 0.1, g.height * 0.1, reach * 0.42, 0.5),
        glow('b', glowing(g.to), g.width, g.height * 0.55, reach * 0.42, 0.45),
        glow('c', glowing(g.from), g.width * 0.2, g.height, reach * 0.3, 0.25),
      ];
      return box(g, 0, mix('#15122b', g.to, 0.06)) + lights.join('');
    },
  },
  bubble: {
    size: [120, 56],
    // The tail starts at 84% of the height and the body ends at 85%, so no gap shows between them.
    // The tail has one flat mixed colour, since the gradient would run anew within its small box.
    draw: (g) =>
      `${gradient('g', [g.from, g.to], across)}<rect width="${g.width}" height="${round(g.height * 0.85)}" rx="${round(g.height * 0.25)}" fill="url(#g)"/><path d="M${g.width * 0.5 - g.height * 0.13} ${g.height * 0.84}L${g.width * 0.5} ${g.height}L${g.width * 0.5 + g.height * 0.13} ${g.height * 0.84}Z" fill="${mix(g.from, g.to, 0.6)}"/>`,
  },
  // Light on its own
  rays: { size: [160, 160], draw: (g) => rays(g.width, g.height, 12, g.from, 0.9) },
  glow: { size: [96, 96], draw: (g) => glow('a', g.from, g.width / 2, g.height / 2, Math.min(g.width, g.height) / 2) },
  stars: { size: [96, 96], draw: (g) => stars(g.width, g.height, g.from) },
  // From one colour to the other, or to nothing
  fade: {
    size: [375, 88],
    // A colour longer than the seven characters of `#rrggbb` makes its end fully transparent,
    // whatever alpha it names.
    draw: (g) =>
      gradient('g', [
        [g.from, g.from.length > 7 ? 0 : 1],
        [g.to, g.to.length > 7 ? 0 : 1],
      ]) + box(g),
  },
  // Grey shapes where rows will be once they have loaded
  rows: {
    size: [375, 560],
    // Only whole rows of 72 are drawn: 560 holds seven and leaves 56 empty at the bottom.
    draw: (g) =>
      Array.from({ length: Math.floor(g.height / 72) }, (_, i) => {
        const y = i * 72;
        // Bars start 12 after the circle, which ends at 64, and a full one would stop 16 before
        // the right edge: at 375 wide, 0.4 of 283 gives 113.2.
        const bar = (top: number, width: number) =>
          `<rect x="76" y="${y + top}" width="${round((g.width - 92) * width)}" height="12" rx="6" fill="${g.from}"/>`;
        return circle(40, y + 36, 24, `fill="${g.from}"`) + bar(18, 0.4) + bar(42, 0.75);
      }).join(''),
  },
  nothing: { size: [48, 48], draw: () => '' },
};

export const isShape = (word: string): boolean => word in grounds;

/** Those that have no name in common with a colour. */
const { gold, ...named } = gradients;
const isNamed = (word: string): word is keyof typeof named => word in named;

/** `violet pink card 320x160` or `party card`: one or two colours or a gradient, the shape and, where it matters, the size. */
export function drawGround(description: string) {
  const words = description.split(' ');
  const shape = words.find(isShape) ?? 'disc';
  // Colours count in the order they are written, and those after the second are dropped. A
  // gradient's name stands for its own colours, which are stored without `#`; words that are no
  // colour add nothing.
  const [from, to] = words.flatMap((word) => (isNamed(word) ? named[word].map((colour) => `#${colour}`) : (colours[word] ?? [])));
  const [width, height] =
    words
      .find((word) => /^\d+x\d+$/.test(word))
      ?.split('x')
      .map(Number) ?? [];
  // A misspelt word stops the drawing here instead of silently falling back to the disc, the
  // default colour or the usual size.
  const unknown = words.filter(
    (word) => !(isShape(word) || word in colours || isNamed(word) || motions.includes(word) || /^\d+x\d+$/.test(word)),
  );
  if (unknown.length) throw new Error(`"${unknown}" is no colour, shape, size or motion`);
  const kind = grounds[shape] as (typeof grounds)[string];
  // With a single colour, `to` is that colour and `from` a version mixed with white. One longer
  // than `#rrggbb` is used for both ends unmixed.
  const first = from ?? '#eef1f7';
  // One colour alone gets a slight light from above.
  const ground: Ground = {
    width: width ?? kind.size[0],
    height: height ?? kind.size[1],
    from: to || first.length > 7 ? first : mix(first, '#ffffff', 0.16),
    to: to ?? first,
  };
  const motion = words.find((word) => motions.includes(word));
  const body = kind.draw(ground);
  return {
    ...ground,
    shape,
    colour: to ?? first,
    moving: motion !== undefined,
    body: motion ? `<g class="motion-${motion}">${body}</g>` : body,
  };
}
