/*
 * Checks which shop page `openInShop` opens on each system, with `deviceSystem` and `window.open`
 * replaced by fakes.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { openInShop } from './openOutside';

const device = vi.hoisted(() => ({ system: '' }));
// Reads `system` at each call, so a case can set it after the modules are loaded.
vi.mock('./device', () => ({ deviceSystem: () => device.system }));
afterEach(() => void vi.unstubAllGlobals());

// An empty Apple number is falsy, so even iOS gets the Play address; Android ignores the number.
test.each([
  ['ios', '1160056295', 'https://apps.apple.com/app/id1160056295'],
  ['ios', '', 'https://play.google.com/store/apps/details?id=com.mobile.legends'],
  ['android', '1160056295', 'https://play.google.com/store/apps/details?id=com.mobile.legends'],
])('on %s, an app with the number "%s" there is found at %s', (system, apple, address) => {
  const open = vi.fn();
  vi.stubGlobal('window', { open });
  device.system = system;
  expect(openInShop({ android: 'com.mobile.legends', apple })).toBe(true);
  expect(open).toHaveBeenCalledWith(address, '_blank', 'noopener');
});
