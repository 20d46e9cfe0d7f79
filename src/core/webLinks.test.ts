import { expect, test } from 'vitest';
import { setServer } from './rpc/endpoints';
import { isOwnLink, splitLinks } from './webLinks';

test('finds the addresses in a text', () => {
  expect(splitLinks('Look (https://a.example/b?c=1), or www.d.example!')).toEqual([
    'Look (',
    { address: 'https://a.example/b?c=1', shown: 'https://a.example/b?c=1' },
    '), or ',
    { address: 'https://www.d.example', shown: 'www.d.example' },
    '!',
  ]);
});

test.each([
  ['ombrel://channel_live?channel_id=12', true],
  ['https://vemo.example/share/7', true],
  ['https://vemo.example.elsewhere.example/share/7', false],
  ['javascript:alert(1)', false],
])('"%s" leads into the app: %s', (text, expected) => {
  setServer('https://vemo.example');
  expect(isOwnLink(text)).toBe(expected);
});
