import type { IncomingMessage, ServerResponse } from 'node:http';
import { glowing, gradients } from '#ui/pictures/plugin/colours';
import type { Colours } from './cards';
import { type SceneOfGift, type Stage, sceneOf } from './effectScenes';
import { circleMask, composition, emoji, FRAMES, fixed, image, moving, picture, shown } from './lottie';
import { iconPixels } from './pictures';

/** Address of the animation that plays when a gift arrives; a "full" one fills the screen. */
export const effectUrl = (icon: string, size: 'middle' | 'full'): string => `/effects/${size === 'full' ? 'full_' : ''}${icon}.json`;

/** Address of a small animation in which two people do something together; the app fills in their faces. */
export const pairEffectUrl = (icon: string): string => `/effects/pair_${icon}.json`;

/** Address of a small animation of one thing, as it plays over a seat. */
export const soloEffectUrl = (icon: string): string => `/effects/solo_${icon}.json`;

/** Address of a medal that swings in the light. */
export const medalEffectUrl = (medal: string): string => `/effects/swing_${medal}.json`;

/** Address of a small animation that fills a tile of two colours: the thing on it dances. */
export const tileEffectUrl = (icon: string, colours: readonly [string, string]): string =>
  `/effects/tile_${icon}.json?${colours.join('-')}`;

/** Address of a ground for the whole screen, over which things drift. */
export const skyEffectUrl = (icon: string, colours: readonly [string, string]): string => `/effects/sky_${icon}.json?${colours.join('-')}`;

/** Address of what moves behind the text of a banner. */
export const bannerEffectUrl = (icon: string): string => `/effects/banner_${icon}.json`;

/** Answers everything below "/effects/" with a Lottie animation. */
export async function serveEffects(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const [, kind, icon = ''] =
    /^\/effects\/(full_|pair_|solo_|rides?_|tile_|sky_|banner_|swing_)?([a-zA-Z0-9-]+)\.json(?:\?|$)/.exec(request.url ?? '') ?? [];
  const { companions, ...scene } = sceneOf(icon);
  const [body, ...others] = await Promise.all([
    iconPixels(icon, kind === 'full_' ? 600 : undefined),
    ...companions.map((companion) => iconPixels(companion, 288)),
  ]);
  if (!body) return void response.writeHead(404).end();
  const drawings = { gift: body, companions: others.map((other) => other ?? '') };
  const small = {
    pair_: composePair,
    solo_: composeSolo,
    banner_: composeBanner,
    swing_: composeSwing,
    ride_: (body: string) => composeRide(body),
    rides_: (body: string) => composeRide(body, true),
    tile_: (body: string) => composeTile(body, request.url),
    sky_: (body: string) => composeSky(body, request.url),
  }[kind ?? ''];
  const effect = small?.(body) ?? composeEffect(drawings, scene, kind ? [375, 667] : [300, 360]);
  response.writeHead(200, { 'Content-Type': 'application/json', 'Cache-Control': 'public, max-age=86400' }).end(JSON.stringify(effect));
}

const rays =
  'viewBox="-50 -50 100 100"><radialGradient id="r"><stop stop-color="#ffd56b"/><stop offset="1" stop-color="#ffd56b" stop-opacity="0"/></radialGradient><g fill="url(#r)">' +
  `${Array.from({ length: 12 }, (_, i) => `<path d="M0 0L-7-50H7z" transform="rotate(${i * 30})"/>`).join('')}<circle r="34"/></g>`;
const nobody =
  'viewBox="0 0 64 64"><rect width="64" height="64" fill="#b9c7dc"/><circle cx="32" cy="25" r="11" fill="#fff"/><circle cx="32" cy="60" r="21" fill="#fff"/>';

/** The size of a name, in pixels of a sharp screen. */
const NAME = [280, 40] as const;

/** Somebody rides in from the side, waits a moment in the middle and rides on, perhaps with who sits behind. The app fills in the faces. */
function composeRide(vehicle: string, isForTwo = false) {
  const [width, height] = [375, 240];
  const path = (x: number, y: number) =>
    moving([0, width + 90 + x, y, 0], [32, width / 2 + x, y, 0], [88, width / 2 - 8 + x, y, 0], [FRAMES, -90 + x, y, 0]);
  const shaken = moving([0, -4], [16, 3], [32, 0], [60, 2], [88, 0], [FRAMES, -4]);
  const layers = [
    picture('head1', { o: fixed(100), s: fixed([75, 75, 100]), p: path(isForTwo ? -18 : 4, 102) }, circleMask(32)),
    ...(isForTwo ? [picture('head2', { o: fixed(100), s: fixed([75, 75, 100]), p: path(32, 98) }, circleMask(32))] : []),
    picture('vehicle', { o: fixed(100), r: shaken, s: fixed([190, 190, 100]), p: path(0, 146) }),
    picture('rays', {
      o: moving([20, 0], [36, 70], [84, 70], [96, 0]),
      r: moving([0, 0], [FRAMES, 60]),
      s: fixed([330, 330, 100]),
      p: path(0, 130),
    }),
  ];
  const faces = (isForTwo ? ['head1', 'head2'] : ['head1']).map((name) => image(name, 64, nobody));
  const assets = [...faces, emoji('vehicle', vehicle), image('rays', 64, rays)];
  return composition('ride', [width, height], 30, { assets, layers });
}

/** Darkens the room behind the great gifts, so that they shine, and who gave and got them is read. */
const skyOf = ([top, bottom]: readonly string[] = []) =>
  `viewBox="0 0 64 64"><linearGradient id="s" x2="0" y2="1"><stop stop-color="#${top}" stop-opacity=".92"/><stop offset="1" stop-color="#${bottom}" stop-opacity=".88"/></linearGradient><path d="M0 0h64v64H0z" fill="url(#s)"/>`;

/** It jumps in, turns, beats twice and goes in a burst of light. */
function composeSolo(body: string) {
  const at = fixed([80, 80, 0]);
  const layers = [
    picture('thing', {
      o: shown,
      s: moving([0, 0, 0, 100], [14, 190, 190, 100], [24, 160, 160, 100], [50, 190, 190, 100], [64, 160, 160, 100], [90, 200, 200, 100]),
      r: moving([0, -40], [14, 10], [24, 0], [44, -12], [64, 12], [84, 0]),
      p: at,
    }),
    picture('rays', { o: moving([0, 0], [20, 80], [80, 80], [110, 0]), s: fixed([250, 250, 100]), r: moving([0, 0], [FRAMES, 90]), p: at }),
  ];
  const assets = [emoji('thing', body), image('rays', 64, rays)];
  return composition('solo', [160, 160], 40, { assets, layers });
}

/** It hangs on its ribbon and swings, ends as it began, and a light passes behind it. */
function composeSwing(body: string) {
  const top = fixed([101, 12, 0]);
  const layers = [
    picture('medal', {
      a: fixed([32, 2, 0]),
      o: fixed(100),
      s: fixed([290, 290, 100]),
      r: moving([0, 0], [20, 7], [60, -7], [90, 4], [110, -2], [FRAMES, 0]),
      p: top,
    }),
    picture('rays', {
      o: moving([0, 30], [60, 80], [FRAMES, 30]),
      s: fixed([300, 300, 100]),
      r: moving([0, 0], [FRAMES, 30]),
      p: fixed([101, 112, 0]),
    }),
  ];
  const assets = [emoji('medal', body), image('rays', 64, rays)];
  return composition('medal', [202, 202], 40, { assets, layers });
}

const coloursIn = (address = ''): Colours => {
  const [, from, to] = /\?([0-9A-F]{6})-([0-9A-F]{6})$/.exec(address) ?? [];
  return from && to ? [from, to] : gradients.party;
};

/** Things rise slowly over a dark ground, each fading before it starts anew, so that it can go on and on. */
function composeSky(body: string, address?: string) {
  const [width, height] = [390, 844];
  const [from, to] = coloursIn(address);
  const glow = (id: string, colour: string) =>
    `<radialGradient id="${id}"><stop stop-color="#${colour}" stop-opacity=".6"/><stop offset="1" stop-color="#${colour}" stop-opacity="0"/></radialGradient>`;
  const ground =
    `viewBox="0 0 64 138">${glow('a', glowing(from))}${glow('b', glowing(to))}<path d="M0 0h64v138H0z" fill="#17152b"/>` +
    '<circle cx="12" cy="24" r="54" fill="url(#a)"/><circle cx="56" cy="106" r="62" fill="url(#b)"/>';
  const things = Array.from({ length: 10 }, (_, index) => {
    const begin = (index * 23) % 60;
    const x = width * ((index * 0.618 + 0.13) % 1);
    const y = height * ((index * 0.377 + 0.5) % 1);
    const size = 40 + (index % 4) * 22;
    return picture('thing', {
      o: moving([begin, 0], [begin + 18, 28], [begin + 42, 28], [begin + 60, 0]),
      s: fixed([size, size, 100]),
      r: moving([begin, -14], [begin + 60, 14]),
      p: moving([begin, x, y + 60, 0], [begin + 60, x + 14, y - 60, 0]),
    });
  });
  const back = picture('ground', { a: fixed([0, 0, 0]), o: fixed(100), s: fixed([100, 100, 100]), p: fixed([0, 0, 0]) });
  const assets = [emoji('thing', body), { ...image('ground', width, ground), h: height }];
  return composition('sky', [width, height], 15, { assets, layers: [...things, back] });
}

/** It rocks and hops on its ground, and ends as it began, so that it can go on and on. */
function composeTile(body: string, address?: string) {
  const [from, to] = coloursIn(address);
  const ground = `viewBox="0 0 64 64"><linearGradient id="g" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient><path fill="url(#g)" d="M0 0h64v64H0z"/>`;
  const layers = [
    picture('thing', {
      o: fixed(100),
      s: moving([0, 150, 150, 100], [30, 165, 165, 100], [60, 150, 150, 100], [90, 165, 165, 100], [FRAMES, 150, 150, 100]),
      r: moving([0, -10], [60, 10], [FRAMES, -10]),
      p: moving([0, 82, 86, 0], [30, 82, 74, 0], [60, 82, 86, 0], [90, 82, 74, 0], [FRAMES, 82, 86, 0]),
    }),
    picture('ground', { o: fixed(100), s: fixed([260, 260, 100]), p: fixed([82, 82, 0]) }),
  ];
  const assets = [emoji('thing', body), image('ground', 64, ground)];
  return composition('tile', [164, 164], 40, { assets, layers });
}

/** Things rise here and there and a light passes, all so faint that a text over them is easily read. */
function composeBanner(body: string) {
  const [width, height] = [360, 48];
  const things = Array.from({ length: 9 }, (_, index) => {
    const begin = (index * 37) % (FRAMES - 50);
    const x = width * ((index + 0.5) / 9);
    return picture('thing', {
      o: moving([begin, 0], [begin + 14, 45], [begin + 34, 45], [begin + 50, 0]),
      s: fixed([28 + (index % 3) * 8, 28 + (index % 3) * 8, 100]),
      r: moving([begin, -15], [begin + 50, 15]),
      p: moving([begin, x, height + 4, 0], [begin + 50, x + 6, 2, 0]),
    });
  });
  const light = picture('light', {
    o: fixed(35),
    s: fixed([110, 120, 100]),
    r: fixed(0),
    p: moving([10, -50, height / 2, 0], [70, width + 50, height / 2, 0]),
  });
  const band =
    'viewBox="0 0 64 64"><linearGradient id="l"><stop stop-color="#fff" stop-opacity="0"/><stop offset=".5" stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/></linearGradient><path d="M20 0h44L44 64H0z" fill="url(#l)"/>';
  const assets = [emoji('thing', body), image('light', 64, band)];
  return composition('banner', [width, height], 30, { assets, layers: [...things, light] });
}

/** Two faces that come together, and what they do appears between them. */
function composePair(between: string) {
  const face = (side: -1 | 1, refId: string) => {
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
  const layers = [
    picture('between', {
      o: fixed(100),
      s: moving([18, 0, 0, 100], [30, 135, 135, 100], [38, 110, 110, 100], [60, 125, 125, 100], [84, 110, 110, 100], [96, 0, 0, 100]),
      p: moving([18, 120, 110, 0], [38, 120, 62, 0], [60, 120, 56, 0], [96, 120, 62, 0]),
    }),
    face(-1, 'img_0'),
    face(1, 'img_1'),
  ];
  const assets = [emoji('between', between), image('img_0', 64, nobody), image('img_1', 64, nobody)];
  return composition('pair', [240, 240], 30, { assets, layers });
}

interface Drawings {
  gift: string;
  companions: readonly string[];
}

/** The gift in its scene, above who gave and who got it. The app fills in their faces and names. */
function composeEffect(
  { gift, companions }: Drawings,
  { play, sky }: Omit<SceneOfGift, 'companions'>,
  [width, height]: readonly [number, number],
) {
  const stage: Stage = { width, height, x: width / 2, y: height * 0.42, frames: FRAMES };
  const { x } = stage;
  const person = (side: -1 | 1, face: string, name: string) => {
    const at = [x + side * width * 0.22, height * 0.78, 0] as const;
    return [
      picture(name, { o: shown, a: fixed([NAME[0] / 2, NAME[1] / 2, 0]), s: fixed([50, 50, 100]), p: fixed([at[0], at[1] + 46, 0]) }),
      picture(face, { o: shown, s: fixed([100, 100, 100]), p: moving([0, x, at[1], 0], [14, ...at]) }, circleMask(32)),
    ];
  };
  const cover = (height / 64) * 110;
  const actors = play(stage).map(({ of, opacity, size, turn, at }) => picture(of, { o: opacity, s: size, r: turn, p: at }));

  const assets = [
    image('sky', 64, skyOf(sky)),
    image('rays', 64, rays),
    emoji('present', gift),
    ...companions.map((body, index) => emoji(`companion${index}`, body)),
    image('headerFrom', 64, nobody),
    image('headerTarget', 64, nobody),
    ...['userNameFrom', 'userNameTarget'].map((id) => ({ ...image(id, 1, '>'), w: NAME[0], h: NAME[1] })),
  ];
  const layers = [
    ...person(-1, 'headerFrom', 'userNameFrom'),
    ...person(1, 'headerTarget', 'userNameTarget'),
    ...actors,
    ...(sky ? [picture('sky', { o: shown, r: fixed(0), p: fixed([x, height / 2, 0]), s: fixed([cover, cover, 100]) })] : []),
  ];
  // It plays once for each person who gets the gift. At this speed five in a row aren't too long.
  return composition('gift', [width, height], 40, { assets, layers });
}
