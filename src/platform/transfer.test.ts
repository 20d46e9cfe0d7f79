/*
 * Checks how `getFile` repeats a request that stays unanswered, with a stubbed `fetch` and a fake
 * clock that skips the waiting.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { getFile } from './transfer';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** A service that begins to answer only the request of this number. */
function answerOnly(number: number) {
  // The mock counts a call before running this, so the first request sees a length of 1, and 0
  // matches none.
  const fetch = vi.fn((_url: string, { signal }: { signal: AbortSignal }) =>
    fetch.mock.calls.length === number
      ? Promise.resolve(new Response('a song'))
      : new Promise<Response>((_, reject) => signal.addEventListener('abort', () => reject(signal.reason))),
  );
  vi.useFakeTimers();
  vi.stubGlobal('fetch', fetch);
  return fetch;
}

test('a file that the service still makes is asked for again', async () => {
  answerOnly(2);
  const file = getFile('/song.mp3');
  await vi.advanceTimersByTimeAsync(20_000);
  expect(await (await file).text()).toBe('a song');
});

test('a file that never begins to come is given up', async () => {
  const fetch = answerOnly(0);
  // Caught before the clock moves, or the rejection would count as unhandled. Three tries of 20 s
  // fill the 60 s.
  const failure = getFile('/song.mp3').catch((error) => error.name);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await failure).toBe('TimeoutError');
  expect(fetch).toHaveBeenCalledTimes(3);
});
