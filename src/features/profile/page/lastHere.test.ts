/*
 * Checks the wording where minutes turn into hours, days and finally offline, and that a negative
 * time counts as one minute.
 */
import { beforeAll, expect, test } from 'vitest';
import { setLanguage } from '#l10n';
import { lastHereText } from './lastHere';

beforeAll(() => setLanguage('en'));

test.each([
  [-30, '1 min ago'],
  [59, '1 min ago'],
  [3599, '59 min ago'],
  [3600, '1 hour ago'],
  [86_400, '1 day ago'],
  [7 * 86_400, 'Offline'],
])('%i seconds: %s', (seconds, text) => {
  expect(lastHereText(seconds)).toBe(text);
});
