import { computed, effect } from '@preact/signals';
import { logInfo } from '#core/log';
import { preferenceStore } from '#core/store/settings';
import { languageInUse, showAllTexts, showFirstTexts, wantedLanguage } from './texts';

/** The languages of the app under their own names, in the order in which they are offered. */
export const languages = {
  en: 'English',
  id: 'Bahasa Indonesia',
  zh: '繁體中文',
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

const storedChoice = '_locale_code_key';

/** Shows the language that the person chose, or else the device's. The first screen waits for it. */
export async function startLanguage(): Promise<void> {
  const stored = preferenceStore.get(storedChoice, '');
  await showFirstTexts(findLanguage(stored ? [stored] : navigator.languages) ?? 'en');
  effect(() => {
    document.documentElement.lang = currentLanguage.value;
    document.documentElement.dir = isRightToLeft.value ? 'rtl' : 'ltr';
  });
}

/** Changes every text on the screen, and remembers the choice. Fails, and changes nothing, where the texts can't be had. */
export async function setLanguage(code: LanguageCode): Promise<void> {
  if (code !== wantedLanguage()) logInfo('locale_model', `locale switch from ${currentLanguage.value} to ${code}`);
  await showAllTexts(code);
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
