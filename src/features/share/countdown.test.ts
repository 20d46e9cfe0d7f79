import { expect, test, vi } from 'vitest';
import { secondsLeft, startCountdown } from './countdown';

test('each receiver has a minute of its own', () => {
  vi.useFakeTimers();
  startCountdown('7_1');
  vi.advanceTimersByTime(20_000);
  startCountdown('8_1');
  expect([...secondsLeft.value]).toEqual([
    ['7_1', 40],
    ['8_1', 60],
  ]);
  vi.advanceTimersByTime(40_000);
  expect([...secondsLeft.value]).toEqual([['8_1', 20]]);
  vi.advanceTimersByTime(20_000);
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
});
