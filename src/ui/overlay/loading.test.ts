/*
 * A short wait begins and ends inside a longer one, and the shared cover has to outlast the short
 * one.
 */
import { expect, test } from 'vitest';
import { isLoadingShown, runWithLoading } from './loading';

test('what ends first leaves the cover to what still runs', async () => {
  let end = () => {};
  const long = runWithLoading(() => new Promise<void>((resolve) => (end = resolve)));
  await runWithLoading(async () => {});
  expect(isLoadingShown()).toBe(true);
  end();
  await long;
  expect(isLoadingShown()).toBe(false);
});
