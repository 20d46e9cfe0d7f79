import { fromBinary, toBinary } from '@bufbuild/protobuf';
import { computed, signal } from '@preact/signals';
import { logInfo, logWarn } from '#core/log';
import { unaryCall } from '#core/rpc';
import { deviceLanguage } from '#core/rpc/headers';
import { preferenceStore } from '#core/store/settings';
import { currentLanguage } from '#l10n';
import { allCountries, type NamedCountry } from '#l10n/countries';
import { Auth, type GetSupportCountriesResp } from '#proto/auth/auth_pb';
import { type Country, CountrySchema } from '#proto/core/country_pb';

const FRESH_MS = 6 * 3_600_000;
const lastChoice = 'last_select_country';

const answer = signal<GetSupportCountriesResp | undefined>(undefined);
let language = '';
let fetchedAt = Number.NEGATIVE_INFINITY;

/** The countries that the service knows, or those that the app knows by itself until it has answered. */
export const countries = computed<readonly NamedCountry[]>(() => answer.value?.countries ?? allCountries(currentLanguage.value));
/** What the device says of itself is there at once; the service may know better. */
const countryHere = computed(() => answer.value?.ipCountryCode ?? new Intl.Locale(deviceLanguage).maximize().region ?? 'ID');

export async function refreshCountries(): Promise<void> {
  if (answer.value && language === currentLanguage.value && Date.now() - fetchedAt < FRESH_MS) return;
  const asked = currentLanguage.value;
  try {
    answer.value = await unaryCall(Auth.method.getSupportCountries, {}, { silent: true, timeoutMs: 15_000 });
    language = asked;
    fetchedAt = Date.now();
  } catch (error) {
    logWarn('countries', 'not refreshed', error);
  }
}

function readLastChoice(): Country | undefined {
  try {
    const text = preferenceStore.get(lastChoice, '').replaceAll('-', '+').replaceAll('_', '/');
    return text
      ? fromBinary(
          CountrySchema,
          Uint8Array.from(atob(text), (char) => char.charCodeAt(0)),
        )
      : undefined;
  } catch (error) {
    logWarn('countries', 'the last choice can not be read', error);
    return undefined;
  }
}

const chosen = signal<NamedCountry | undefined>(readLastChoice());

export function chooseCountry(country: Country): void {
  logInfo('countries', `storeLastSelectCountry ${country.code}`);
  const bytes = toBinary(CountrySchema, country);
  const text = btoa(String.fromCharCode(...bytes));
  preferenceStore.set(lastChoice, text.replaceAll('+', '-').replaceAll('/', '_'));
  chosen.value = country;
}

const begun = signal<NamedCountry | undefined>(undefined);

/** From now on no late answer changes the country: a number stands behind its calling code. */
export function keepCountry(country: NamedCountry): void {
  begun.value ??= country;
}

/** The country chosen last, else the one asked for, else the one that the person seems to be in. */
export function countryFor(asked = ''): NamedCountry | undefined {
  const find = (code: string) => countries.value.find((country) => country.code === code);
  return chosen.value ?? begun.value ?? find(asked.toUpperCase()) ?? find(countryHere.value);
}

export const dialCode = (country: NamedCountry | undefined): string => `+${country?.callingCodes[0] ?? 62}`;

/** By its name, and by its calling code where that is what one looks for. */
export function countryMatches({ localizedName, callingCodes }: NamedCountry, query: string, byCode: boolean): boolean {
  const wanted = query.toLowerCase();
  return localizedName.toLowerCase().includes(wanted) || (byCode && callingCodes.some((code) => `+${code}`.includes(wanted)));
}
