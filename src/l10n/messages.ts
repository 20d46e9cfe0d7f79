import { computed, signal } from '@preact/signals';
import { logWarn } from '#core/log';
import type { messageArgumentNames } from './argumentNames';
import type { LanguageCode } from './languageNames';
import { languageInUse, type MessageKey, type Messages, showAllTexts } from './texts';

type ArgumentNames = typeof messageArgumentNames;
type KeyWithArguments = keyof ArgumentNames;
/** The keys of texts that need no values: what a table or a parameter holds that names a text. */
export type PlainMessageKey = Exclude<MessageKey, KeyWithArguments>;

type Value = string | number | bigint;
/** The values that one text needs, by their names. Numbers and dates come in as they shall be read. */
export type MessageArguments<K extends KeyWithArguments> = Readonly<Record<ArgumentNames[K][number], Value>>;

/** Texts that the server has corrected since this app was built. They go first. */
export const newerMessages = signal<Partial<Record<LanguageCode, Messages>>>({});

/** What the app itself has for a key, as far as it is there. */
export const ownText = (key: string): string | undefined => {
  const { code, texts } = languageInUse.value;
  return newerMessages.value[code]?.[key as MessageKey] ?? texts[key as MessageKey];
};

/**
 * The text of a key in the current language; nothing until it is there.
 * A view that asks while it draws is drawn again when the language changes.
 *
 *     lookupMessage('cancel')
 *     lookupMessage('x_waiting', { n: 3 })
 */
export function lookupMessage<K extends MessageKey>(key: K, ...values: K extends KeyWithArguments ? [MessageArguments<K>] : []): string {
  const text = ownText(key) ?? fetchText();
  const [known] = values;
  return known ? formatMessage(text, known) : text;
}

/** Whatever is asked for comes with all texts, and what shows it is drawn again. */
function fetchText() {
  showAllTexts().catch((error: unknown) => logWarn('l10n', 'the texts could not be loaded', error));
  return '';
}

const place = /\{(\w+)(?:, (select|plural),((?: \w+ \{[^{}]*\})+))?\}/g;

/**
 * Puts the values into their places: `{n} waiting`. A place can also choose its words, by a value or by what the
 * language's grammar wants beside a number: `{gender, select, female {She} other {He}} is busy`,
 * `{n, plural, one {# post} other {# posts}}`.
 */
export function formatMessage(text: string, values: Readonly<Record<string, Value>>): string {
  return text.replace(place, (_, name: string, kind?: string, choices?: string) => {
    const value = String(values[name]);
    if (!choices) return apart(value, text);
    return kind === 'select'
      ? chooseWord(choices, value)
      : chooseWord(choices, numberRules.value.select(Number(value))).replace('#', () => value);
  });
}

/** Tells which of a language's forms stands beside a number; beside "12K", which isn't one, the form for all others. */
const numberRules = computed(() => new Intl.PluralRules(languageInUse.value.code));

/** Which way a text is read, by its first letter; nothing for numbers and signs. */
const isRightToLeft = (text: string) => {
  const [letter] = text.replace(place, '').match(/\p{L}/u) ?? [];
  return letter && /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/.test(letter);
};

/**
 * A name that is read in the other direction would turn the words around it, and so would Arabic with "+62 812 345".
 * Invisible marks keep it apart, and say before it which way the whole is read, should it stand at the beginning.
 */
export function apart(value: string, text: string): string {
  const [own, around] = [isRightToLeft(value), isRightToLeft(text)];
  const isTurned = around !== undefined && (own === undefined ? around && /\D/.test(value) : own !== around);
  return isTurned && !value.includes('://') ? `${around ? '\u200f' : '\u200e'}\u2068${value}\u2069` : value;
}

const commas: Partial<Record<LanguageCode, string>> = { ar: '، ', ur: '، ', zh: '、' };

/** What stands between the words of a list: "Food, music". */
export const comma = (): string => commas[languageInUse.value.code] ?? ', ';

/** The names of the values that a text has places for. */
export const placesIn = (text: string): string[] => Array.from(text.matchAll(place), ([, name]) => name!);

function chooseWord(choices: string, value: string) {
  const words = new Map(Array.from(choices.matchAll(/(\w+) \{([^{}]*)\}/g), ([, choice, word]) => [choice, word]));
  return words.get(value) ?? words.get('other') ?? '';
}
