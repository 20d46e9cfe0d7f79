/*
 * Checks the order in which `countryFor` picks: the region of the device first, then a kept
 * country that outlasts a refresh, then an explicit choice above both.
 */
import { create } from '@bufbuild/protobuf';
import { expect, test } from 'vitest';
import { deviceLanguage, provideHeader } from '#core/rpc/headers';
import { CountrySchema } from '#proto/core/country_pb';
import { connectToService } from '#testing';
import { chooseCountry, countryFor, keepCountry, refreshCountries } from './countries';

await connectToService();

test('the device tells the country at once, and no late answer changes it behind a number that somebody types', async () => {
  const here = countryFor()!;
  expect(here.code).toBe(new Intl.Locale(deviceLanguage).maximize().region);
  keepCountry(here);
  provideHeader('System-Language', () => 'de-DE');
  await refreshCountries();
  // `begun` ranks above whatever country code the answer brought.
  expect(countryFor()!.code).toBe(here.code);
  // An explicit choice still wins over the kept country.
  chooseCountry(create(CountrySchema, { code: 'FR' }));
  expect(countryFor()!.code).toBe('FR');
});
