import { expect, test } from 'vitest';
import { languages } from '#l10n/language';
import refusals from '#server/refusalTexts.json';
import names from './names.json';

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
