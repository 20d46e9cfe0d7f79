/*
 * Checks which city a position gets, and that requests are sent on when another service is given.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { expect, test, vi } from 'vitest';
import { cityNear, placeNamesPath, servePlaceNames } from './places';

// Longitude -185.3 is the same meridian as 174.7. With NaN every distance is NaN, which is never
// below the limit, so no city remains.
test.each([
  ['beside a city', -6.3, 106.9, 'Jakarta'],
  ['across the date line', -36.8, -185.3, 'Auckland'],
  ['in the middle of an ocean', 0, -30, undefined],
  ['that is none', Number.NaN, 1, undefined],
])('a position %s', (_, latitude, longitude, name) => expect(cityNear({ latitude, longitude })?.name).toBe(name));

test('with a service that knows all places, the app asks there', () => {
  const writeHead = vi.fn(() => ({ end() {} }));
  const request = { url: `${placeNamesPath}?latitude=1.5&longitude=2` } as IncomingMessage;
  // The third argument stands in for the environment's setting, so the test doesn't depend on it.
  servePlaceNames(request, { writeHead } as unknown as ServerResponse, 'https://names.example');
  expect(writeHead).toHaveBeenCalledWith(307, { Location: `https://names.example${placeNamesPath}?latitude=1.5&longitude=2` });
});
