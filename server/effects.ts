/*
 * Builds Lottie animations as JSON from the drawing of an icon, at the moment they are asked for.
 * The address decides between two people with the icon between them and a gift in a burst of
 * light, the latter in a small or a tall format. Both are put together from the same helpers:
 * values that stand still or move, layers, and pictures embedded as SVG. Layers name their
 * pictures by id, so an id has to be the same in the assets and in the layer that shows it.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { iconBody } from './pictures';

/** Address of the animation that plays when a gift arrives; a "full" one fills the screen. */
export const effectUrl = (icon: string, size: 'middle' | 'full'): string => `/effects/${size === 'full' ? 'full_' : ''}${icon}.json`;

/** Address of a small animation in which two people do something together; the app fills in their faces. */
export const pairEffectUrl = (icon: string): string => `/effects/pair_${icon}.json`;

/** Answers everything below "/effects/" with a Lottie animation. */
export async function serveEffects(request: IncomingMessage, response: ServerResponse): Promise<void> {
  // The name can't contain an underscore, so a prefix is never taken for part of it: "full_rose"
  // gives the kind "full_" and the icon "rose". Slashes and dots don't match either, apart from
  // the ending.
  const [, kind, icon = ''] = /^\/effects\/(full_|pair_)?([a-z0-9-]+)\.json(?:\?|$)/.exec(request.url ?? '') ?? [];
  const body = await iconBody(icon);
  if (!body) return void response.writeHead(404).end();
  // Without a prefix the gift gets 300 by 360, with "full_" 375 by 667; a pair is always 240 by
  // 240.
  response
    .writeHead(200, { 'Content-Type': 'application/json', 'Cache-Control': 'public, max-age=86400' })
    .end(JSON.stringify(kind === 'pair_' ? composePair(body) : composeEffect(body, kind ? [375, 667] : [300, 360])));
}

/**
 * At 30 frames a second this makes 3.5 seconds. Many steps below are plain frame numbers, up to
 * 96, and don't follow when this changes.
 */
const FRAMES = 105;

// The parts of the format that are needed here, under the format's own short names.
const fixed = (k: number | readonly number[]) => ({ a: 0, k });
/**
 * The curve between two steps: it leaves the first slowly and comes to rest at the second.
 */
const ease = { i: { x: [0.3], y: [1] }, o: { x: [0.5], y: [0] } };
/**
 * Each step is a frame and the values reached there: [8, 100] becomes t = 8, s = [100]. The last
 * gets no curve, since nothing follows it.
 */
const moving = (...steps: [frame: number, ...value: number[]][]) => ({
  a: 1,
  k: steps.map(([t, ...s], i) => ({ t, s, ...(i < steps.length - 1 && ease) })),
});
const layer = (ty: number, ks: object, more: object) => ({ ddd: 0, ty, ip: 0, op: FRAMES, st: 0, ks, ...more });
/**
 * Opacity: in by frame 8, full until 91, gone at 104, the last frame that is drawn.
 */
const shown = moving([0, 0], [8, 100], [FRAMES - 14, 100], [FRAMES - 1, 0]);

/**
 * The drawing continues inside the opened svg tag, so it has to begin with its attributes and the
 * ">" that closes it. It is encoded because a "#" in a colour would otherwise end the data
 * address.
 */
const image = (id: string, size: number, drawing: string) => ({
  id,
  w: size,
  h: size,
  u: '',
  e: 1,
  p: `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}" ${drawing}</svg>`)}`,
});

/**
 * Twelve wedges, one every 30 degrees, that fade towards the edge.
 */
const rays =
  'viewBox="-50 -50 100 100"><radialGradient id="r"><stop stop-color="#ffd56b"/><stop offset="1" stop-color="#ffd56b" stop-opacity="0"/></radialGradient><g fill="url(#r)">' +
  `${Array.from({ length: 12 }, (_, i) => `<path d="M0 0L-7-50H7z" transform="rotate(${i * 30})"/>`).join('')}<circle r="34"/></g>`;
/**
 * A head and shoulders, seen wherever the app has not put in a face.
 */
const nobody =
  'viewBox="0 0 64 64"><rect width="64" height="64" fill="#b9c7dc"/><circle cx="32" cy="25" r="11" fill="#fff"/><circle cx="32" cy="60" r="21" fill="#fff"/>';

/** A circle of half the size `r` around the middle of a picture. */
function circleMask(r: number) {
  // With handles of about 0.55 of the radius, four curves come very close to a circle; for a
  // radius of 32 they are 17.6 long.
  const pull = r * 0.55;
  const v = [
    [r, 0],
    [2 * r, r],
    [r, 2 * r],
    [0, r],
  ];
  // Handles count from their own corner, not from the picture's. The path runs clockwise from the
  // top, so it enters the top from the left; those on the way out are the same ones turned round,
  // which keeps the corners smooth.
  const i = [
    [-pull, 0],
    [0, -pull],
    [pull, 0],
    [0, pull],
  ];
  const pt = fixed({ c: true, v, i, o: i.map(([x = 0, y = 0]) => [-x, -y]) } as never);
  return { hasMask: true, masksProperties: [{ mode: 'a', inv: false, pt, o: fixed(100), x: fixed(0) }] };
}

/**
 * The anchor is the middle of a picture of 64 by 64, so it turns and grows around its middle.
 * Another size in the assets would need another anchor.
 */
const picture = (refId: string, ks: object, more: object = {}) =>
  layer(2, { a: fixed([32, 32, 0]), r: fixed(0), ...ks }, { refId, ...more });

/** Two faces that come together, and what they do appears between them. */
function composePair(between: string) {
  const face = (side: -1 | 1, refId: string) => {
    // For the left face 56, 84 and 78, for the right 184, 156 and 162. Faces are 80 wide here, so
    // they overlap by 8 when they meet, then rest 4 apart.
    const [far, near, there] = [120 + side * 64, 120 + side * 36, 120 + side * 42];
    return picture(
      refId,
      {
        o: fixed(100),
        s: fixed([125, 125, 100]),
        p: moving([0, far, 150, 0], [22, near, 146, 0], [32, there, 150, 0], [82, there, 150, 0], [FRAMES, far, 150, 0]),
        r: moving([0, 0], [22, side * -12], [45, side * 6], [68, side * -10], [FRAMES, 0]),
      },
      circleMask(32),
    );
  };
  // What comes first lies on top: the icon covers the faces.
  const layers = [
    picture('between', {
      o: fixed(100),
      s: moving([18, 0, 0, 100], [30, 135, 135, 100], [38, 110, 110, 100], [60, 125, 125, 100], [84, 110, 110, 100], [96, 0, 0, 100]),
      p: moving([18, 120, 110, 0], [38, 120, 62, 0], [60, 120, 56, 0], [96, 120, 62, 0]),
    }),
    face(-1, 'img_0'),
    face(1, 'img_1'),
  ];
  const assets = [image('between', 64, `viewBox="0 0 32 32">${between}`), image('img_0', 64, nobody), image('img_1', 64, nobody)];
  return { v: '5.7.0', fr: 30, ip: 0, op: FRAMES, w: 240, h: 240, nm: 'pair', ddd: 0, assets, layers: numbered(layers) };
}

const numbered = (layers: readonly object[]) => layers.map((each, i) => ({ ...each, ind: i + 1 }));

/** The gift in a burst of light, between who gave and who got it. The app fills in their faces and names. */
function composeEffect(gift: string, [width, height]: readonly [number, number]) {
  const [x, y] = [width / 2, height * 0.42];
  const size = width * 0.5;
  // Ten small copies fly out, 36 degrees apart. Every other one is smaller and goes further: 138
  // instead of 108 at a width of 300. They begin at frame 10, 16 or 22, so the last is gone by 67.
  const burst = Array.from({ length: 10 }, (_, i) => {
    const turn = (i * Math.PI) / 5;
    const reach = width * (i % 2 ? 0.46 : 0.36);
    const begin = 10 + (i % 3) * 6;
    return picture('present', {
      o: moving([begin, 0], [begin + 5, 100], [begin + 28, 100], [begin + 45, 0]),
      s: fixed([i % 2 ? 38 : 52, i % 2 ? 38 : 52, 100]),
      r: moving([begin, 0], [begin + 45, i % 2 ? 90 : -90]),
      p: moving([begin, x, y, 0], [begin + 45, x + reach * Math.cos(turn), y + reach * Math.sin(turn), 0]),
    });
  });
  // The face slides out from the middle to its side within 14 frames; at a width of 300 it stops
  // at 84 or 216. The name stands 52 below.
  const person = (side: -1 | 1, face: string, name: string) => {
    const at = [x + side * width * 0.22, height * 0.78, 0] as const;
    const text = { s: 14, f: 'name', t: name, j: 2, tr: 0, lh: 18, ls: 0, fc: [1, 1, 1] };
    return [
      layer(
        5,
        { o: shown, r: fixed(0), p: fixed([at[0], at[1] + 52, 0]), a: fixed([0, 0, 0]), s: fixed([100, 100, 100]) },
        {
          t: { d: { k: [{ t: 0, s: text }] }, p: {}, m: { g: 1, a: fixed([0, 0]) }, a: [] },
        },
      ),
      picture(face, { o: shown, s: fixed([100, 100, 100]), p: moving([0, x, at[1], 0], [14, ...at]) }, circleMask(32)),
    ];
  };

  // From front to back: people, gift, burst, rays. Scales are percentages of 64, so a gift 150
  // wide needs 234, after a short swell to 118 percent of that.
  return {
    v: '5.7.0',
    fr: 30,
    ip: 0,
    op: FRAMES,
    w: width,
    h: height,
    nm: 'gift',
    ddd: 0,
    fonts: {
      list: [{ fName: 'name', fFamily: 'Poppins, system-ui, sans-serif', fStyle: 'SemiBold', fWeight: '600', ascent: 75, origin: 0 }],
    },
    assets: [
      image('rays', 64, rays),
      image('present', 64, `viewBox="0 0 32 32">${gift}`),
      image('headerFrom', 64, nobody),
      image('headerTarget', 64, nobody),
    ],
    layers: numbered([
      ...person(-1, 'headerFrom', 'userNameFrom'),
      ...person(1, 'headerTarget', 'userNameTarget'),
      picture('present', {
        o: shown,
        p: moving([0, x, y + 40, 0], [18, x, y, 0], [52, x, y - 10, 0], [FRAMES, x, y, 0]),
        r: moving([0, -25], [18, 0], [40, 6], [62, -6], [FRAMES, 0]),
        s: moving([0, 0, 0, 100], [14, (size / 64) * 118, (size / 64) * 118, 100], [24, (size / 64) * 100, (size / 64) * 100, 100]),
      }),
      ...burst,
      picture('rays', {
        o: shown,
        p: fixed([x, y, 0]),
        r: moving([0, 0], [FRAMES, 90]),
        s: fixed([(width / 64) * 100, (width / 64) * 100, 100]),
      }),
    ]),
  };
}
