import texts from './names.json' with { type: 'json' };

const translations: Readonly<Record<string, Readonly<Record<string, string>>>> = texts;

/** Without the country: "pt" of "pt-BR" */
export const spokenIn = (language = ''): string => language.split('-', 1)[0]!;

/** What a kind of room, a filter or a banner is called in a language such as "pt-BR"; names of games stay as they are. */
export const named = (name: string, language: string): string => translations[name]?.[spokenIn(language)] ?? name;

/** The texts of a web page in a language, each by the words that stand in the page. */
export const textsIn = <Text extends string>(language: string, words: readonly Text[]) =>
  Object.fromEntries(words.map((text) => [text, named(text, language)])) as Readonly<Record<Text, string>>;

/** What has these words in its name there, by the names that the service uses. */
export const namesWith = (words: string, language: string): string[] =>
  Object.keys(translations).filter((name) => named(name, language).toLowerCase().includes(words.toLowerCase()));
