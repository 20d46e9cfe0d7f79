import { type ReadonlySignal, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import { currentLanguage } from '#l10n';
import type { DecorationInfo } from '#proto/decoration/decoration_pb';

/** Pictures of one badge, by the language that their words are in */
type Words = ReadonlyMap<string, string>;

const known = new Map<string, ReadonlySignal<Words | undefined>>();

/** An archive's "config.txt" names a file for each language: {"ar": "/ar.svg"}. */
export async function readBadge(archive: Uint8Array): Promise<Map<string, Blob>> {
  const { strFromU8, unzipSync } = await import('fflate');
  const files = unzipSync(archive);
  const config: Record<string, string> = files['config.txt'] ? JSON.parse(strFromU8(files['config.txt'])) : {};
  const pictures = new Map<string, Blob>();
  for (const [language, path] of Object.entries(config)) {
    const file = files[path.replace(/^\//, '')];
    if (file) pictures.set(language, new Blob([file.slice()], { type: path.endsWith('.svg') ? 'image/svg+xml' : '' }));
  }
  return pictures;
}

/** Fetched once, however many people wear the badge. */
function wordsOf(address: string): ReadonlySignal<Words | undefined> {
  const found = known.get(address);
  if (found) return found;
  const words = signal<Words | undefined>(undefined);
  known.set(address, words);
  fetch(address)
    .then(async (response) => {
      const pictures = await readBadge(new Uint8Array(await response.arrayBuffer()));
      words.value = new Map([...pictures].map(([language, picture]) => [language, URL.createObjectURL(picture)]));
    })
    .catch((error) => logWarn('medal', `the badge ${address} can't be read`, error));
  return words;
}

/** The picture of a badge, with its words in the reader's language where it has some. */
export function badgePicture({ url, imgUrl }: Pick<DecorationInfo, 'url' | 'imgUrl'>): string {
  if (!/\.zip($|\?)/.test(url)) return imgUrl || url;
  return wordsOf(url).value?.get(currentLanguage.value) ?? imgUrl;
}
