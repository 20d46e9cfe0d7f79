import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { cacheFolder, readEmoji } from './emojis.ts';
import { drawPixels } from './pixels.ts';

/** A drawing names the emojis in it and how many pixels wide each is needed: "emoji:crown:144". */
const named = /emoji:([\w-]+):(\d+)/g;
const underway = new Map<string, Promise<Buffer>>();

async function draw(name: string, width: number): Promise<Buffer> {
  const kept = join(cacheFolder, `${name}-${width}.webp`);
  if (existsSync(kept)) return readFileSync(kept);
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 32 32" width="32" height="32">${readEmoji(name)}</svg>`;
  const picture = await drawPixels({ svg, width });
  mkdirSync(cacheFolder, { recursive: true });
  writeFileSync(`${kept}.${process.pid}`, picture);
  renameSync(`${kept}.${process.pid}`, kept);
  return picture;
}

/** An emoji as pixels. With their many lights and shadows, drawings would be slow on a phone. */
function pictureOf(name: string, width: number): Promise<Buffer> {
  const key = `${name} ${width}`;
  const picture = underway.get(key) ?? draw(name, width);
  underway.set(key, picture);
  return picture;
}

/** Puts an address in the place of each emoji that a drawing names. */
export async function withEmojiPictures(text: string, addressOf: (picture: Buffer, name: string) => string): Promise<string> {
  const found = await Promise.all(
    Array.from(
      text.matchAll(named),
      async ([mark, name = '', width]) => [mark, addressOf(await pictureOf(name, Number(width)), name)] as const,
    ),
  );
  const addresses = new Map(found);
  return text.replace(named, (mark) => addresses.get(mark) ?? mark);
}

export const asData = (picture: Buffer): string => `data:image/webp;base64,${picture.toString('base64')}`;
