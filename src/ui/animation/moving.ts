import { wantsStillness } from '../motion';
import type { Fit, Player, PlayerOptions } from './player';

type Numbers = number | readonly number[];
interface Step {
  t: number;
  s: readonly number[];
  /** Stays until the next step, instead of moving there. */
  h?: number;
  i?: { x: Numbers; y: Numbers };
  o?: { x: Numbers; y: Numbers };
  to?: readonly number[];
}
interface Value {
  a?: number;
  k: Numbers | readonly Step[];
  /** The axes move on their own. */
  s?: unknown;
}
interface Mask {
  mode: string;
  inv?: boolean;
  pt: { a?: number; k: { v: number[][]; i: number[][]; o: number[][] } };
}

/** A picture that moves, under the format's own short names. */
export interface MovingPicture {
  ty: number;
  refId?: string;
  ip: number;
  op: number;
  ks: Partial<Record<'a' | 'o' | 'p' | 'r' | 's', Value>>;
  masksProperties?: Mask[];
}
export interface PictureAsset {
  id: string;
  p?: string;
  u?: string;
  w?: number;
  h?: number;
}
export interface MovingPictures {
  ip: number;
  op: number;
  fr: number;
  w: number;
  h: number;
  layers: MovingPicture[];
  assets?: PictureAsset[];
}

/** What a layer may say besides, when pictures that move are all there is to it */
const known = new Set([
  'ddd',
  'ty',
  'ip',
  'op',
  'st',
  'ks',
  'refId',
  'ind',
  'nm',
  'cl',
  'ln',
  'sr',
  'ao',
  'bm',
  'hasMask',
  'masksProperties',
]);
const plain: Readonly<Record<string, number>> = { ddd: 0, st: 0, sr: 1, ao: 0, bm: 0 };

const stepsOf = ({ a, k }: Value): readonly Step[] | undefined => (a ? (k as Step[]) : undefined);
const isOne = (numbers: Numbers) => typeof numbers === 'number' || numbers.every((one) => one === numbers[0]);
const first = (numbers: Numbers): number => (typeof numbers === 'number' ? numbers : numbers[0]!);

/** Whether the browser can play it by itself: flat pictures that move, turn, grow and fade, each on a straight way and at one pace. */
export function isOnlyMoving({ layers, ip, op }: MovingPictures): boolean {
  const canMove = (value: Value) =>
    value.s === undefined &&
    (stepsOf(value) ?? []).every(
      ({ i, o, to, s }) => s && !to?.some(Boolean) && [i, o].every((end) => !end || (isOne(end.x) && isOne(end.y))),
    );
  return layers.every(
    (layer) =>
      layer.ty === 2 &&
      layer.ip <= ip &&
      layer.op >= op &&
      Object.entries(layer).every(([name, value]) => known.has(name) && (!(name in plain) || value === plain[name])) &&
      Object.entries(layer.ks).every(([name, value]) => 'aoprs'.includes(name) && canMove(value)) &&
      !stepsOf(layer.ks.a ?? { k: 0 }) &&
      (layer.masksProperties ?? []).every(({ mode, inv, pt }, index) => !index && mode === 'a' && !inv && !pt.a),
  );
}

const list = (numbers: Numbers): readonly number[] => (typeof numbers === 'number' ? [numbers] : numbers);

/** The way from each step to the next, as the browser knows it. */
function keyframesOf(value: Value, { ip, op }: MovingPictures, write: (numbers: readonly number[]) => Keyframe): Keyframe[] {
  const steps = stepsOf(value);
  if (!steps) return [write(list(value.k as Numbers)), write(list(value.k as Numbers))];
  const frames = steps.map(({ t, s, h, i, o }, index): Keyframe => {
    const next = steps[index + 1];
    const end = next && (next.s ?? s);
    const easing = h || !end ? 'steps(1)' : `cubic-bezier(${[o?.x ?? 0, o?.y ?? 0, i?.x ?? 1, i?.y ?? 1].map(first).join()})`;
    return { ...write(s), offset: Math.min(1, Math.max(0, (t - ip) / (op - ip))), easing };
  });
  return [{ ...frames[0], offset: 0, easing: 'steps(1)' }, ...frames, { ...frames.at(-1), offset: 1 }];
}

/** A curve through the corners of a mask, in the pixels of the picture. */
function outlineOf({ pt }: Mask): string {
  const { v, i, o } = pt.k;
  const curves = v.map((corner, index) => {
    const next = (index + 1) % v.length;
    const [x = 0, y = 0] = corner;
    const [nextX = 0, nextY = 0] = v[next]!;
    return `C${x + o[index]![0]!} ${y + o[index]![1]!} ${nextX + i[next]![0]!} ${nextY + i[next]![1]!} ${nextX} ${nextY}`;
  });
  return `path("M${v[0]!.join(' ')}${curves.join('')}Z")`;
}

const scales: { readonly [Way in Fit]: (x: number, y: number) => [number, number] } = {
  contain: (x, y) => [Math.min(x, y), Math.min(x, y)],
  cover: (x, y) => [Math.max(x, y), Math.max(x, y)],
  fill: (x, y) => [x, y],
};

/**
 * Plays pictures that only move. Each is a layer of its own that the graphics card moves: the page has nothing to do for it, and
 * a crowded room stays smooth.
 */
export function playMoving(host: HTMLElement, composition: MovingPictures, { loop, fit, scope, onEnd }: PlayerOptions): Player {
  const { w, h, ip, op, fr, layers, assets = [] } = composition;
  const duration = ((op - ip) / fr) * 1000;
  const frame = document.createElement('div');
  frame.style.cssText = 'position:relative;width:100%;height:100%;overflow:hidden;direction:ltr';
  const stage = document.createElement('div');
  stage.style.cssText = `position:absolute;top:50%;left:50%;width:${w}px;height:${h}px;margin:${-h / 2}px 0 0 ${-w / 2}px;overflow:hidden`;
  frame.append(stage);

  const motions: Animation[] = [];
  for (const { refId, ks, masksProperties } of [...layers].reverse()) {
    const asset = assets.find(({ id }) => id === refId);
    if (!asset?.p) continue;
    const [x = 0, y = 0] = list((ks.a?.k as Numbers) ?? 0);
    const picture = document.createElement('img');
    picture.alt = '';
    picture.src = `${asset.u ?? ''}${asset.p}`;
    picture.style.cssText = `position:absolute;top:0;left:0;max-width:none;width:${asset.w}px;height:${asset.h}px;object-fit:cover;transform-origin:${x}px ${y}px`;
    if (masksProperties?.[0]) picture.style.clipPath = outlineOf(masksProperties[0]);
    stage.append(picture);
    const move = (value: Value | undefined, write: (numbers: readonly number[]) => Keyframe) => {
      if (!value) return;
      if (!stepsOf(value)) Object.assign(picture.style, write(list(value.k as Numbers)));
      else
        motions.push(
          picture.animate(keyframesOf(value, composition, write), {
            duration,
            fill: 'both',
            iterations: loop ? Number.POSITIVE_INFINITY : 1,
          }),
        );
    };
    move(ks.o, ([share = 100]) => ({ opacity: share / 100 }));
    move(ks.p, ([toX = 0, toY = 0]) => ({ translate: `${toX - x}px ${toY - y}px` }));
    move(ks.r, ([turn = 0]) => ({ rotate: `${turn}deg` }));
    move(ks.s, ([width = 100, height = width]) => ({ scale: `${width / 100} ${height / 100}` }));
  }

  const observer = new ResizeObserver(() => {
    stage.style.transform = `scale(${scales[fit](frame.clientWidth / w, frame.clientHeight / h).join()})`;
  });
  host.append(frame);
  observer.observe(frame);
  scope.own(() => {
    observer.disconnect();
    frame.remove();
  });

  const clock = stage.animate([], { duration, iterations: loop ? Number.POSITIVE_INFINITY : 1 });
  clock.onfinish = onEnd;
  motions.push(clock);
  // Who wants no motion sees the middle of it: many begin and end with nothing.
  for (const motion of motions) {
    motion.pause();
    motion.currentTime = wantsStillness() ? duration * 0.45 : 0;
  }
  return {
    play: () => {
      for (const motion of motions) motion.play();
    },
    pause: () => {
      for (const motion of motions) motion.pause();
    },
  };
}
