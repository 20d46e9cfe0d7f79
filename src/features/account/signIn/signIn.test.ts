/*
 * Checks the sign-in helpers, mostly through tables of typed input and expected result. The
 * password reset instead runs against a service that is connected once for the whole file, with
 * its account row written straight into the database.
 */
import { expect, test } from 'vitest';
import { setPageDefinitions } from '#core/pages/navigation';
import { currentUserId } from '#core/session';
import { readCountries } from '#l10n/countries';
import { hashPassword } from '#server/account/passwords';
import { signedInPerson } from '#server/testing';
import { connectToService } from '#testing';
import { readCode } from '#ui/write/CodeInput';
import { cutText } from '#ui/write/cutText';
import { countryMatches } from '../countries/countries';
import { codeInMessage } from './codeEntry';
import { isEmailValid } from './EmailPage';
import { loginSession } from './loginSession';
import { readPhoneNumber } from './phoneNumber';
import { PasswordPurpose, submitPassword } from './signIn';

const service = await connectToService();
// A sign-in that succeeds ends by opening 'main', so pages need a definition here, though nothing
// is drawn.
setPageDefinitions(() => ({ look: () => ({ kind: 'page', draw: () => null }) }));

test('a new password that was accepted lets its owner in, also when the first answer to that got lost', async () => {
  const { uid } = signedInPerson(service);
  loginSession.phone.value = '+628123456';
  // Storing 'another1' beforehand gives the state after a reset that was accepted but whose answer
  // never arrived.
  service.database.run("UPDATE account SET phone = '628123456', password = ? WHERE uid = ?", [await hashPassword('another1'), uid]);
  const submit = (password: string) => submitPassword(PasswordPurpose.reset, password, false, 'used');
  // The token is refused, so submitPassword tries to sign in with the password itself. 'another2'
  // doesn't match the stored one, and nobody gets in. This try must come first, because a
  // successful one empties loginSession.phone.
  await submit('another2');
  expect(currentUserId.value).toBe(0n);
  await submit('another1');
  expect(currentUserId.value).toBe(uid);
});

const [indonesia, ivoryCoast, antarctica] = readCountries('ID 62 id, CI 225 fr, AQ 672', 'en');

// The "+966" row takes its country from the number, as 966 differs from Indonesia's 62. Without a
// country the number is read as Indonesian, but the country code stays empty.
test.each([
  [indonesia, '812 3456 7890', '+6281234567890', 'ID'],
  [indonesia, '0812-3456-7890', '+6281234567890', 'ID'],
  [indonesia, '+62 812 3456 7890', '+6281234567890', 'ID'],
  [indonesia, '٠٨١٢٣٤٥٦٧٨٩٠', '+6281234567890', 'ID'],
  [indonesia, '+966 50 123 4567', '+966501234567', 'SA'],
  [ivoryCoast, '01 23 45 67 89', '+2250123456789', 'CI'],
  [antarctica, '1 12345', '+672112345', 'AQ'],
  [undefined, '81234567890', '+6281234567890', ''],
])('%#: a phone number typed as "%s"', async (country, typed, phone, countryCode) => {
  expect(await readPhoneNumber(country, typed)).toEqual({ phone, countryCode });
});

test.each([
  ['123456', '123456'],
  ['Your Vemo code is 123456. It is valid for 10 minutes.', '123456'],
  ['In 10 minutes 123456 is too old', '123456'],
  ['123 456', '123456'],
  ['١٢٣٤٥٦', '123456'],
  ['12', '12'],
])('the code in "%s"', (text, code) => {
  expect(readCode(text, 6)).toBe(code);
});

// Seven digits fail the exact match for six, and without the app's name no digits are picked out
// of a longer text.
test.each([
  ['123456', '123456'],
  ['1234567', ''],
  ['Vemo: 123456', '123456'],
  ['Call me at 555123456', ''],
  ['', ''],
])('"%s" on the clipboard offers "%s"', (text, code) => {
  expect(codeInMessage(text)).toBe(code);
});

test.each([
  ['a@b.c', true],
  ['a@b.c.d', true],
  ['', false],
  ['a.b', false],
  ['@b.c', false],
  ['a@b@c.d', false],
  ['a@b', false],
])('"%s" is an e-mail address: %s', (text, valid) => {
  expect(isEmailValid(text)).toBe(valid);
});

test('a country is found by its name, and by its calling code where that is asked for', () => {
  const found = (query: string, byCode: boolean) => countryMatches(indonesia!, query, byCode);
  expect([found('indo', false), found('62', true), found('+62', true), found('62', false)]).toEqual([true, true, true, false]);
});

// The emoji takes two UTF-16 units, so 23 digits and the emoji make 25, one over the limit of 24,
// and it is dropped whole.
test('a name is never cut through the middle of an emoji', () => {
  expect(cutText('12345678901234567890123🐱', 24)).toBe('12345678901234567890123');
});
