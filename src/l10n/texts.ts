import { signal } from '@preact/signals';
import type { LanguageCode } from './languageNames';
import type english from './languages/en.json';

export type MessageKey = keyof typeof english;
export type Messages = Readonly<Partial<Record<MessageKey, string>>>;

export const languageInUse = signal<{ code: LanguageCode; texts: Messages }>({ code: 'en', texts: {} });

// The build parts them (build/texts.ts), so that a newcomer needn't wait for what pages say that are opened later, or never.
// Elsewhere both are the same file. Vite reads it as data because its query ends like one.
const firstTexts = import.meta.glob<Messages>('./languages/*.json', { import: 'default' });
const otherTexts = import.meta.glob<Messages>('./languages/*.json', { import: 'default', query: '?others.json' });

let wanted: LanguageCode | undefined;
/** The language whose texts are all there. */
let complete: LanguageCode | undefined;

/** The language that is shown, or will be as soon as its texts are there. */
export const wantedLanguage = (): LanguageCode => wanted ?? languageInUse.peek().code;

/** Shows a language with the texts of the first screen. */
export async function showFirstTexts(code: LanguageCode): Promise<void> {
  wanted = code;
  const texts = await firstTexts[`./languages/${code}.json`]!();
  if (wanted === code && complete !== code) languageInUse.value = { code, texts };
}

/** Shows a language with all texts. Fails, and changes nothing, where they can't be had. */
export async function showAllTexts(code = wantedLanguage()): Promise<void> {
  const before = wanted;
  wanted = code;
  if (complete === code) return;
  try {
    const file = `./languages/${code}.json`;
    const [first, others] = await Promise.all([firstTexts[file]!(), otherTexts[file]!()]);
    // Another language may have been chosen meanwhile, or another page have waited for the same texts.
    if (wanted !== code || complete === code) return;
    complete = code;
    languageInUse.value = { code, texts: { ...first, ...others } };
  } catch (error) {
    if (wanted === code) wanted = before;
    throw error;
  }
}
