/*
 * Drives a card stack with fake timers, because the end of each movement waits in a timeout and
 * must come when the test asks for it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createCardStack } from './cardStack';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a card comes back from a small pull, and flies to the side of a long one, once', () => {
  const told: string[] = [];
  const stack = createCardStack({ onThrow: (right) => told.push(right ? 'right' : 'left'), onGone: () => told.push('gone') });
  Object.assign(stack.size, { width: 300, height: 500 });
  stack.drag(20, 5);
  stack.release();
  vi.runAllTimers();
  expect([told, stack.offset.value]).toEqual([[], { x: 0, y: 0 }]);

  // With a width of 300 the limit is 30: the pull of 20 came back, this one flies.
  stack.drag(-90, 10);
  stack.release();
  stack.throwTop(true); // while another one flies
  expect(stack.offset.value.x).toBe(-300);
  vi.runAllTimers();
  stack.throwTop(true);
  vi.runAllTimers();
  expect(told).toEqual(['left', 'gone', 'right', 'gone']);
});
