/*
 * Drives the pill with plain objects in place of lists, and checks which state each scroll leaves
 * and which lists a tap moves.
 */
import { expect, test, vi } from 'vitest';
import { until } from '#testing';
import { createRefreshPill } from './refreshPill';

/**
 * Changes and returns the same object, because the pill remembers places by element; a copy would
 * count as a new list.
 */
const at = (list: { scrollTop: number }, scrollTop: number) => Object.assign(list, { scrollTop }) as HTMLElement;

test('the way down offers fresh rooms, the way up the top, and the top nothing', async () => {
  let finish = () => {};
  const pill = createRefreshPill(() => new Promise<void>((done) => (finish = done)));
  const list = { scrollTop: 0, scrollTo: vi.fn() };
  // The steps are +800, -200, +300, then the top itself, then +50.
  const states = [800, 600, 900, 0, 50].map((top) => {
    pill.follow(at(list, top));
    return pill.state.value;
  });
  expect(states).toEqual(['refresh', 'toTop', 'refresh', 'none', 'refresh']);

  pill.tap();
  // Scrolling during a refresh must not change the state.
  pill.follow(at(list, 20));
  expect([pill.state.value, list.scrollTo.mock.calls.length]).toEqual(['refreshing', 1]);
  finish();
  await until(() => expect(pill.state.value).toBe('none'));
});

test('whoever has gone on to another list finds that one at its top, too', () => {
  const pill = createRefreshPill(async () => {});
  const lists = [
    { scrollTop: 300, scrollTo: vi.fn() },
    { scrollTop: 500, scrollTo: vi.fn() },
  ] as const;
  // Both stay below 600, so `scrollTo` is called rather than `jumpTo`.
  for (const list of lists) pill.follow(at(list, list.scrollTop));
  pill.tap();
  for (const { scrollTo } of lists) expect(scrollTo).toHaveBeenCalled();
});
