/*
 * Answers searches for moving pictures, and lists those in fashion, from the app's own set. The
 * query is cut into words, the names are filtered by them or put in order, and one page is turned
 * into records.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { sceneSize } from '#server/pictures/motions';
import { iconNames, pictureUrl, sceneUrl } from '#server/pictures/pictures';
import { wordsIn } from './gifWords';
import { rankForSticker } from './stickers';

const MOST = 50;
const unspaced: ReadonlySet<string> = new Set(['th', 'zh']);

/** What is in fashion comes first. */
const hot =
  'face-with-tears-of-joy smiling-face-with-heart-eyes party-popper fire red-heart clapping-hands loudly-crying-face rocket cat-face dancer see-no-evil-monkey trophy hugging-face hot-beverage thumbs-up zany-face unicorn partying-face face-blowing-a-kiss skull musical-notes pizza ghost sleeping-face collision video-game hundred-points'.split(
    ' ',
  );

/**
 * The still picture is square: its height is the width of the scene.
 */
const recordOf = (name: string) => {
  const [url, { width, height }] = [sceneUrl(name), sceneSize(name)];
  const picture = { url, webp: url, width: `${width}`, height: `${height}` };
  const still = { url: pictureUrl(name), width: `${width}`, height: `${width}` };
  return {
    type: 'gif',
    id: name,
    title: name.replaceAll('-', ' '),
    images: { original: picture, fixed_width: picture, fixed_width_small_still: still },
  };
};

/** Answers "/gifs/trending" and "/gifs/search?q=" as the service GIPHY does, with a set of its own. */
export async function serveGifs(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const { pathname, searchParams } = new URL(request.url!, 'http://service');
  const words = (searchParams.get('q') ?? '')
    .toLowerCase()
    .split(/[^\p{L}\p{M}\p{N}]+/u)
    .filter(Boolean);
  const language = searchParams.get('lang') ?? 'en';
  // Pictures that have a rank as stickers are left out of both answers.
  const names = iconNames().filter((name) => !rankForSticker(name));
  const isSearch = pathname.endsWith('/search');
  // Names and meanings are compared with a space in front, so a word matches from its beginning:
  // "cat" finds "cats" but not "education".
  const meanings = isSearch ? await wordsIn(language) : new Map<string, string>();
  // Some languages write no spaces between words.
  const isCalled = (name: string, word: string) =>
    ` ${name.replaceAll('-', ' ')}${meanings.get(name) ?? ''}`.includes(unspaced.has(language) ? word : ` ${word}`);
  // A search without words finds nothing. Otherwise the fashionable names that exist come first,
  // and the Set drops their second appearance.
  const found = isSearch
    ? names.filter((name) => words.length && words.every((word) => isCalled(name, word)))
    : [...new Set([...hot.filter((name) => names.includes(name)), ...names])];
  // A missing value gives the fallback, "7.9" gives 7, and "-5" or "abc" gives 0. A limit of 200
  // is then cut to 50.
  const whole = (key: string, fallback: number) => Math.max(0, Math.floor(Number(searchParams.get(key) ?? fallback)) || 0);
  const offset = whole('offset', 0);
  const page = found.slice(offset, offset + Math.min(MOST, whole('limit', 25)));
  const answer = {
    data: page.map(recordOf),
    pagination: { total_count: found.length, count: page.length, offset },
    meta: { status: 200, msg: 'OK' },
  };
  response.writeHead(200, { 'Content-Type': 'application/json' }).end(JSON.stringify(answer));
}
