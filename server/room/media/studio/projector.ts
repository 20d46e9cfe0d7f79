import { fixed, image, moving, numbered, picture } from '#server/pictures/lottie';
import { landscape, type Place } from '#server/pictures/photos';
import { iconPixels } from '#server/pictures/pictures';

type Point = readonly [x: number, y: number];

interface Actor {
  /** A Fluent emoji. */
  icon: string;
  /** In hundredths of the picture's width. */
  size: number;
  from: Point;
  to?: Point;
  /** When it starts to move and arrives; the whole scene without. */
  begins?: number;
  ends?: number;
  /** When it can be seen. */
  comes?: number;
  goes?: number;
  moves?: 'hops' | 'floats' | 'sways' | 'breathes' | 'spins';
  /** Looks the other way than the emoji does. */
  mirrored?: boolean;
  shrinks?: boolean;
}

interface Scene {
  seconds: number;
  place: Place;
  /** From the furthest to the nearest. */
  actors: readonly Actor[];
}

export interface Film {
  title: string;
  cover: readonly [icon: string, from: string, to: string];
  /** The song whose tune accompanies it. */
  music: string;
  /** Explains a part of the app, where it is shown; the cinema doesn't have it. */
  isGuide?: boolean;
  scenes: readonly Scene[];
}

const [WIDTH, HEIGHT] = [640, 360];
const FRAMES_A_SECOND = 25;
/** An actor goes through one step of its motion in so many seconds. */
const STEP = 0.4;

export const secondsOf = ({ scenes }: Film): number => scenes.reduce((sum, { seconds }) => sum + seconds, 0);

function backgroundOf(place: Place) {
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">${landscape(place)}</svg>`;
  return { id: place, w: WIDTH, h: HEIGHT, u: '', e: 1, p: `data:image/svg+xml,${encodeURIComponent(drawing)}` };
}

/** How an actor stands after so many steps, besides being on its way. */
const motions: Record<NonNullable<Actor['moves']>, (step: number) => { up?: number; turn?: number; size?: number }> = {
  hops: (step) => ({ up: step % 2 ? 5 : 0, turn: step % 2 ? 5 : -4 }),
  floats: (step) => ({ up: step % 4 < 2 ? 1.5 : 0, turn: [0, 4, 0, -4][step % 4] }),
  sways: (step) => ({ turn: [0, 8, 0, -8][step % 4] }),
  breathes: (step) => ({ size: step % 2 ? 1.06 : 0.97 }),
  spins: (step) => ({ turn: step * 30 }),
};

function layerOf(actor: Actor, seconds: number, start: number) {
  const { icon, size, from, to = from, begins = 0, ends = seconds, comes = 0, goes = seconds, moves, mirrored, shrinks } = actor;
  const steps = Array.from({ length: Math.ceil(seconds / STEP) + 1 }, (_, step) => {
    const time = step * STEP;
    const done = Math.min(1, Math.max(0, (time - begins) / (ends - begins)));
    const { up = 0, turn = 0, size: grown = 1 } = moves ? motions[moves](step) : {};
    const [x, y] = [0, 1].map((axis) => from[axis]! + (to[axis]! - from[axis]!) * done) as [number, number];
    const scale = ((size / 100) * WIDTH * 100 * grown * (shrinks ? 1 - 0.85 * done : 1)) / 64;
    return { frame: (start + time) * FRAMES_A_SECOND, x: (x / 100) * WIDTH, y: ((y - up) / 100) * HEIGHT, turn, scale };
  });
  const look = {
    o: fixed(100),
    p: moving(...steps.map(({ frame, x, y }): [number, ...number[]] => [frame, x, y, 0])),
    r: moving(...steps.map(({ frame, turn }): [number, ...number[]] => [frame, turn])),
    s: moving(...steps.map(({ frame, scale }): [number, ...number[]] => [frame, mirrored ? -scale : scale, scale, 100])),
  };
  return picture(icon, look, { ip: (start + comes) * FRAMES_A_SECOND, op: (start + goes) * FRAMES_A_SECOND });
}

/** One picture of a film: how a scene looks when all have arrived. */
export async function stillOf({ scenes }: Film, index: number): Promise<string | undefined> {
  const scene = scenes[index];
  if (!scene) return undefined;
  const bodies = await Promise.all(scene.actors.map(({ icon }) => iconPixels(icon)));
  const actors = scene.actors.map(({ size, from, to = from, mirrored }, order) => {
    const [x, y] = [(to[0] / 100) * WIDTH, (to[1] / 100) * HEIGHT];
    const scale = ((size / 100) * WIDTH) / 32;
    return `<g transform="translate(${x} ${y}) scale(${mirrored ? -scale : scale} ${scale}) translate(-16 -16)">${bodies[order]}</g>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${HEIGHT}" viewBox="0 0 ${WIDTH} ${HEIGHT}">${landscape(scene.place)}${actors.join('')}</svg>`;
}

/** The pictures of a film, as a Lottie animation. */
export async function project(film: Film): Promise<object> {
  const icons = [...new Set(film.scenes.flatMap(({ actors }) => actors.map(({ icon }) => icon)))];
  const drawings = await Promise.all(icons.map(async (icon) => image(icon, 64, `viewBox="0 0 32 32">${await iconPixels(icon)}`)));
  const used = [...new Set(film.scenes.map(({ place }) => place))];
  let start = 0;
  const scenes = film.scenes.map(({ seconds, place, actors }) => {
    const span = { ip: start * FRAMES_A_SECOND, op: (start + seconds) * FRAMES_A_SECOND };
    const ground = picture(place, { a: fixed([0, 0, 0]), o: fixed(100), s: fixed([100, 100, 100]), p: fixed([0, 0, 0]) }, span);
    const layers = [...actors.map((actor) => layerOf(actor, seconds, start)).reverse(), ground];
    start += seconds;
    return layers;
  });
  const size = { fr: FRAMES_A_SECOND, ip: 0, op: start * FRAMES_A_SECOND, w: WIDTH, h: HEIGHT };
  return { v: '5.7.0', ...size, nm: film.title, ddd: 0, assets: [...drawings, ...used.map(backgroundOf)], layers: numbered(scenes.flat()) };
}
