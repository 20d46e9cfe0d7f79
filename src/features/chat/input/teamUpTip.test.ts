/*
 * Checks that isAboutPlaying compares whole words, whatever their case and punctuation.
 */
import { expect, test } from 'vitest';
import { isAboutPlaying } from './teamUpTip';

// The name "yi sun-shin" counts because of "sun"; "chang'e" falls apart into "chang" and "e", and
// neither is listed.
test.each([
  ['Ayo mabar!', true],
  ['yi sun-shin', true],
  ["chang'e", false],
  ['Tea at five?', false],
])('%s', (text, isAbout) => expect(isAboutPlaying(text)).toBe(isAbout));
