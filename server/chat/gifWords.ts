import { readFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import { findLanguage } from '#l10n/languageNames';

type Annotations = Readonly<Record<string, { default?: readonly string[]; tts?: readonly string[] }>>;

/** What Unicode calls some of the app's languages */
const ownCodes: Readonly<Record<string, string>> = { tl: 'fil', zh: 'zh-Hant' };

async function annotationsIn(language: string): Promise<Annotations> {
  const path = `cldr-annotations-full/annotations/${ownCodes[language] ?? language}/annotations.json`;
  const file = await readFile(fileURLToPath(import.meta.resolve(path)), 'utf8');
  return JSON.parse(file).annotations.annotations;
}

/** "Cat face" is the picture "cat-face". */
const pictureNamed = (name = '') =>
  name
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f’“”!.]/g, '')
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

const known = new Map<string, Promise<ReadonlyMap<string, string>>>();

async function load(language: string): Promise<ReadonlyMap<string, string>> {
  const [english, own] = await Promise.all([annotationsIn('en'), annotationsIn(language)]);
  return new Map(
    Object.entries(english).map(([sign, { tts, default: words = [] }]) => [
      pictureNamed(tts?.[0]),
      ` ${[...words, ...(own[sign]?.default ?? []), ...(own[sign]?.tts ?? [])].join(' ').toLowerCase()}`,
    ]),
  );
}

/** The words under which people of a language look for each picture; in English where it isn't one of the app's. */
export function wordsIn(language: string): Promise<ReadonlyMap<string, string>> {
  const code = findLanguage([language]) ?? 'en';
  const words = known.get(code) ?? load(code).catch(() => (code === 'en' ? new Map<string, string>() : wordsIn('en')));
  known.set(code, words);
  return words;
}
