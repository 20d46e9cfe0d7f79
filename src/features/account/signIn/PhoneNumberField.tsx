/*
 * A text field for the national number, with a button in front that shows the calling code and
 * opens the list of countries. The number belongs to the caller, while a chosen country goes to
 * the shared country store and comes back through the country property.
 */
import type { Signal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import { openPage } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { NamedCountry } from '#l10n/countries';
import type { Country } from '#proto/core/country_pb';
import { TextField } from '#ui/write/TextField';
import { chooseCountry, dialCode, keepCountry, refreshCountries } from '../countries/countries';
import { loadPhoneRules } from './phoneNumber';

interface PhoneNumberFieldProps {
  number: Signal<string>;
  country: NamedCountry | undefined;
  error?: string;
}

/** A phone number behind the calling code of a country that can be changed. */
export function PhoneNumberField({ number, country, error }: PhoneNumberFieldProps) {
  // Both loads only add to what is there: the field is drawn at once and does not wait for them.
  useEffect(() => {
    void refreshCountries();
    void loadPhoneRules();
  }, []);

  useEffect(() => {
    // The country is kept only once there is a number to go with it; merely looking at the field
    // stores nothing. A change of either runs this again.
    if (number.value && country) keepCountry(country);
  }, [number.value, country]);

  async function changeCountry() {
    // Resolves when the list is closed. If it brings no country, the present one stays.
    const chosen = await openPage('login/phone/country', { source: 3 });
    if (chosen) chooseCountry(chosen as Country);
  }

  return (
    <TextField
      value={number}
      label={lookupMessage('login_phone_placeholder')}
      hint={lookupMessage('login_phone_placeholder')}
      type="tel"
      clearable
      autoComplete="tel-national"
      maxLength={20}
      autoFocus
      error={error}
      start={
        <button
          type="button"
          dir="ltr"
          aria-label={`${lookupMessage('login_select_region_title')} ${dialCode(country)}`}
          class="pressable touch-target min-w-13 text-start font-bold text-base"
          onClick={() => void changeCountry()}
        >
          {country?.flag} {dialCode(country)}
        </button>
      }
    />
  );
}
