/*
 * Checks on a fake clock that a countdown doesn't reach 0 early.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { secondsUntil } from './countdown';
import { createScope } from './scope';

afterEach(() => void vi.useRealTimers());

test('a countdown ends when its moment has come, not before', () => {
  vi.useFakeTimers();
  const end = Date.now() + 2400;
  const seconds = secondsUntil(() => end, createScope('countdown'));
  const wasOver: boolean[] = [];
  seconds.subscribe((left) => left || wasOver.push(Date.now() >= end));
  // 2.4 s round to 2; the ticks then give 1, 1 (0.4 s left) and 0.
  expect(seconds.value).toBe(2);
  vi.advanceTimersByTime(5000);
  expect(wasOver).toEqual([true]);
});
