/*
 * Checks which page a shared address leads to, and that unknown ones lead nowhere.
 */
import { expect, test } from 'vitest';
import { readSharedPath, sharedPath } from './sharedLinks';

// `by` stays out of the page, and "constructor" must not match what every object inherits.
test.each([
  [sharedPath('room', 600378n), 'channel_live?channel_id=600378'],
  [sharedPath('group', 5n, { invitation: 7n, by: 9n }), 'group_info_page?groupId=5&invitation=7'],
  ['/#/myHome?uid=12', 'myHome?uid=12'],
  ['/#/group_info_page?groupId=5&invitation=7', 'group_info_page?groupId=5&invitation=7'],
  ['/s/constructor/5', undefined],
  ['/#/wallet?uid=5', undefined],
])('"%s" leads to %s', (path, page) => {
  expect(readSharedPath(path)?.page).toBe(page);
});
