/*
 * Checks which words win for a failed call: a server text in the exact language, then one of a
 * related locale, then the first; without any, the error's code decides.
 */
import { expect, test } from 'vitest';
import { ServiceError } from '#core/rpc/serviceError';
import { setLanguage } from './language';
import { requestErrorText } from './requestErrorText';

test.each([
  [13, [], ''],
  [14, [], 'Network error'],
  [-2, [], 'too early'],
  [14, ['ar حسنا'], 'حسنا'],
  [-2, ['ar حسنا', 'en-GB Fine', 'en OK'], 'OK'],
  [-2, ['ar حسنا', 'en-GB Fine'], 'Fine'],
])('error %i with the texts %j reads %j', async (code, texts, expected) => {
  await setLanguage('en');
  const localizedMessages = texts.map((text) => {
    // Only one word after the locale is kept.
    const [locale = '', message = ''] = text.split(' ');
    return { locale, message };
  });
  expect(requestErrorText(new ServiceError(code, 'too early', { localizedMessages }))).toBe(expected);
});
