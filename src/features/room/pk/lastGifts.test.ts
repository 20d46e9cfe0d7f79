/*
 * Checks with bare signals and a fake combo that a running gift is flushed once the PK is nearly
 * over, and not before.
 */
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import type { ComboModel } from '#features/gifts/combo';
import { hurryLastGifts } from './lastGifts';

test('a gift in the last seconds of a PK goes out before its end', () => {
  const scope = createScope('room');
  const running: ComboModel['running'] = signal();
  // Clears the running combo, so that the next give() is a new change for the watcher.
  const flush = vi.fn(() => {
    running.value = undefined;
  });
  const give = () => {
    running.value = {} as NonNullable<typeof running.value>;
  };
  const pk = { secondsLeft: signal(10) };
  hurryLastGifts({ pk, battle: { secondsLeft: signal(0) }, gifts: { combo: { running, flush } }, scope });
  give();
  expect(flush).not.toHaveBeenCalled();
  // The highest value that still counts as ending.
  pk.secondsLeft.value = 3;
  expect(flush).toHaveBeenCalledTimes(1);
  give();
  expect(flush).toHaveBeenCalledTimes(2);
  scope.end();
});
