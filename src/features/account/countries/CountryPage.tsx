/*
 * Lists the countries from the `countries` signal, narrowed by a search, and treats a tap
 * according to the `source` parameter. Callers that asked for a country get it as the closing
 * value of the page; otherwise the choice goes to the profile. The list is drawn at once from what
 * is known and again when `refreshCountries` brings a new answer.
 */
import { useSignal } from '@preact/signals';
import { useEffect } from 'preact/hooks';
import type { PageProps } from '#core/pages';
import { lookupMessage } from '#l10n';
import type { NamedCountry } from '#l10n/countries';
import { EmptyStateView } from '#ui/lists/StatePlaceholder';
import { ThemedTopBar } from '#ui/pages/ThemedTopBar';
import { SearchField } from '#ui/write/SearchField';
import { changeCountry, confirmCountryChange } from './changeCountry';
import { countries, countryMatches, dialCode, refreshCountries } from './countries';

/** Who wants a country. Everybody else changes the one of the profile at once. */
const Source = { profile: 2, dialCode: 3, embedded: 4 };

export default function CountryPage({ parameters: { source = 1 }, page }: PageProps<'login/phone/country'>) {
  const search = useSignal('');
  useEffect(() => void refreshCountries(), []);
  const query = search.value.trim();
  // An empty query keeps the whole list, since any name includes ''. Where calling codes count,
  // the match is against the code with its plus, so both '62' and '+6' find a country with code
  // 62.
  const shown = countries.value.filter((country) => countryMatches(country, query, source !== Source.profile));

  // For the profile, a declined question or a failed call leaves the page open for another pick,
  // while the country that is already set closes it without asking.
  async function choose(country: NamedCountry) {
    if (source === Source.dialCode || source === Source.embedded) page.close(country);
    else if (source !== Source.profile) await changeCountry(country);
    else if (await confirmCountryChange(country)) page.close();
  }

  return (
    <div class="flex size-full flex-col">
      <ThemedTopBar title={lookupMessage('login_select_region_title')} />
      <SearchField value={search} hint={lookupMessage('search_input_tips')} class="px-4 py-1" />
      <ul class="min-h-0 flex-1 overflow-y-auto pb-[env(safe-area-inset-bottom)]">
        {shown.map((country) => (
          <li key={country.code}>
            <button
              type="button"
              class="pressable flex min-h-14 w-full items-center gap-3 px-4 text-start font-semibold text-base"
              onClick={() => void choose(country)}
            >
              <span aria-hidden="true">{country.flag}</span>
              <span class="min-w-0 flex-1 truncate">{country.localizedName}</span>
              {source === Source.dialCode && (
                <span dir="ltr" class="text-ink-quiet">
                  {dialCode(country)}
                </span>
              )}
            </button>
          </li>
        ))}
        {!shown.length && <EmptyStateView text={lookupMessage('search_empty')} class="pt-[154px]" />}
      </ul>
    </div>
  );
}
