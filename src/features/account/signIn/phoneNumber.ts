import type { CountryCode } from 'libphonenumber-js/min';
import { logWarn } from '#core/log';
import type { NamedCountry } from '#l10n/countries';
import { latinDigits } from '#l10n/digits';
import { dialCode } from '../countries/countries';

/**
 * The number as the service knows it, "+628123456789", however it was typed: with blanks, with the zero that is only
 * dialled inside the country, with the country's code once more, or in the digits of another script.
 */
export async function readPhoneNumber(country: NamedCountry | undefined, typed: string): Promise<{ phone: string; countryCode: string }> {
  const rules = await loadPhoneRules();
  const number = rules?.parsePhoneNumberFromString(typed, { defaultCountry: (country?.code ?? 'ID') as CountryCode, extract: false });
  return {
    phone: number?.number ?? `${dialCode(country)}${latinDigits(typed).replace(/\D/g, '').replace(/^0+/, '')}`,
    // Whoever types "+49 …" is in Germany, whatever stands before the field. Some countries share a calling code.
    countryCode: (number && dialCode(country) !== `+${number.countryCallingCode}` && number.country) || country?.code || '',
  };
}

/** Pages that ask for a number load the rules early, so that they are there when the network is not. */
export const loadPhoneRules = () =>
  import('libphonenumber-js/min').catch((error) => logWarn('phone', 'the rules for phone numbers could not be loaded', error));
