import { expect, test } from 'vitest';
import { cityNear } from './places';

test.each([
  ['beside a city', -6.3, 106.9, 'Jakarta'],
  ['across the date line', -36.8, -185.3, 'Auckland'],
  ['in the middle of an ocean', 0, -30, undefined],
  ['that is none', Number.NaN, 1, undefined],
])('a position %s', (_, latitude, longitude, name) => expect(cityNear({ latitude, longitude })?.name).toBe(name));
