/*
 * Checks with fake timers when `aboutPeople` asks the service and which answer it keeps. Each test
 * starts a session first, because without a signed-in person nothing is asked.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { aboutPeople } from './aboutPeople';
import { endSession, sessionScope, startSession } from './session';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  endSession();
});

test('who appears together is asked about together, again when the answer is old, and forgotten at the end', async () => {
  startSession(1n, 'token');
  const load = vi.fn(async (uids: readonly bigint[]) => new Map(uids.map((uid) => [uid, `person ${uid}`])));
  const names = aboutPeople('names', { load, freshMs: 1000 });
  names.keep(sessionScope());
  async function look() {
    // Subscribing to both in one go puts them into one question; stopping lets the next look count
    // as a new appearance.
    const stops = [7n, 8n].map((uid) => names.of(uid).subscribe(() => {}));
    await vi.advanceTimersByTimeAsync(10);
    for (const stop of stops) stop();
  }
  await look();
  await look();
  expect(load.mock.calls).toEqual([[[7n, 8n]]]);
  expect(names.of(8n).value).toBe('person 8');

  load.mockRejectedValueOnce(new Error('no network'));
  // With the 20 ms of the two looks, more than `freshMs` has passed; an answer exactly 1000 ms old
  // would still hold.
  vi.advanceTimersByTime(1000);
  await look();
  await look(); // a failure is no answer
  expect(load).toHaveBeenCalledTimes(3);
  endSession();
  expect(names.of(8n).value).toBeUndefined();
});

test('what the service tells by itself is newer than its answer to an earlier question', async () => {
  startSession(1n, 'token');
  const load = async (uids: readonly bigint[]) => {
    await new Promise((resolve) => setTimeout(resolve, 100));
    return new Map(uids.map((uid) => [uid, 'at home']));
  };
  const places = aboutPeople('places', { load, freshMs: 1000 });
  const stop = places.of(7n).subscribe(() => {});
  await vi.advanceTimersByTimeAsync(50);
  // The question left before this, and its answer is due after about 100 ms. What is heard at 50
  // ms gets the higher number, so the answer is dropped.
  places.hear(7n, 'in a room');
  await vi.advanceTimersByTimeAsync(100);
  expect(places.of(7n).value).toBe('in a room');
  stop();
});
