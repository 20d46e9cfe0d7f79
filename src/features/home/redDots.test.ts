/*
 * Checks when the tabs of home get and lose their red dots. The openings share the stored
 * preferences, so each builds on the one before and their order matters.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { currentHomeTab, homeTabBadges } from '#core/pages/home';
import { createScope } from '#core/scope';
import { followRedDots } from './redDots';

const DAY_MS = 86_400_000;

/** Starts home anew at this time. */
function openHome(time: number) {
  vi.setSystemTime(time);
  currentHomeTab.value = 'entertainment';
  const scope = createScope('home');
  followRedDots(scope);
  const shown = { party: homeTabBadges.party.value, discover: homeTabBadges.discover.value };
  return { shown, scope };
}

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }));

test('a tab that was never opened has a red dot, and loses it for good when it is', () => {
  // Starts at one day, not at 0, because a stored 0 means that the party was already opened.
  expect(openHome(DAY_MS).shown).toEqual({ party: false, discover: true });
  // Since the first opening a day has passed but for one millisecond, which is not enough yet.
  expect(openHome(2 * DAY_MS - 1).shown.party).toBe(false);
  const { shown, scope } = openHome(2 * DAY_MS);
  expect(shown.party).toBe(true);
  currentHomeTab.value = 'party';
  expect(homeTabBadges.party.value).toBe(false);
  currentHomeTab.value = 'discover';
  expect(homeTabBadges.discover.value).toBe(false);
  scope.end();
  expect(openHome(9 * DAY_MS).shown).toEqual({ party: false, discover: false });
});
