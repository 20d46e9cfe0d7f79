/*
 * Runs `offerFilms` against a test ground with page lookup and overlay functions replaced. Since
 * the mocked `showInTurn` runs nothing, the test takes the recorded callback and options and calls
 * them itself. It checks first that the turn depends on the page on top, then that the scope given
 * to the dialog ends once the room stops being a cinema.
 */
import { signal } from '@preact/signals';
import { expect, test, vi } from 'vitest';
import { topPage } from '#core/pages';
import type { Scope } from '#core/scope';
import { showAppDialog, showInTurn } from '#ui/overlay';
import type { Room } from '../room';
import { createTestGround } from '../testing';
import { offerFilms } from './films';

/**
 * Vitest moves `vi.mock` above the imports, so the object its factory returns has to be hoisted
 * too.
 */
const top = vi.hoisted(() => ({ name: 'channel_live' }));
vi.mock('#core/pages', async (original) => ({ ...(await original<object>()), topPage: { peek: () => top } }));
vi.mock('#ui/overlay', () => ({ showInTurn: vi.fn(), showAppDialog: vi.fn() }));

test('the guide to the films opens in the room alone, and closes when the room has none any more', async () => {
  vi.useFakeTimers();
  const { ground, scope } = createTestGround();
  const films = { isCinema: signal(true), mayOperate: signal(true), showing: signal(undefined) };
  offerFilms({ ...ground, films } as unknown as Room);
  vi.advanceTimersByTime(15_000);
  const [show, turn] = vi.mocked(showInTurn).mock.calls[0]!;
  expect(turn?.when?.()).toBe(true);
  // This changes the very object the mocked `peek` returns, so the `when` already captured sees
  // another page.
  Object.assign(topPage.peek()!, { name: 'main' });
  expect(turn?.when?.()).toBe(false);

  let about: Scope | undefined;
  vi.mocked(showAppDialog).mockImplementation((_, options) => {
    about = options.about;
    // The promise stays pending, as if the dialog were still open, so that only the change of
    // `isCinema` can end the scope.
    return new Promise(() => {});
  });
  void show();
  expect(about?.ended).toBe(false);
  films.isCinema.value = false;
  expect(about?.ended).toBe(true);
  scope.end();
  vi.useRealTimers();
});
