/*
 * Writes through `openSettings` and reads back, partly looking past it into `localTexts` to tell
 * what is stored from what only counts until the app closes. Each test has a prefix of its own, so
 * values don't meet.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { localTexts } from '#platform/localTexts';
import { openSettings } from './settings';
import { storageTrouble } from './trouble';

afterEach(() => vi.restoreAllMocks());

// The bigint is 2^53 + 1, which a number could not hold. '12n' and 'b64' look like a stored bigint
// and stored bytes, but JSON's quotes keep them texts.
test.each([true, 0, -1.5, 9_007_199_254_740_993n, '', '12n', 'b64', ['one', 'two'], new Uint8Array([0, 255])])('gives back %o', (value) => {
  const settings = openSettings('kinds/');
  settings.set('key', value);
  expect(settings.get('key')).toEqual(value);
  settings.set('key', undefined);
  expect(settings.get('key')).toBeUndefined();
});

test('a value of another kind, or a damaged one, reads as the fallback', () => {
  const settings = openSettings('damaged/');
  settings.set('muted', 'yes');
  expect(settings.get('muted', false)).toBe(false);
  localTexts.set('damaged/muted', '{"half');
  expect(settings.get('muted', true)).toBe(true);
});

test('on a full device the old value stays stored, the new one counts, and both writes catch up', () => {
  const settings = openSettings('full/');
  settings.set('volume', 10);
  const full = vi.spyOn(localTexts, 'set').mockImplementation(() => {
    throw new Error('QuotaExceededError');
  });
  settings.set('volume', 70);
  expect(settings.get('volume')).toBe(70);
  expect(localTexts.get('full/volume')).toBe('10');
  expect(storageTrouble.value).toBe('full');

  full.mockRestore();
  // Any write tries all that waits, oldest first, so storing `name` also brings the 70 to the
  // device.
  settings.set('name', 'Mia');
  expect(localTexts.get('full/volume')).toBe('70');
});
