// Parts of a Lottie animation, under the format's own short names.

export const FRAMES = 120;

/** The outline of a mask: its points, and how far each pulls the line before and behind it */
interface Outline {
  c: boolean;
  v: number[][];
  i: number[][];
  o: number[][];
}

export const fixed = (k: number | readonly number[] | Outline) => ({ a: 0, k });
const ease = { i: { x: [0.3], y: [1] }, o: { x: [0.5], y: [0] } };
export const moving = (...steps: [frame: number, ...value: number[]][]) => ({
  a: 1,
  k: steps.map(([t, ...s], i) => ({ t, s, ...(i < steps.length - 1 && ease) })),
});
const layer = (ty: number, ks: object, more: object) => ({ ddd: 0, ty, ip: 0, op: FRAMES, st: 0, ks, ...more });
/** Comes at the start and goes before the end. */
export const shown = moving([0, 0], [8, 100], [FRAMES - 14, 100], [FRAMES - 1, 0]);

export const image = (id: string, size: number, drawing: string) => ({
  id,
  w: size,
  h: size,
  u: '',
  e: 1,
  p: `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" ${drawing}</svg>`)}`,
});

/** An emoji, or what else is drawn inside 32 by 32 units */
export const emoji = (id: string, body: string) => image(id, 64, `viewBox="0 0 32 32">${body}`);

export const picture = (refId: string, ks: object, more: object = {}) =>
  layer(2, { a: fixed([32, 32, 0]), r: fixed(0), ...ks }, { refId, ...more });

/** A circle of half the size `r` around the middle of a picture. */
export function circleMask(r: number) {
  const pull = r * 0.55;
  const v = [
    [r, 0],
    [2 * r, r],
    [r, 2 * r],
    [0, r],
  ];
  const i = [
    [-pull, 0],
    [0, -pull],
    [pull, 0],
    [0, pull],
  ];
  const pt = fixed({ c: true, v, i, o: i.map(([x = 0, y = 0]) => [-x, -y]) });
  return { hasMask: true, masksProperties: [{ mode: 'a', inv: false, pt, o: fixed(100), x: fixed(0) }] };
}

export const numbered = (layers: readonly object[]) => layers.map((each, index) => ({ ...each, ind: index + 1 }));

/** A whole animation, at so many frames a second. What stands first among the layers lies on top. */
export const composition = (
  name: string,
  [width, height]: readonly [number, number],
  speed: number,
  { assets, layers }: { assets: readonly object[]; layers: readonly object[] },
) => ({
  v: '5.7.0',
  fr: speed,
  ip: 0,
  op: FRAMES,
  w: width,
  h: height,
  nm: name,
  ddd: 0,
  assets,
  layers: numbered(layers),
});
