/*
 * Checks on fake timers that the rest after sending is counted per receiver and per kind, and that
 * it ends with the minute or the session.
 */
import { expect, test, vi } from 'vitest';
import { startSession } from '#core/session';
import { restOf, startRest } from './countdown';

test('each receiver has a minute of its own, from each person', () => {
  vi.useFakeTimers();
  startSession(1n);
  const rests = () => ['7_1', '8_1'].map((target) => restOf('post', target));
  startRest('post', '7_1');
  vi.advanceTimersByTime(20_000);
  startRest('post', '8_1');
  expect(rests()).toEqual([40, 60]);
  expect(restOf('room', '7_1')).toBe(0); // whoever got a post may still be called into a room
  vi.advanceTimersByTime(40_000);
  expect(rests()).toEqual([0, 20]);
  vi.advanceTimersByTime(20_000);
  // With the last rest over, no timer may keep ticking.
  expect([rests(), vi.getTimerCount()]).toEqual([[0, 0], 0]);
  startRest('post', '7_1');
  // Another person signs in, and the former one's rests must be gone.
  startSession(2n);
  expect(rests()).toEqual([0, 0]);
  vi.useRealTimers();
});
