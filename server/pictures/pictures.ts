import type { IncomingMessage, ServerResponse } from 'node:http';
import { strToU8, zipSync } from 'fflate';
import { languages } from '#l10n/languageNames';
import { named } from '#server/configuration/names';
import { emojiNames, readEmoji } from '#ui/pictures/plugin/emojis';
import { type CardShape, type Colours, drawBadge, drawCard, isCardShape } from './cards';
import { drawScene, isMotion, type Motion, moving } from './motions';
import { ownDrawings } from './ownDrawings';
import { isPlace, type Place, photo } from './photos';
import { pixelsOf, widthIn } from './raster';
import { wearableBody } from './wearables';

/** Address of a picture that this service draws itself: a Fluent emoji by name, such as "rose". */
export const pictureUrl = (icon: string): string => `/pictures/${icon}.svg`;

/**
 * The same on a card of two colours ("9770FF"): "wide" for banners, which may say something, "tall" dark and glowing
 * for rooms, "paper" pale to be written on, "poster" for what is announced with a word or two, "frame" an edge alone, to lie over a room in a list.
 */
export const coverUrl = (icon: string, [from, to]: Colours, shape: CardShape = 'wide', title = ''): string =>
  `/pictures/${icon}.svg?card=${shape}-${from}-${to}${title && `&title=${encodeURIComponent(title)}`}`;

/** A small coloured label with an icon and a word, to be shown 16 pixels high. */
export const badgeUrl = (icon: string, [from, to]: Colours, title: string): string =>
  `/pictures/${icon}.svg?badge=${from}-${to}&title=${encodeURIComponent(title)}`;

/** The same badge in all languages at once: what stands beside somebody in a room is read by everybody there. */
export const badgePackageUrl = (icon: string, colours: Colours, title: string): string =>
  badgeUrl(icon, colours, title).replace('.svg', '.zip');

/** A Fluent emoji that moves, for stickers. */
export const movingPictureUrl = (icon: string, motion: Motion): string => `/pictures/${icon}.svg?moving=${motion}`;

/** An emoji that moves before a coloured ground, as people search for it among GIFs. Its name decides how it looks. */
export const sceneUrl = (icon: string): string => `/pictures/${icon}.svg?scene=1`;

/** What somebody saw somewhere, as people post it: an emoji, and up to three others around it. */
export const photoUrl = (place: Place, [icon, ...others]: readonly string[]): string =>
  `/pictures/${icon}.svg?photo=${place}&with=${others.join()}`;

const LONGEST_NAME = 80;
/** Widths in pixels */
const LARGE = 432;
const SMALL = 144;

/** What is drawn inside the 32 by 32 units of a Fluent emoji, or of an own drawing. */
export async function iconBody(name: string): Promise<string | undefined> {
  if (name.length > LONGEST_NAME) return undefined; // a medal on a medal on a medal …
  if (Object.hasOwn(ownDrawings, name)) return ownDrawings[name];
  return wearableBody(name, iconBody) ?? readEmoji(name);
}

/** All Fluent emojis, each in one colour of skin. */
export const iconNames = (): string[] => emojiNames().filter((name) => !/(^|-)(dark|light|medium)($|-)/.test(name));

const small = (content: string) => `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 32 32">${content}</svg>`;

/**
 * The same as pixels, for what phones put together by themselves, such as animations: there, a drawing with all its lights
 * and shadows would be slow. `width` is how many pixels the icon gets on the sharpest screens.
 */
export async function iconPixels(name: string, width = LARGE): Promise<string | undefined> {
  const body = await iconBody(name);
  const pixels = body && (await pixelsOf(`${name} `, width, () => small(body)));
  return pixels ? `<image width="32" height="32" href="data:image/webp;base64,${pixels.toString('base64')}"/>` : body;
}

/** An archive of one badge with its words in each language, and a list of them. */
function badgePackage(body: string, colours: Colours, title: string): Uint8Array {
  const codes = Object.keys(languages);
  return zipSync({
    'config.txt': strToU8(JSON.stringify(Object.fromEntries(codes.map((code) => [code, `/${code}.svg`])))),
    ...Object.fromEntries(codes.map((code) => [`${code}.svg`, strToU8(drawBadge(body, colours, named(title, code)))])),
  });
}

interface Drawing {
  svg: string;
  /** Tells it from all others of this icon, whatever else its address says. What moves has none: pixels don't. */
  key?: string;
}

const coloursIn = (text: string): Colours | undefined => {
  const [, from, to] = /^([0-9a-f]{6})-([0-9a-f]{6})$/i.exec(text) ?? [];
  return from && to ? [from, to] : undefined;
};

/** What the rest of an address makes of an icon: see the functions above that write it. */
async function draw(name: string, bodyOf: typeof iconBody, asked: (name: string) => string): Promise<Drawing | undefined> {
  const body = await bodyOf(name);
  if (!body) return undefined;
  const title = asked('title');
  const [shape = '', ...colours] = asked('card').split('-');
  const ground = coloursIn(colours.join('-'));
  if (ground && isCardShape(shape)) return { svg: drawCard(body, shape, ground, title), key: `${shape} ${ground} ${title}` };
  const label = coloursIn(asked('badge'));
  if (label) return { svg: drawBadge(body, label, title), key: `badge ${label} ${title}` };
  if (asked('scene')) return { svg: drawScene(name, body) };
  const place = asked('photo');
  if (isPlace(place)) {
    const others = asked('with').split(',').slice(0, 3);
    const company = (await Promise.all(others.map((other) => bodyOf(other)))).flatMap((other) => other ?? []);
    return { svg: photo(place, [body, ...company]), key: `${place} ${others}` };
  }
  const motion = asked('moving');
  if (isMotion(motion)) return { svg: small(`<g transform="translate(3.2 3.2) scale(.8)">${moving(body, motion)}</g>`) };
  return { svg: small(body), key: '' };
}

/** Answers everything below "/pictures/". */
export async function servePictures(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname, searchParams } = new URL(request.url!, 'http://service');
  const asked = (name: string) => searchParams.get(name) ?? '';
  const send = (type: string, content: string | Uint8Array) =>
    void response.writeHead(200, { 'Content-Type': type, 'Cache-Control': 'public, max-age=86400' }).end(content);
  const name = pathname.slice('/pictures/'.length).replace(/\.(svg|zip)$/, '');
  const drawing = await draw(name, iconBody, asked);
  if (!drawing) return void response.writeHead(404).end();
  const label = coloursIn(asked('badge'));
  if (label && pathname.endsWith('.zip')) {
    return send('application/zip', badgePackage((await iconPixels(name, SMALL))!, label, asked('title').slice(0, LONGEST_NAME)));
  }
  const { svg, key } = drawing;
  const needsFonts = svg.includes('<text'); // those of the device
  const width = widthIn(request.url!) || (key === '' ? LARGE : 0);
  const pixels = key === undefined || needsFonts || !width ? undefined : await pixelsOf(`${name} ${key}`, width, () => svg);
  if (pixels) return send('image/webp', pixels);
  send('image/svg+xml', (await draw(name, iconPixels, asked))!.svg);
}
