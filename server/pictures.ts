/*
 * Draws pictures as SVG out of a set of emoji icons, plain or on a card of two colours.
 * `pictureUrl` and `coverUrl` write the addresses that `servePictures` takes apart again, so both
 * sides must change together.
 */
import { readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';

interface IconSet {
  icons: Record<string, { body: string }>;
  aliases: Record<string, { parent: string }>;
  width: number;
}

/**
 * Holds the promise, not the result, so that requests arriving during the first read share it.
 */
let icons: Promise<IconSet> | undefined;
const loadIcons = async (): Promise<IconSet> =>
  JSON.parse(await readFile(new URL(import.meta.resolve('@iconify-json/fluent-emoji-flat/icons.json')), 'utf8'));

/** Address of a picture that this service draws itself: a Fluent emoji by name, such as "rose". */
export const pictureUrl = (icon: string): string => `/pictures/${icon}.svg`;

/** The same on a card of two colours ("9770FF"), for banners and backgrounds. */
export const coverUrl = (icon: string, [from, to]: readonly [string, string], shape: 'wide' | 'tall' | 'square' = 'wide'): string =>
  `/pictures/${icon}.svg?card=${shape}-${from}-${to}`;

const sizes = { wide: [700, 260], tall: [390, 844], square: [200, 200] } as const;

/**
 * For "wide", the icon measures 260 * 0.72 = 187.2 and stands at x = 700 - 187.2 * 1.15 = 484.72,
 * near the right edge, and y = 36.4, halfway up. The other shapes centre it across; "tall" puts it
 * near the top and makes it half transparent.
 */
function card(body: string, iconSize: number, shape: keyof typeof sizes, from: string, to: string) {
  const [width, height] = sizes[shape];
  const size = Math.min(width, height) * (shape === 'square' ? 0.62 : 0.72);
  const x = shape === 'wide' ? width - size * 1.15 : (width - size) / 2;
  const y = shape === 'tall' ? height * 0.12 : (height - size) / 2;
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" width="${width}" height="${height}">` +
    `<linearGradient id="card" x1="0" y1="0" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="${width}" height="${height}" fill="url(#card)"/>` +
    `<circle cx="${x + size / 2}" cy="${y + size / 2}" r="${size * 0.78}" fill="#fff" opacity=".14"/>` +
    `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 ${iconSize} ${iconSize}"${shape === 'tall' ? ' opacity=".5"' : ''}>${body}</svg></svg>`
  );
}

/** Answers everything below "/pictures/". */
export async function servePictures(request: IncomingMessage, response: ServerResponse): Promise<void> {
  icons ??= loadIcons();
  const set = await icons;
  // A request carries only the path, and `URL` needs a base to read it; the host in it is not
  // used.
  const url = new URL(request.url!, 'http://service');
  const name = url.pathname.slice('/pictures/'.length).replace(/\.svg$/, '');
  // `Object.hasOwn` keeps names such as "constructor" from finding what objects inherit. An alias
  // leads to its parent in one step.
  const icon = Object.hasOwn(set.icons, name)
    ? set.icons[name]
    : Object.hasOwn(set.aliases, name)
      ? set.icons[set.aliases[name]!.parent]
      : undefined;
  if (!icon) return void response.writeHead(404).end();
  // Shape and colours go into the markup as they are, so the pattern admits only three shapes and
  // six hex digits for each colour. Without a match `shape` is undefined and the plain icon is
  // drawn.
  const [, shape, from, to] = /^(wide|tall|square)-([0-9a-f]{6})-([0-9a-f]{6})$/i.exec(url.searchParams.get('card') ?? '') ?? [];
  const svg = shape
    ? card(icon.body, set.width, shape as keyof typeof sizes, from!, to!)
    : `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" viewBox="0 0 ${set.width} ${set.width}">${icon.body}</svg>`;
  // May be kept for a day, so a changed drawing can take that long to appear.
  response.writeHead(200, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' }).end(svg);
}
