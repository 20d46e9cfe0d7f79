/*
 * Checks that an app's version decides the update mode: below the oldest one it is enforced, from
 * there on nothing is asked.
 */
import { expect, test } from 'vitest';
import { UpdateMode } from '#proto/app/app_pb';
import { updateFor } from './release';

test.each([
  ['0.0.9', UpdateMode.MODE_ENFORCE],
  ['0.1.0', UpdateMode.MODE_UNDEFINED],
  ['99.0.0', UpdateMode.MODE_UNDEFINED], // the service went back to an older one
])('an app of version %s is told how much it needs the new one', (installed, mode) => {
  expect(updateFor(installed, 'en').mode).toBe(mode);
});
