/*
 * Guards the translations against gaps that the compiler can't see, since a missing name silently
 * falls back to English. The tests compare the tables of texts with the list of languages, and
 * also look at finished records as a reader of one language would get them.
 */
import { expect, test } from 'vitest';
import { languages } from '#l10n/languageNames';
import chinese from '#l10n/languages/zh.json';
import refusals from '#server/base/refusalTexts.json';
import { seatEmojisIn } from '#server/room/emojis';
import { appConfigurationIn, reportReasons } from './appConfiguration';
import { named } from './names';
import names from './names.json';
import { tabInfoOf } from './tabRecords';
import { roomTabs } from './tabs';

const wanted = Object.keys(languages).filter((language) => language !== 'en');
/**
 * Sorted, because a translation may put its placeholders in another order: "{b} of {a}" and "{a}:
 * {b}" both give "{a},{b}". A text without placeholders gives an empty string.
 */
const valuesIn = (text: string) => String(text.match(/\{\w+\}/g)?.sort() ?? '');

test.each(Object.entries({ names, refusals }))('the %s are there in every language, with their values', (_, texts) => {
  // Collects all faults before comparing, so that one failed run names every language and text
  // concerned.
  const faults = Object.entries<Record<string, string>>(texts).flatMap(([english, translations]) =>
    wanted
      .filter((language) => !translations[language]?.trim() || valuesIn(translations[language]) !== valuesIn(english))
      .map((language) => `${language}: ${english}`),
  );
  expect(faults).toEqual([]);
});

test('every name that is proposed for a room fits, in every language', () => {
  const proposed = ['en', ...wanted].flatMap((language) => roomTabs.flatMap((tab) => tabInfoOf(tab, language).exampleRoomNameList ?? []));
  // Array.from counts code points, so an emoji outside the basic plane counts as one and not as
  // two.
  expect(proposed.filter((name) => Array.from(name).length > 24)).toEqual([]);
});

test('what people choose from is called in their language', () => {
  const reasons = Object.values(reportReasons).map((reason) => ({ name: named(reason, 'ar') }));
  // JSON has no bigint and stringify would throw on one, so these become strings.
  const lists = JSON.stringify([appConfigurationIn('ar'), seatEmojisIn('ar'), reasons], (_, value) =>
    typeof value === 'bigint' ? `${value}` : value,
  );
  const texts = Array.from(lists.matchAll(/"(?:defaultValue|name)":"(.*?)"/g), ([, text]) => text!);
  // Without this, a pattern that finds nothing would let the next check pass on an empty list.
  expect(texts.length).toBeGreaterThan(50);
  expect(texts.filter((text) => /[a-z]/i.test(text.replaceAll('Vemo', '')))).toEqual([]);
});

test('Chinese is written in traditional characters only', () => {
  // Big5 holds the characters of Taiwan and Hong Kong, in pairs of bytes.
  const range = (first: number, last: number) => Array.from({ length: last - first + 1 }, (_, more) => first + more);
  const seconds = [...range(0x40, 0x7e), ...range(0xa1, 0xfe)];
  // Every first byte is paired with every second one. Pairs that stand for nothing decode to a
  // replacement character, which is not Han and does no harm in the set.
  const pairs = range(0xa4, 0xf9).flatMap((first) => seconds.flatMap((second) => [first, second]));
  const traditional = new Set(new TextDecoder('big5').decode(new Uint8Array(pairs)));
  const texts = [...Object.values(chinese), ...Object.values({ ...names, ...refusals }).map(({ zh }) => zh)];
  expect(texts.filter((text) => text.match(/\p{Script=Han}/gu)?.some((character) => !traditional.has(character)))).toEqual([]);
});
