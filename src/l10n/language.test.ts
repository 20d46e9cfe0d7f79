/*
 * Checks how texts are filled, how a locale finds its language, and how a change of language
 * reaches whatever shows a text. The tests share the module's signals: a language set in one is
 * still in use in the next, so those that depend on one set it themselves.
 */
import { effect } from '@preact/signals';
import { expect, test } from 'vitest';
import { currentLanguage, isRightToLeft, setLanguage } from './language';
import { findLanguage } from './languageNames';
import { formatMessage, lookupMessage } from './messages';

// A value is never filled a second time: the room called "{link}" stays as it is. The phone number
// has no letters but more than digits, so Arabic around it calls for marks, while the address with
// "://" gets none. Choices heed case, so "Female" falls to "other".
test.each([
  ['{n} waiting', { n: 3 }, '3 waiting'],
  ['{user} invites you to join {room}{link}', { user: 'Ana', room: '{link}', link: 5n }, 'Ana invites you to join {link}5'],
  ['{name} joined {group}', { name: 'نور', group: 'Night owls' }, '\u200e\u2068نور\u2069 joined Night owls'],
  ['{user} يدعوك {link}', { user: 'Ana', link: 'https://vemo.app' }, '\u200f\u2068Ana\u2069 يدعوك https://vemo.app'],
  ['أُرسل الرمز إلى {phone}', { phone: '+62 812 345' }, 'أُرسل الرمز إلى \u200f\u2068+62 812 345\u2069'],
  ['{gender, select, female {She} other {He}} is busy', { gender: 'female' }, 'She is busy'],
  ['{gender, select, female {She} other {He}} is busy', { gender: 'Female' }, 'He is busy'],
])('fills %s', (text, values, filled) => {
  expect(formatMessage(text, values)).toBe(filled);
});

// Only the part before the first "-" or "_" counts. "de" isn't offered, so the search goes on to
// "pt-BR".
test.each([
  [['en-US'], 'en'],
  [['zh-Hans-CN'], 'zh'],
  [['fil_PH'], 'tl'],
  [['de', 'pt-BR'], 'pt'],
  [['fr', ''], undefined],
])('finds the language for %s', (locales, code) => {
  expect(findLanguage(locales)).toBe(code);
});

test('what shows a text gets it with the language, and shows it anew when that changes', async () => {
  const seen: string[] = [];
  // The first run finds no texts and sets off their loading; having read the signal, it runs again
  // once they arrive.
  const stop = effect(() => void seen.push(`${lookupMessage('add')} ${lookupMessage('x_waiting', { n: 2 })}`));
  await expect.poll(() => seen.at(-1), { timeout: 10_000 }).toBe('Add 2 waiting');
  await setLanguage('es');
  expect(seen.at(-1)).toBe('Añadir 2 esperando');
  stop();
});

// "1.2K" is no number, and NaN takes the form "other". In Russian 21 goes with 1, not with 5.
test('numbers get the words that the grammar wants beside them', async () => {
  const songs = (numbers: (number | string)[]) => numbers.map((n) => lookupMessage('music_total_count', { n }));
  await setLanguage('en');
  expect(songs([0, 1, '1', 2, '1.2K'])).toEqual(['0 songs', '1 song', '1 song', '2 songs', '1.2K songs']);
  await setLanguage('ru');
  expect(songs([1, 3, 5, 21])).toEqual(['1 песня', '3 песни', '5 песен', '21 песня']);
});

test('the last choice wins, and the writing direction follows it', async () => {
  // Both calls note their wish before either load ends, so "en" is dropped even if it arrives
  // last.
  await Promise.all([setLanguage('en'), setLanguage('ar')]);
  expect(currentLanguage.value).toBe('ar');
  expect(isRightToLeft.value).toBe(true);
});

test('asking for a text is checked by its key', () => {
  // @ts-expect-error no such text
  lookupMessage('ad');
  // @ts-expect-error a value is missing
  lookupMessage('x_waiting');
  // @ts-expect-error a value is misspelt
  lookupMessage('x_waiting', { m: 3 });
  // @ts-expect-error a text without places takes no values
  lookupMessage('add', { n: 3 });
});
