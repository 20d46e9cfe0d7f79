/*
 * Tests how a voice message is tried again with new addresses. The sound player and the refreshing
 * are mocks, and fake timers skip the pauses between attempts. Unless a test says otherwise,
 * playing fails and refreshing succeeds.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import type { ChatMessage } from '../store/message';
import { playingVoice, playVoice, stopVoice } from './voicePlayer';

/**
 * vi.mock is moved above the imports, so what its factories use has to be made in vi.hoisted to
 * exist by then.
 */
const { playSound, refreshAddresses } = vi.hoisted(() => ({ playSound: vi.fn(), refreshAddresses: vi.fn() }));
vi.mock('#platform/soundPlayer', () => ({ playSound }));
vi.mock('./freshAddresses', () => ({ refreshAddresses }));

const voice = (url: string) => ({ key: 'one', payload: { content: { case: 'audioMessage', value: { url } } } }) as ChatMessage;

beforeEach(() => {
  vi.useFakeTimers();
  playSound.mockReset().mockRejectedValue(new Error('gone'));
  refreshAddresses.mockReset().mockImplementation(async () => voice('new'));
});
afterEach(() => vi.useRealTimers());

test('a voice whose address is too old plays from a new one', async () => {
  playSound.mockRejectedValueOnce(new Error('too old')).mockResolvedValueOnce(undefined);
  const heard = playVoice(voice('old'), createScope('chat'));
  await vi.runAllTimersAsync();
  await heard;
  expect(playSound.mock.calls.map(([address]) => address)).toEqual(['old', 'new']);
  expect(playingVoice.value).toBeUndefined();
});

test.each([
  ['after five attempts', () => {}, 5],
  ['at once when the service has no address', () => refreshAddresses.mockResolvedValue(undefined), 1],
])('it gives up %s', async (_when, prepare, attempts) => {
  prepare();
  // The expectation is attached before the timers run; otherwise the rejection would come while
  // nothing handles it.
  const heard = expect(playVoice(voice('old'), createScope('chat'))).rejects.toThrow('gone');
  await vi.runAllTimersAsync();
  await heard;
  expect(playSound).toHaveBeenCalledTimes(attempts);
});

test('nothing is tried any more once the person has stopped it', async () => {
  const heard = playVoice(voice('old'), createScope('chat'));
  // The pauses grow from 0 to 1 to 2 seconds. After 1.5 seconds the third attempt has failed and
  // its pause is running, so the stop falls between two attempts.
  await vi.advanceTimersByTimeAsync(1500);
  stopVoice();
  await vi.runAllTimersAsync();
  await heard;
  expect(playSound.mock.calls.length).toBeLessThan(5);
});
