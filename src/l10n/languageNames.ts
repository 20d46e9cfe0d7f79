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

/** The first of some locale names ("pt-BR", "fil") whose language the app speaks. */
export function findLanguage(locales: readonly string[]): LanguageCode | undefined {
  const renamed: Record<string, string> = { fil: 'tl', in: 'id' };
  return locales
    .map((locale) => locale.toLowerCase().split(/[-_]/)[0] ?? '')
    .map((code) => renamed[code] ?? code)
    .find((code): code is LanguageCode => Object.hasOwn(languages, code));
}
