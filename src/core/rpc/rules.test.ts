/*
 * Pins down small rules that calls follow: when repeats count as a burst, which ids a trace parent
 * keeps, how header and trace texts are spelled, and how long a call may take. Burst counts,
 * network state and session are shared module state, so a test that touches them clears or
 * restores them itself.
 */
import { expect, test } from 'vitest';
import { endSession, startSession } from '#core/session';
import { isOnline } from '#platform/connection/network';
import { forgetCounts, isBurst } from './burst';
import { languageTag, locationText, newTraceParent } from './headers';
import { traceName } from './interceptors';
import { defaultTimeout } from './timeout';

// The numbers are milliseconds after the first call. At 180 apart, the fourteenth comes at 13 ×
// 180 = 2340 and the fifteenth at 2520, still inside three seconds, while no single second holds
// more than six.
test.each([
  ['nine within a second', '/a/B', Array(9).fill(0), false],
  ['the tenth within a second', '/a/B', Array(10).fill(0), true],
  ['fourteen spread over more than a second', '/a/B', Array.from({ length: 14 }, (_, i) => i * 180), false],
  ['the fifteenth within three seconds', '/a/B', Array.from({ length: 15 }, (_, i) => i * 180), true],
  ['fourteen of a method that is called often', '/Orvath.api.pay.Pay/VerifyPayOrder', Array(14).fill(0), false],
  ['the fifteenth of such a method', '/Orvath.api.pay.Pay/VerifyPayOrder', Array(15).fill(0), true],
  ['forty messages at once', '/Orvath.api.messenger.Messenger/SendMessage', Array(40).fill(0), false],
  ['a steady call every half second', '/a/B', Array.from({ length: 40 }, (_, i) => i * 500), false],
])('a burst: %s', (_, path, times, expected) => {
  forgetCounts();
  // Each call is counted in turn, but only the verdict on the last one matters.
  expect(times.map((time: number) => isBurst(path, 1000 + time)).at(-1)).toBe(expected);
});

test('a trace parent keeps valid ids only', () => {
  const trace = 'ABCDEF0123456789abcdef0123456789';
  expect(newTraceParent('00000000000000ff', trace)).toBe(`00-${trace.toLowerCase()}-00000000000000ff-01`);
  expect(newTraceParent('0'.repeat(16), '0'.repeat(32))).toMatch(/^00-(?!0{32})[0-9a-f]{32}-(?!0{16})[0-9a-f]{16}-01$/);
});

test('texts for headers and traces', () => {
  expect(languageTag('iw-IL')).toBe('he-IL');
  expect(languageTag('?')).toBe('en');
  expect(locationText(0, -6.2)).toBe('0.0,-6.2');
  expect(traceName('/Orvath.api.channel.Channel/QuickJoinChannel')).toBe('grpc_Channel_QuickJoinChannel');
  expect(traceName('//')).toBe('grpc__unknown');
});

test('a call gives up sooner without a network, and waits while the sign-in is renewed', () => {
  expect(defaultTimeout()).toBe(15_000);
  isOnline.value = false;
  expect(defaultTimeout()).toBe(7_000);
  // Without a token the session counts as being restored, so there is no limit; the same user with
  // a token has 7 seconds again.
  startSession(7n);
  expect(defaultTimeout()).toBeUndefined();
  startSession(7n, 'abc');
  expect(defaultTimeout()).toBe(7_000);
  endSession();
  isOnline.value = true;
});
