import { expect, test } from 'vitest';
import { languages } from '#l10n/languageNames';
import refusals from '#server/refusalTexts.json';
import { seatEmojisIn } from '#server/room/emojis';
import { appConfigurationIn, reportReasons } from './appConfiguration';
import { named } from './names';
import names from './names.json';
import { tabInfoOf } from './tabRecords';
import { roomTabs } from './tabs';

const wanted = Object.keys(languages).filter((language) => language !== 'en');
const valuesIn = (text: string) => String(text.match(/\{\w+\}/g)?.sort() ?? '');

test.each(Object.entries({ names, refusals }))('the %s are there in every language, with their values', (_, texts) => {
  const faults = Object.entries<Record<string, string>>(texts).flatMap(([english, translations]) =>
    wanted
      .filter((language) => !translations[language]?.trim() || valuesIn(translations[language]) !== valuesIn(english))
      .map((language) => `${language}: ${english}`),
  );
  expect(faults).toEqual([]);
});

test('every name that is proposed for a room fits, in every language', () => {
  const proposed = ['en', ...wanted].flatMap((language) => roomTabs.flatMap((tab) => tabInfoOf(tab, language).exampleRoomNameList ?? []));
  expect(proposed.filter((name) => Array.from(name).length > 24)).toEqual([]);
});

test('what people choose from is called in their language', () => {
  const reasons = Object.values(reportReasons).map((reason) => ({ name: named(reason, 'ar') }));
  const lists = JSON.stringify([appConfigurationIn('ar'), seatEmojisIn('ar'), reasons], (_, value) =>
    typeof value === 'bigint' ? `${value}` : value,
  );
  const texts = Array.from(lists.matchAll(/"(?:defaultValue|name)":"(.*?)"/g), ([, text]) => text!);
  expect(texts.length).toBeGreaterThan(50);
  expect(texts.filter((text) => /[a-z]/i.test(text.replaceAll('Vemo', '')))).toEqual([]);
});
