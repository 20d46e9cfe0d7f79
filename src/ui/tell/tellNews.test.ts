/*
 * Drives `tellNews` with a signal as the list and fake timers for its pauses, and collects each
 * group of words it tells.
 */
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { tellNews } from './tellNews';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Keys are in lower case, so "New" and "NEW" are the same item with changed words.
 */
const list = (...words: string[]) => words.map((word) => ({ key: word.toLowerCase(), word }));

function listen(first: ReturnType<typeof list>) {
  const items = signal(first);
  const told: (readonly string[])[] = [];
  const stop = tellNews(
    items,
    ({ word }) => (word === 'silent' ? undefined : word),
    (words) => void told.push(words),
  );
  const show = (...words: string[]) => {
    items.value = list(...words);
  };
  return { show, told, stop };
}

test('what comes at the end is told once, and nothing of what was there or comes above it', () => {
  const { show, told } = listen([]);
  show('Old', 'Older');
  show('Oldest', 'Old', 'Older');
  show('Oldest', 'Old', 'Older', 'New');
  show('Old', 'Older', 'NEW', 'silent');
  vi.runAllTimers();
  expect(told).toEqual([['New']]);
});

// The empty list leaves no known keys, so B and C count as already there; only D follows a known
// item.
test('the end of a list that was out of sight is a new beginning', () => {
  const { show, told } = listen(list('A'));
  show();
  show('B', 'C');
  show('C', 'D');
  expect(told).toEqual([['D']]);
});

// B is told at once and starts the pause. C, D, E and F then gather, and the limit of three drops
// C. G is still waiting when `stop` clears the timer, so it is never told.
test('in a rush the latest are told together after a pause, in their order', () => {
  const { show, told, stop } = listen(list('A'));
  for (const words of ['AB', 'ABC', 'ABCDE', 'BCDEF']) show(...words);
  expect(told).toEqual([['B']]);
  vi.advanceTimersByTime(2000);
  expect(told).toEqual([['B'], ['D', 'E', 'F']]);
  show('F', 'G');
  stop();
  vi.runAllTimers();
  expect(told).toHaveLength(2);
});
