import { computed, effect } from '@preact/signals';
import { logInfo } from '#core/log';
import { preferenceStore } from '#core/store/settings';
import { languageInUse, loadEnglish, type Messages } from './messages';

/** The languages of the app under their own names, in the order in which they are offered. */
export const languages = {
  en: 'English',
  id: 'Bahasa Indonesia',
  zh: '繁体中文',
  ar: 'العربية',
  vi: 'Tiếng Việt',
  hi: 'हिन्दी',
  ur: 'اردو',
  tl: 'Wikang Tagalog',
  th: 'ภาษาไทย',
  tr: 'Türkçe',
  ms: 'Bahasa Melayu',
  bn: 'বাংলা',
  ru: 'Русский',
  es: 'Español',
  pt: 'Português',
} as const;
export type LanguageCode = keyof typeof languages;

export const currentLanguage = computed(() => languageInUse.value.code);
export const isRightToLeft = computed(() => currentLanguage.value === 'ar' || currentLanguage.value === 'ur');

const files = import.meta.glob<Messages>('./languages/*.json', { import: 'default' });
const storedChoice = '_locale_code_key';
let wanted: LanguageCode | undefined;

/** The language that is shown, or will be as soon as its texts are there. */
export const wantedLanguage = (): LanguageCode => wanted ?? currentLanguage.value;

/** Shows the language that the person chose, or else the device's. The first screen waits for it. */
export async function startLanguage(): Promise<void> {
  const stored = preferenceStore.get(storedChoice, '');
  await show(findLanguage(stored ? [stored] : navigator.languages) ?? 'en');
  effect(() => {
    document.documentElement.lang = currentLanguage.value;
    document.documentElement.dir = isRightToLeft.value ? 'rtl' : 'ltr';
  });
}

/** Changes every text on the screen, and remembers the choice. Fails, and changes nothing, where the texts can't be had. */
export async function setLanguage(code: LanguageCode): Promise<void> {
  if (code === wanted) return;
  logInfo('locale_model', `locale switch from ${currentLanguage.value} to ${code}`);
  await show(code);
  preferenceStore.set(storedChoice, code);
}

/** The first of some locale names ("pt-BR", "fil") whose language the app speaks. */
export function findLanguage(locales: readonly string[]): LanguageCode | undefined {
  const renamed: Record<string, string> = { fil: 'tl', in: 'id' };
  return locales
    .map((locale) => locale.toLowerCase().split(/[-_]/)[0] ?? '')
    .map((code) => renamed[code] ?? code)
    .find((code): code is LanguageCode => Object.hasOwn(languages, code));
}

async function show(code: LanguageCode) {
  const before = wanted;
  wanted = code;
  try {
    const texts = await load(code);
    // Another language may have been chosen meanwhile.
    if (wanted === code) languageInUse.value = { code, texts };
  } catch (error) {
    if (wanted === code) wanted = before;
    throw error;
  }
}

async function load(code: LanguageCode): Promise<Messages> {
  const file = files[`./languages/${code}.json`];
  if (file) return file();
  await loadEnglish();
  return {};
}
