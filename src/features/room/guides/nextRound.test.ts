/*
 * Plays through absences of different lengths and seatings, and counts how often `offerNextRound`
 * asks for a turn. Setting `isForeground` to false and back to true stands for leaving and
 * returning, with the fake clock moved in between.
 */
import { expect, test, vi } from 'vitest';
import { startSession } from '#core/session';
import { isForeground } from '#platform/foreground';
import { showInTurn } from '#ui/overlay';
import type { Room } from '../room';
import { createTestGround } from '../testing';
import { offerNextRound } from './nextRound';

vi.mock('#ui/overlay', () => ({ showInTurn: vi.fn() }));

test.each([
  ['for a moment', 9, [1n, 2n], 0],
  ['to play with somebody', 10, [1n, 2n], 1],
  ['for a whole day', 24 * 60, [1n, 2n], 0],
  ['to play alone', 10, [1n], 0],
  ['while others played', 10, [2n, 3n], 0],
])('an owner who was away %s is asked for the next round or not', (_, minutes, seated, times) => {
  // Fake timers move `Date` as well, by which the absence is measured: 9 minutes give 540,000 ms,
  // short of the 600,000 needed.
  vi.useFakeTimers();
  // The mock is shared by all rows, so calls from an earlier one would be counted here.
  vi.mocked(showInTurn).mockClear();
  startSession(1n, 'token');
  const room = createTestGround();
  room.seated.value = seated;
  offerNextRound(room.ground as unknown as Room);
  isForeground.value = false;
  vi.advanceTimersByTime(minutes * 60_000);
  isForeground.value = true;
  expect(showInTurn).toHaveBeenCalledTimes(times);
  room.scope.end();
  vi.useRealTimers();
});
