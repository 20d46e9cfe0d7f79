import type { CountryCode } from 'libphonenumber-js/min';
import type { NamedCountry } from '#l10n/countries';
import { dialCode } from '../countries/countries';

/**
 * The number as the service knows it, "+628123456789", however it was typed: with blanks, with the zero that is only
 * dialled inside the country, with the country's code once more, or in the digits of another script.
 */
export async function fullPhoneNumber(country: NamedCountry | undefined, typed: string): Promise<string> {
  const { parsePhoneNumberFromString } = await import('libphonenumber-js/min');
  const number = parsePhoneNumberFromString(typed, { defaultCountry: (country?.code ?? 'ID') as CountryCode, extract: false });
  return number?.number ?? `${dialCode(country)}${typed.replace(/\D/g, '')}`;
}
