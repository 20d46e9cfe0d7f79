/*
 * Takes one text field through a game's requests, a person's typing and the end of its scope.
 */
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { createGameTextField } from './textField';

test('a game lets people write in a field of the app, and hears what they write', () => {
  const tell = vi.fn();
  const scope = createScope('game');
  const field = createGameTextField(tell, scope);
  const { requests } = field;
  requests.showInputContainer();
  requests.setInputContent({ defaultValue: 'a', maxLength: 24, inputType: 'number', isMultiline: true });
  // 7 is no string, so the text becomes empty. A maxLength of 0 is not positive, so the earlier 24
  // stays.
  requests.setInputContent({ defaultValue: 7, maxLength: 0, inputType: 'emailAddress' });
  expect([field.text.value, field.maxLength.value, field.keyboard.value, field.isMultiline.value]).toEqual(['', 24, undefined, false]);
  for (const [caption, key] of [
    ['Send', 'send'],
    ['OK', 'done'],
  ]) {
    requests.setActionButtonText(caption);
    expect([field.button.value, field.key.value]).toEqual([caption, key]);
  }
  field.write('snail');
  field.press();
  expect(tell.mock.calls).toEqual([
    ['onInputChange', 'snail'],
    ['onInputAction', 'snail'],
  ]);
  // The game never asked to hide the field: the end of the scope does it.
  scope.end();
  expect(field.isShown.value).toBe(false);
});
