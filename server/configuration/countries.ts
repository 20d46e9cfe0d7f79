import { allCountries as knownCountries, type NamedCountry, readCountries } from '#l10n/countries';
import type { LanguageCode } from '#l10n/languageNames';

export { regionOf } from '#l10n/countries';

/** Served here, and not yet known to apps that have never reached a service. */
const addedLater = 'NO 47 no, CN 86 zh';

const lists = new Map<LanguageCode, NamedCountry[]>();

export function allCountries(language: LanguageCode): NamedCountry[] {
  const list = lists.get(language) ?? [...knownCountries(language), ...readCountries(addedLater, language)];
  lists.set(language, list);
  return list;
}

/** A country with its name in the reader's language. */
export const countryOf = (code: string, language: LanguageCode): NamedCountry | undefined =>
  allCountries(language).find((country) => country.code === code);
