import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { strToU8, zipSync } from 'fflate';
import { languages } from '#l10n/languageNames';
import { named } from '#server/configuration/names';
import { write } from './letters';
import { ownDrawings } from './ownDrawings';
import { isPlace, type Place, photo } from './photos';
import { pixelsFor } from './raster';
import { wearableBody } from './wearables';

interface IconSet {
  icons: Record<string, { body: string }>;
  aliases: Record<string, { parent: string }>;
}

let icons: Promise<IconSet> | undefined;
const loadIcons = async (): Promise<IconSet> =>
  JSON.parse(await readFile(new URL(import.meta.resolve('@iconify-json/fluent-emoji-flat/icons.json')), 'utf8'));

/** Address of a picture that this service draws itself: a Fluent emoji by name, such as "rose". */
export const pictureUrl = (icon: string): string => `/pictures/${icon}.svg`;

/**
 * The same on a card of two colours ("9770FF"): "wide" for banners, which may say something, "tall" dark and glowing
 * for rooms, "paper" pale to be written on, "poster" for what is announced with a word or two, "frame" an edge alone, to lie over a room in a list.
 */
export const coverUrl = (icon: string, [from, to]: readonly [string, string], shape: keyof typeof sizes = 'wide', title = ''): string =>
  `/pictures/${icon}.svg?card=${shape}-${from}-${to}${title && `&title=${encodeURIComponent(title)}`}`;

/** A small coloured label with an icon and a word, to be shown 16 pixels high. */
export const badgeUrl = (icon: string, [from, to]: readonly [string, string], title: string): string =>
  `/pictures/${icon}.svg?badge=${from}-${to}&title=${encodeURIComponent(title)}`;

/** The same badge in all languages at once: what stands beside somebody in a room is read by everybody there. */
export const badgePackageUrl = (icon: string, colours: readonly [string, string], title: string): string =>
  badgeUrl(icon, colours, title).replace('.svg', '.zip');

const motions = {
  bounce: '50%{transform:translateY(-3px) scale(1.04,.98)}',
  shake: '25%{transform:rotate(-8deg)}75%{transform:rotate(8deg)}',
  beat: '30%{transform:scale(1.12)}60%{transform:scale(.96)}',
  sway: '0%,100%{transform:translateX(-1.5px) rotate(-5deg)}50%{transform:translateX(1.5px) rotate(5deg)}',
} as const;
export type Motion = keyof typeof motions;
export const motionNames = Object.keys(motions) as Motion[];

/** A Fluent emoji that moves, for stickers. */
export const movingPictureUrl = (icon: string, motion: Motion): string => `/pictures/${icon}.svg?moving=${motion}`;

const moving = (body: string, motion: Motion) =>
  `<style>g.moving{transform-origin:16px 18px;animation:m 1.1s ease-in-out infinite}@keyframes m{${motions[motion]}}` +
  `@media(prefers-reduced-motion:reduce){g.moving{animation:none}}</style><g class="moving">${body}</g>`;

const SCENE = 256;
const sceneShapes = [1, 0.75, 1.25, 0.6, 1];
const sceneColours = [
  'ffd36e-ff8fa3',
  'a0e9ff-7c9bff',
  'c9f7c5-43d6b5',
  'ffc6ff-a78bfa',
  'fff1a8-ffb347',
  'd0d9ff-ff9ecf',
  '2b2d6e-8a4fff',
];
const sumOf = (name: string) => Array.from(name).reduce((sum, letter) => sum + letter.charCodeAt(0), 0);

/** An emoji that moves before a coloured ground, as people search for it among GIFs. Its name decides how it looks. */
export const sceneUrl = (icon: string): string => `/pictures/${icon}.svg?scene=1`;
export const sceneSize = (icon: string): { width: number; height: number } => ({
  width: SCENE,
  height: SCENE * sceneShapes[sumOf(icon) % sceneShapes.length]!,
});

function scene(name: string, body: string) {
  const { width, height } = sceneSize(name);
  const [from, to] = sceneColours[sumOf(name) % sceneColours.length]!.split('-');
  const size = Math.min(width, height) * 0.72;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">` +
    `<linearGradient id="scene" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#scene)"/><circle cx="${width / 2}" cy="${height / 2}" r="${size * 0.68}" fill="#fff" opacity=".25"/>` +
    `<svg x="${(width - size) / 2}" y="${(height - size) / 2}" width="${size}" height="${size}" viewBox="0 0 32 32" overflow="visible">` +
    `${moving(body, motionNames[sumOf(name) % motionNames.length]!)}</svg></svg>`
  );
}

/** What somebody saw somewhere, as people post it: an emoji, and up to three others around it. */
export const photoUrl = (place: Place, [icon, ...others]: readonly string[]): string =>
  `/pictures/${icon}.svg?photo=${place}&with=${others.join()}`;

const sizes = {
  wide: [700, 260],
  tall: [390, 844],
  square: [200, 200],
  poster: [600, 720],
  frame: [744, 202],
  paper: [390, 844],
  screen: [390, 760],
} as const;

function card(body: string, shape: keyof typeof sizes, from: string, to: string, title: string) {
  const [width, height] = sizes[shape];
  const head = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">`;
  const icon = (size: number, x: number, y: number, opacity: number) =>
    `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 32 32" opacity="${opacity}">${body}</svg>`;
  if (shape === 'paper') {
    const places = [
      [40, 90, 60],
      [250, 190, 90],
      [70, 330, 110],
      [270, 440, 50],
      [170, 560, 130],
      [20, 700, 80],
      [290, 740, 70],
    ] as const;
    const icons = places.map(([x, y, size]) => icon(size, x, y, 0.09)).join('');
    return (
      `${head}<linearGradient id="paper" x2="0" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
      `<rect width="${width}" height="${height}" fill="url(#paper)"/>${icons}</svg>`
    );
  }
  if (shape === 'tall') {
    const glow = (id: string, colour: string) =>
      `<radialGradient id="${id}"><stop stop-color="#${colour}" stop-opacity=".55"/><stop offset="1" stop-color="#${colour}" stop-opacity="0"/></radialGradient>`;
    return (
      `${head}${glow('top', from)}${glow('bottom', to)}<rect width="${width}" height="${height}" fill="#17152b"/>` +
      `<circle cx="70" cy="140" r="330" fill="url(#top)"/><circle cx="350" cy="640" r="380" fill="url(#bottom)"/>${icon(230, 205, 590, 0.1)}</svg>`
    );
  }
  if (shape === 'frame') {
    return (
      `${head}<linearGradient id="edge"><stop stop-color="#${from}"/><stop offset=".5" stop-color="#${to}"/><stop offset="1" stop-color="#${from}"/></linearGradient>` +
      `<rect x="14" y="12" width="716" height="178" rx="32" fill="none" stroke="url(#edge)" stroke-width="6"/>${icon(40, 352, 0, 1)}</svg>`
    );
  }
  const size = Math.min(width, height) * (shape === 'wide' ? 0.72 : 0.62);
  // Beside words that run from right to left, the picture stands on the left.
  const isMirrored = /^\P{L}*\p{Script=Arabic}/u.test(title);
  const x = shape !== 'wide' ? (width - size) / 2 : isMirrored ? size * 0.15 : width - size * 1.15;
  const isUpright = shape === 'poster' || shape === 'screen';
  const y = shape === 'poster' ? 100 : (height - size) / 2 - (isUpright ? 60 : 0);
  const words = isUpright
    ? write(title, { x: width / 2, y: height - 110, size: shape === 'screen' ? 28 : 38, isCentred: true })
    : write(title, { x: isMirrored ? width - 40 : 40, y: height / 2 + 14, size: 38, isMirrored });
  return (
    `${head}<linearGradient id="card" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#card)"/>` +
    `<circle cx="${x + size / 2}" cy="${y + size / 2}" r="${size * 0.78}" fill="#fff" opacity=".14"/>${icon(size, x, y, 1)}${words}</svg>`
  );
}

/** In a badge. Letters of some scripts are as wide as two Latin ones, others stand on top of their neighbours. */
function widthOf(letter: string): number {
  if (/\p{M}/u.test(letter)) return 0;
  if (/\p{Script=Han}/u.test(letter)) return 35;
  return /\p{Lu}|\p{Script=Cyrillic}/u.test(letter) ? 24 : 20;
}

function badge(body: string, from: string, to: string, title: string) {
  const word = Array.from(title).reduce((sum, letter) => sum + widthOf(letter), 0);
  const width = 60 + word + 22;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} 64" width="${width}" height="64">` +
    `<linearGradient id="badge"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="64" rx="32" fill="url(#badge)"/><svg x="14" y="12" width="40" height="40" viewBox="0 0 32 32">${body}</svg>` +
    `${write(title, { x: 60 + word / 2, y: 44, size: 34, isCentred: true })}</svg>`
  );
}

const LONGEST_NAME = 80;

/** What is drawn inside the 32 by 32 units of a Fluent emoji, or of an own drawing. */
export async function iconBody(name: string): Promise<string | undefined> {
  if (name.length > LONGEST_NAME) return undefined; // a medal on a medal on a medal …
  if (Object.hasOwn(ownDrawings, name)) return ownDrawings[name];
  const wearable = wearableBody(name, iconBody);
  if (wearable) return wearable;
  icons ??= loadIcons();
  const set = await icons;
  const known = Object.hasOwn(set.aliases, name) ? set.aliases[name]!.parent : name;
  return Object.hasOwn(set.icons, known) ? set.icons[known]!.body : undefined;
}

/** All Fluent emojis, each in one colour of skin. */
export async function iconNames(): Promise<string[]> {
  icons ??= loadIcons();
  return Object.keys((await icons).icons).filter((name) => !/(^|-)(dark|light|medium)($|-)/.test(name));
}

/** An archive of one badge with its words in each language, and a list of them. */
async function badgePackage(body: string, from: string, to: string, title: string): Promise<Uint8Array> {
  const files = await Promise.all(
    Object.keys(languages).map(async (code) => {
      const text = named(title, code);
      return [code, strToU8(badge(body, from, to, text))] as const;
    }),
  );
  const config = Object.fromEntries(files.map(([code]) => [code, `/${code}.svg`]));
  return zipSync({
    'config.txt': strToU8(JSON.stringify(config)),
    ...Object.fromEntries(files.map(([code, file]) => [`${code}.svg`, file])),
  });
}

/** Answers everything below "/pictures/". */
export async function servePictures(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const url = new URL(request.url!, 'http://service');
  const name = url.pathname.slice('/pictures/'.length).replace(/\.(svg|zip)$/, '');
  const body = await iconBody(name);
  if (!body) return void response.writeHead(404).end();
  const { searchParams } = url;
  const place = searchParams.get('photo') ?? '';
  const others = isPlace(place) ? (searchParams.get('with') ?? '').split(',').slice(0, 3) : [];
  const company = (await Promise.all(others.map(iconBody))).flatMap((other) => other ?? []);
  const title = searchParams.get('title') ?? '';
  const [, shape, from, to] =
    /^(wide|tall|square|poster|frame|paper|screen)-([0-9a-f]{6})-([0-9a-f]{6})$/i.exec(searchParams.get('card') ?? '') ?? [];
  const [, start, end] = /^([0-9a-f]{6})-([0-9a-f]{6})$/i.exec(searchParams.get('badge') ?? '') ?? [];
  if (start && url.pathname.endsWith('.zip')) {
    response.writeHead(200, { 'Content-Type': 'application/zip', 'Cache-Control': 'public, max-age=86400' });
    return void response.end(await badgePackage(body, start, end!, title.slice(0, LONGEST_NAME)));
  }
  const isScene = searchParams.has('scene');
  const motion = searchParams.get('moving') ?? '';
  const drawing = Object.hasOwn(motions, motion)
    ? `<g transform="translate(3.2 3.2) scale(.8)">${moving(body, motion as Motion)}</g>`
    : body;
  const svg = shape
    ? card(body, shape as keyof typeof sizes, from!, to!, title)
    : start
      ? badge(body, start, end!, title)
      : isScene
        ? scene(name, body)
        : isPlace(place)
          ? photo(place, [body, ...company])
          : `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 32 32">${drawing}</svg>`;
  // Some letters need the fonts of the device, and pixels don't move.
  const pixels =
    svg.includes('<text') || motion || isScene
      ? undefined
      : await pixelsFor(request.url!, `${url.pathname} ${shape} ${from ?? start} ${to ?? end} ${place} ${others} ${title}`, () => svg);
  response.writeHead(200, { 'Content-Type': pixels ? 'image/png' : 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
  response.end(pixels ?? svg);
}
