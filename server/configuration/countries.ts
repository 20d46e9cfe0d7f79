import type { MessageInitShape } from '@bufbuild/protobuf';
import { countries, getEmojiFlag, type TCountryCode } from 'countries-list';
import type { CountrySchema } from '#proto/core/country_pb';

type Country = MessageInitShape<typeof CountrySchema>;

/** The group of countries that share rooms, gifts and rankings. */
export const regionOf = (country: string): string =>
  country === 'ID' || country === 'HK' ? 'indonesian' : country === 'TH' ? 'thai' : 'arabic';

/** Indonesia first, then the countries around the Gulf and the Mediterranean, then the rest of the world. */
const firstCodes = 'ID SA AE EG IQ KW QA BH OM JO LB MA DZ TN LY YE SY PS SD'.split(' ') as TCountryCode[];
const codes = [...firstCodes, ...(Object.keys(countries) as TCountryCode[]).filter((code) => !firstCodes.includes(code))];

/** A country with its name in the reader's language. */
export function countryOf(code: string, language: string): Country | undefined {
  const country = countries[code as TCountryCode];
  return (
    country && {
      code,
      flag: getEmojiFlag(code as TCountryCode),
      callingCodes: country.phone,
      localizedName: new Intl.DisplayNames([language, 'en'], { type: 'region' }).of(code) ?? country.name,
      languages: country.languages,
      region: regionOf(code),
    }
  );
}

export const allCountries = (language: string): Country[] => codes.map((code) => countryOf(code, language)!);
