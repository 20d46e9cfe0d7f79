/*
 * Checks that a scope ends what it owns in reverse order and just once, and that timers and
 * watchers stop with it.
 */
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { createScope, setScopedTimeout, watch } from './scope';

test('ends what it owns, newest first, and one failure stops no other', () => {
  const ended: string[] = [];
  const scope = createScope('room');
  scope.own(() => void ended.push('first'));
  // Its error is only logged, so "first", which is older and therefore ended later, still gets its
  // turn.
  scope.own(() => {
    throw new Error('broken');
  });
  scope.child('page').own(() => void ended.push('child'));
  scope.own(() => void ended.push('last'));

  scope.end();
  scope.end();

  expect(ended).toEqual(['last', 'child', 'first']);
  // The scope is over, so this runs at once instead of being kept.
  scope.own(() => void ended.push('too late'));
  expect(ended.at(-1)).toBe('too late');
});

test('what was released early is not ended again', () => {
  const end = vi.fn();
  const scope = createScope('page');
  // `own` returns the early release, which is called right here; ending the scope must not run it
  // again.
  scope.own(end)();
  scope.end();
  expect(end).toHaveBeenCalledOnce();
});

test('timers and watchers stop with their scope', () => {
  vi.useFakeTimers();
  const scope = createScope('page');
  const late = vi.fn();
  const seen: number[] = [];
  const count = signal(1);
  setScopedTimeout(scope, late, 1000);
  watch(scope, () => void seen.push(count.value));

  count.value = 2;
  scope.end();
  count.value = 3;
  vi.advanceTimersByTime(2000);
  // Comes before the checks, so that a failing one leaves no fake timers behind.
  vi.useRealTimers();

  expect(seen).toEqual([1, 2]);
  expect(late).not.toHaveBeenCalled();
});
