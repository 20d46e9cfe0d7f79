/*
 * Covers the three questions asked of addresses: where they are in a text, whether they lead into
 * the app, and which page they open.
 */
import { expect, test } from 'vitest';
import { setServer } from './rpc/endpoints';
import { isOwnLink, ownPageOf, splitLinks } from './webLinks';

// The match runs up to the space and takes `),` along; this is cut off and comes back at the start
// of the next plain piece.
test('finds the addresses in a text', () => {
  expect(splitLinks('Look (https://a.example/b?c=1), or www.d.example!')).toEqual([
    'Look (',
    { address: 'https://a.example/b?c=1', shown: 'https://a.example/b?c=1' },
    '), or ',
    { address: 'https://www.d.example', shown: 'www.d.example' },
    '!',
  ]);
});

// The whole host is compared, so a longer one that merely begins with the service's name is
// foreign.
test.each([
  ['ombrel://channel_live?channel_id=12', true],
  ['https://vemo.example/share/7', true],
  ['https://vemo.example.elsewhere.example/share/7', false],
  ['javascript:alert(1)', false],
])('"%s" leads into the app: %s', (text, expected) => {
  setServer('https://vemo.example');
  expect(isOwnLink(text)).toBe(expected);
});

// Without a path or hash the page is `main`; a path that is no shared link is a website.
test.each([
  ['https://vemo.example/#/channel_live?channel_id=12', 'channel_live?channel_id=12'],
  ['https://vemo.example/s/group/5?invitation=7', 'group_info_page?groupId=5&invitation=7'],
  ['https://vemo.example', 'main'],
  ['https://vemo.example/legal/terms.html', undefined],
  ['https://elsewhere.example/#/channel_live?channel_id=12', undefined],
])('"%s" opens the page "%s"', (text, expected) => {
  setServer('https://vemo.example');
  expect(ownPageOf(text)).toBe(expected);
});
