/*
 * Checks that mentions come out as names and uids, and that everything which merely resembles one
 * stays in the text unchanged.
 */
import { expect, test } from 'vitest';
import { mentionPlainText, mentionTag, parseMentions } from './mentions';

const mia = mentionTag(7n, 'Mía 🎧');
const uidsIn = (text: string) => parseMentions(text).flatMap((piece) => (typeof piece === 'string' ? [] : piece.uid));

// In the lone sign case the first match ends on the opening "$" of the real tag, which must stay
// for the next match. 10n ** 18n has 19 digits, one over the limit.
test.each([
  ['a plain text', '5 $ for @all', '5 $ for @all', []],
  ['a mention in a text', `Hi ${mia}!`, 'Hi @Mía 🎧!', [7n]],
  ['bars around a quote', 'a | "b" | c', 'a | "b" | c', []],
  ['two in a row', mia + mia, '@Mía 🎧@Mía 🎧', [7n, 7n]],
  ['a lone sign before a mention', `$x@y${mia}`, '$x@y@Mía 🎧', [7n]],
  ['one that ends too early', mia.slice(0, -1), mia.slice(0, -1), []],
  ['one whose halves differ', `$${btoa('{"uid":"7","name":"x"}')}@x$`, `$${btoa('{"uid":"7","name":"x"}')}@x$`, []],
  ['one of a number that nobody can have', mentionTag(10n ** 18n, 'x'), mentionTag(10n ** 18n, 'x'), []],
])('reads %s', (_, text, shown, uids) => {
  expect(mentionPlainText(text)).toBe(shown);
  expect(uidsIn(text)).toEqual(uids);
});
