/*
 * Answers requests for a game's pictures by finding the game in the address and then choosing one
 * of two ways. What is merely an emoji or an emoji on a card is passed on to the general picture
 * server under another address; rank signs and the guide to the player's ID are drawn here as SVG
 * and sent as pixels where possible. An unknown game or file gets a 404.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { WellKnownType } from '#proto/core/tags/tags_pb';
import { type RoomTab, roomTabOf } from '#server/configuration/tabs';
import { coverUrl, iconBody, pictureUrl, servePictures } from '#server/pictures/pictures';
import { pixelsOf, widthIn } from '#server/pictures/raster';
import { heroes } from './heroes';
import { collections, gamePicturesPath, tagId } from './tagCollections';

/**
 * The width used when the request names none.
 */
const LARGEST = 600;

/** From the lowest rank to the highest */
const metals = ['B5794A', 'A9B4C2', 'F2B632', '35C6C0', '4D88FF', '9770FF', 'FF5C8A', 'FF423A'] as const;

const heroColours: Readonly<Record<string, readonly [string, string]>> = {
  Tank: ['6FA8FF', '3D5BD9'],
  Fighter: ['FFB347', 'E0662B'],
  Assassin: ['B9A6FF', '6B3FD6'],
  Mage: ['7FE3FF', '2B8FD9'],
  Marksman: ['FFD36E', 'E8962E'],
  Support: ['9BE7A8', '2FA86B'],
};

/** What isn't a card with an emoji: the sign of a rank, and where a player finds the own ID in the game. */
const drawings = {
  // `place` counts from 0 for the lowest rank. There are eight metals, and a ninth rank would
  // begin again with the first one.
  rank: (body: string, place: number) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32" width="256" height="256">` +
    `<path d="M16 1.5 28.5 8v12.5L16 30.5 3.5 20.5V8z" fill="#${metals[place % metals.length]}" stroke="#fff" stroke-opacity=".5"/>` +
    `<path d="M16 5 25 9.7v9L16 26 7 18.7v-9z" fill="#fff" opacity=".28"/><svg x="9.5" y="8.5" width="13" height="13" viewBox="0 0 32 32">${body}</svg></svg>`,
  // The nine small squares stand for the digits of an ID. They start at 228 and are 32 apart, so
  // the last ends at 504, inside the frame that reaches from 208 to 538.
  whereIdStands: (body: string, finger: string, [from, to]: RoomTab['colours']) =>
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 640 260" width="640" height="260">` +
    `<linearGradient id="ground" x2="1" y2="1"><stop stop-color="#${from}"/><stop offset="1" stop-color="#${to}"/></linearGradient>` +
    `<rect width="640" height="260" fill="url(#ground)"/><rect x="40" y="36" width="560" height="188" rx="20" fill="#10162f" opacity=".72"/>` +
    `<circle cx="130" cy="130" r="58" fill="#fff" opacity=".16"/><svg x="88" y="88" width="84" height="84" viewBox="0 0 32 32">${body}</svg>` +
    `<rect x="216" y="74" width="210" height="24" rx="12" fill="#fff" opacity=".55"/>` +
    `<rect x="208" y="114" width="330" height="52" rx="12" fill="none" stroke="#ffd36e" stroke-width="5"/>` +
    `${Array.from({ length: 9 }, (_, at) => `<rect x="${228 + at * 32}" y="130" width="20" height="20" rx="5" fill="#ffd36e"/>`).join('')}` +
    `<svg x="470" y="150" width="80" height="80" viewBox="0 0 32 32">${finger}</svg></svg>`,
};

async function send(request: IncomingMessage, response: ServerResponse, svg: string): Promise<void> {
  // The query is cut from the name, since the width is passed separately. Without pixels the SVG
  // itself is sent, and the content type follows.
  const pixels = await pixelsOf(request.url!.replace(/\?.*/, ''), widthIn(request.url!) || LARGEST, () => svg);
  response.writeHead(200, { 'Content-Type': pixels ? 'image/webp' : 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
  response.end(pixels ?? svg);
}

/** The address under which the same picture is drawn for everybody, if it is an emoji on a card. */
function drawnElsewhere(file: string, { icon, colours }: RoomTab): string | undefined {
  // A hero can be asked for by number, as in "hero/101", or by the id that its tag has in the
  // collection.
  const hero = heroes.find(({ id, name }) => file === `hero/${id}` || file === tagId({ id: 'hero' }, name));
  // Each role used in the list of heroes needs its pair in heroColours, as a missing one would
  // break here.
  if (hero) return coverUrl(hero.icon, heroColours[hero.role]!, 'square');
  if (['icon', 'img', 'logo'].includes(file)) return pictureUrl(icon);
  if (['bg_game_edit', 'bg_room', 'add_tab'].includes(file)) return coverUrl(icon, colours, 'tall');
  return ['reg_game', 'game_user_profile'].includes(file) ? coverUrl(icon, colours, 'wide') : undefined;
}

/** Answers everything below "/usertags/": a game's logo, grounds and signs, for apps that don't bring them. */
export async function serveGamePictures(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const [path = '', search = ''] = request.url!.split('?');
  // "mobile_legends/hero/101.png" gives the game "mobile_legends" and the file "hero/101". An
  // address of another form leaves the id undefined, finds no game and ends in the 404 below.
  const [, id, file = ''] = /^([a-z_]+)\/([\w/]+)\.(?:png|jpg)$/.exec(path.slice(gamePicturesPath.length)) ?? [];
  const game = collections.find((collection) => collection.id === id);
  // Collections that aren't about a game have no tab, and so no pictures.
  const tab = game?.tabId && roomTabOf(game.tabId);
  if (!tab) return void response.writeHead(404).end();
  const elsewhere = drawnElsewhere(file, tab);
  if (elsewhere) {
    // The picture server reads the address from the request, so it is rewritten in place. The
    // query is kept, joined with "&" if the new address already has one, so that a wanted width
    // isn't lost.
    request.url = search ? `${elsewhere}${elsewhere.includes('?') ? '&' : '?'}${search}` : elsewhere;
    return servePictures(request, response);
  }
  const body = (await iconBody(tab.icon))!;
  if (file === 'bg_game_id_guide') {
    const finger = (await iconBody('backhand-index-pointing-up'))!;
    return send(request, response, drawings.whereIdStands(body, finger, tab.colours));
  }
  const ranks = game.questions.find(({ kind }) => kind === WellKnownType.RANK);
  // The general sign "game_rank_place" borrows the second metal. Otherwise the position among the
  // game's ranks picks the metal, so these must be listed from the lowest up. A game without
  // ranks, or an unknown file, gives -1 and a 404.
  const place = file === 'game_rank_place' ? 1 : (ranks?.tags?.findIndex((rank) => tagId(ranks, rank) === file) ?? -1);
  if (place < 0) return void response.writeHead(404).end();
  return send(request, response, drawings.rank(body, place));
}
