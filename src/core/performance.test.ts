/*
 * Checks the tier bounds: 6143 MB falls short of 6144, unknown memory counts as middling, and
 * slowness outranks 8192 MB.
 */
import { expect, test } from 'vitest';
import { deviceTiers, tierFor } from './performance';

test.each([
  [6144, false, 'high'],
  [6143, false, 'mid'],
  [4095, false, 'low'],
  [undefined, false, 'mid'],
  [8192, true, 'low'],
])('%s MB (slow: %s) makes a %s device', (memory, isSlow, name) => {
  expect(tierFor(deviceTiers.value, memory, isSlow)?.tierName).toBe(name);
});
