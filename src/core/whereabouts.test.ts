import { expect, test } from 'vitest';
import { readNames } from './whereabouts';

test.each([
  ['a city', { city: 'Bandung', locality: 'Dago' }, 'Bandung'],
  ['a village', { city: '', locality: 'Ubud', principalSubdivision: 'Bali' }, 'Ubud'],
  ['a region', { city: null, principalSubdivision: 'Bali' }, 'Bali'],
])('what the outside service says of %s is a place', (_, answer, city) => {
  expect(readNames({ ...answer, countryName: 'Indonesia' })).toEqual({ city, country: 'Indonesia', countryCode: '', postcode: '' });
});

test('an answer without any name is none', () => {
  expect(() => readNames({ countryName: 'Indonesia' })).toThrow('no city');
});
