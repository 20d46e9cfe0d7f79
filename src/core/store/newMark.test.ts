/*
 * Checks both homes of a mark, the device's store and the person's. Marks with the same key share
 * what is stored, so a second one is cleared too, while the same key in the other store stays due.
 */
import { expect, test } from 'vitest';
import { createNewMark } from './newMark';
import { preferenceStore } from './settings';
import { ownSettings } from './userSettings';

test.each([
  ['device', true, preferenceStore],
  ['person', false, ownSettings()],
])('a mark of the %s goes once it is cleared, and whatever an earlier version kept says that it was seen', (name, ofDevice, store) => {
  const mark = createNewMark(name, { ofDevice });
  expect(mark.isDue()).toBe(true);
  mark.clear();
  expect([mark.isDue(), createNewMark(name, { ofDevice }).isDue(), createNewMark(name, { ofDevice: !ofDevice }).isDue()]).toEqual([
    false,
    false,
    true,
  ]);
  // Even `false` counts as seen, since `isDue` only asks whether anything is stored.
  for (const [earlier, value] of Object.entries({ seen: true, new: false })) {
    store.set(earlier, value);
    expect(createNewMark(earlier, { ofDevice }).isDue()).toBe(false);
  }
});
