import { glowing, isLight } from '#ui/pictures/plugin/colours';
import { write } from './letters';

/** Two colours, such as "9770FF" */
export type Colours = readonly [string, string];

/** The shapes of cards, in pixels. */
const sizes = {
  wide: [700, 260],
  tall: [390, 844],
  square: [200, 200],
  poster: [600, 720],
  frame: [744, 202],
  paper: [390, 844],
  screen: [390, 760],
} as const;
export type CardShape = keyof typeof sizes;
export const isCardShape = (name: string): name is CardShape => Object.hasOwn(sizes, name);

const headOf = (shape: CardShape): string => {
  const [width, height] = sizes[shape];
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">`;
};
const iconAt = (body: string, size: number, x: number, y: number, opacity: number): string =>
  `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 32 32" opacity="${opacity}">${body}</svg>`;

/** The icon here and there, so faint that a text is easily read over it. */
function drawPaper(body: string, [from, to]: Colours): string {
  const [width, height] = sizes.paper;
  const places = [
    [40, 90, 60],
    [250, 190, 90],
    [70, 330, 110],
    [270, 440, 50],
    [170, 560, 130],
    [20, 700, 80],
    [290, 740, 70],
  ] as const;
  const icons = places.map(([x, y, size]) => iconAt(body, size, x, y, 0.09)).join('');
  return (
    `${headOf('paper')}<linearGradient id="paper" x2="0" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#paper)"/>${icons}</svg>`
  );
}

/** Above this, a light outshines the white and golden words of a room. */
const BRIGHT = 150;

/** Two lights in the dark. */
function drawTall(body: string, [from, to]: Colours): string {
  const [width, height] = sizes.tall;
  const glow = (id: string, colour: string) =>
    `<radialGradient id="${id}"><stop stop-color="#${colour}" stop-opacity="${isLight(`#${colour}`, BRIGHT) ? 0.5 : 0.68}"/><stop offset="1" stop-color="#${colour}" stop-opacity="0"/></radialGradient>`;
  return (
    `${headOf('tall')}${glow('top', glowing(from))}${glow('bottom', glowing(to))}<rect width="${width}" height="${height}" fill="#17152b"/>` +
    `<circle cx="70" cy="140" r="330" fill="url(#top)"/><circle cx="350" cy="640" r="380" fill="url(#bottom)"/>${iconAt(body, 230, 205, 590, 0.1)}</svg>`
  );
}

function drawFrame(body: string, [from, to]: Colours): string {
  return (
    // Rooms in a list are not all of one height.
    `${headOf('frame').replace('>', ' preserveAspectRatio="none">')}<linearGradient id="edge"><stop stop-color="#${from}"/><stop offset=".5" stop-color="#${to}"/><stop offset="1" stop-color="#${from}"/></linearGradient>` +
    `<rect x="14" y="12" width="716" height="178" rx="32" fill="none" stroke="url(#edge)" stroke-width="6"/>${iconAt(body, 40, 352, 0, 1)}</svg>`
  );
}

interface Spot {
  /** The middle of the thing, and how large it is. */
  x: number;
  y: number;
  size: number;
}

const placed = (body: string, { x, y, size }: Spot, turn: number) =>
  `<g transform="rotate(${turn} ${x} ${y})"><svg x="${x - size / 2}" y="${y - size / 2}" width="${size}" height="${size}" viewBox="0 0 32 32">${body}</svg></g>`;

/** A thing in its own light: turned a little, with a shadow, and twice more far behind, cut by the edges. */
function drawThing(body: string, [width, height]: readonly [number, number], spot: Spot): string {
  const { x, y, size } = spot;
  const unit = size / 120;
  const away = x > width / 2 + 1 ? -1 : 1; // from the words, if there are any
  const [near, far] = [
    { x: x + away * size * 0.68, y: y - size * 0.42, size: size * 0.38 },
    { x: x - away * size * 0.7, y: y + size * 0.36, size: size * 0.31 },
  ];
  return (
    `<radialGradient id="light" gradientUnits="userSpaceOnUse" cx="${x}" cy="${y}" r="${size * 0.78}"><stop stop-color="#fff" stop-opacity=".5"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></radialGradient>` +
    `<filter id="far" color-interpolation-filters="sRGB"><feGaussianBlur stdDeviation="${2 * unit}"/></filter>` +
    `<filter id="shadow" color-interpolation-filters="sRGB"><feDropShadow dx="0" dy="${10 * unit}" stdDeviation="${5 * unit}" flood-color="#10002a" flood-opacity=".4"/></filter>` +
    `<rect width="${width}" height="${height}" fill="url(#light)"/>` +
    `<g filter="url(#far)" opacity=".4">${placed(body, near, 14)}</g><g filter="url(#far)" opacity=".35">${placed(body, far, -20)}</g>` +
    `<g filter="url(#shadow)">${placed(body, spot, -8)}</g>`
  );
}

/** Where the thing stands, and the words if there are any. */
function layOut(shape: 'wide' | 'square' | 'poster' | 'screen', title: string): { spot: Spot; words: string } {
  const [width, height] = sizes[shape];
  if (shape === 'square') return { spot: { x: width / 2, y: height * 0.45, size: width * 0.68 }, words: '' };
  if (shape === 'wide') {
    // Beside words that run from right to left, the picture stands on the left.
    const isMirrored = /^\P{L}*\p{Script=Arabic}/u.test(title);
    const x = width * (isMirrored ? 0.2 : 0.8);
    const words = write(title, { x: isMirrored ? width - 40 : 40, y: height / 2 + 14, size: 38, isMirrored });
    return { spot: { x, y: height / 2, size: height * 0.9 }, words };
  }
  const words = write(title, { x: width / 2, y: height - 110, size: shape === 'screen' ? 28 : 38, isCentred: true });
  return { spot: { x: width / 2, y: height * (shape === 'poster' ? 0.4 : 0.42), size: width * 0.66 }, words };
}

/** An icon on a card of two colours, perhaps with a word or two. */
export function drawCard(body: string, shape: CardShape, colours: Colours, title: string): string {
  if (shape === 'paper') return drawPaper(body, colours);
  if (shape === 'tall') return drawTall(body, colours);
  if (shape === 'frame') return drawFrame(body, colours);
  const [from, to] = colours;
  const [width, height] = sizes[shape];
  const { spot, words } = layOut(shape, title);
  return (
    `${headOf(shape)}<linearGradient id="card" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#card)"/>${drawThing(body, sizes[shape], spot)}${words}</svg>`
  );
}

/** In a badge. Letters of some scripts are as wide as two Latin ones, others stand on top of their neighbours. */
function widthOf(letter: string): number {
  if (/\p{M}/u.test(letter)) return 0;
  if (/\p{Script=Han}/u.test(letter)) return 35;
  return /\p{Lu}|\p{Script=Cyrillic}/u.test(letter) ? 24 : 20;
}

/** A small label with an icon and a word. */
export function drawBadge(body: string, [from, to]: Colours, title: string): string {
  const word = Array.from(title).reduce((sum, letter) => sum + widthOf(letter), 0);
  const width = 60 + word + 22;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} 64" width="${width}" height="64">` +
    `<linearGradient id="badge"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="64" rx="32" fill="url(#badge)"/><svg x="14" y="12" width="40" height="40" viewBox="0 0 32 32">${body}</svg>` +
    `${write(title, { x: 60 + word / 2, y: 44, size: 34, isCentred: true })}</svg>`
  );
}
