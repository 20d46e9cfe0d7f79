/*
 * Follows the location header of calls through finding, forgetting and signing out, with position
 * and place lookup mocked, then checks how `readNames` picks a name from an answer.
 */
import { expect, test, vi } from 'vitest';
import { clientHeaders } from './rpc/headers';
import { endSession, startSession } from './session';
import { findWhereabouts, forgetWhereabouts, readNames } from './whereabouts';

vi.mock('#platform/position', () => ({ devicePosition: async () => ({ latitude: -6.9, longitude: 107.6 }) }));
vi.mock('#platform/transfer', () => ({ getFile: async () => new Blob(['{"city":"Bandung"}']) }));

test('calls tell where the device is until the person takes that back or signs out', async () => {
  // Builds the headers anew at each call, so every check sees the present state.
  const told = () => clientHeaders()['x-kesa-client-location'];
  startSession(1n, 'token');
  await findWhereabouts();
  expect(told()).toBe('-6.9,107.6');
  forgetWhereabouts();
  expect(told()).toBe('0.0,0.0');
  // Found once more, so that `endSession` has a position to take away.
  await findWhereabouts();
  endSession();
  expect(told()).toBe('0.0,0.0');
});

// The city comes first, then the locality, then the region; an empty text and null both count as
// missing. Absent code and postcode become empty texts.
test.each([
  ['a city', { city: 'Bandung', locality: 'Dago' }, 'Bandung'],
  ['a village', { city: '', locality: 'Ubud', principalSubdivision: 'Bali' }, 'Ubud'],
  ['a region', { city: null, principalSubdivision: 'Bali' }, 'Bali'],
])('what the outside service says of %s is a place', (_, answer, city) => {
  expect(readNames({ ...answer, countryName: 'Indonesia' })).toEqual({ city, country: 'Indonesia', countryCode: '', postcode: '' });
});

// A country alone is not enough: without city, locality or region it throws.
test('an answer without any name is none', () => {
  expect(() => readNames({ countryName: 'Indonesia' })).toThrow('no city');
});
