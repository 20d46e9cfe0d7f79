/*
 * Drives the event queue with a mocked `unaryCall` and fake timers, and reads from the mock's
 * calls which batches went out. The queue, its counter and the sending flag live in the module, so
 * each test imports a fresh copy. Batches leave on the tenth event, on the timer, on going to the
 * background or on signing out.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';

const unaryCall = vi.hoisted(() => vi.fn());
vi.mock('#core/rpc', () => ({ unaryCall }));

let tracking: typeof import('./track');
const scope = createScope('test');
beforeEach(async () => {
  vi.resetModules();
  vi.useFakeTimers();
  unaryCall.mockReset().mockResolvedValue({});
  tracking = await import('./track');
});
afterEach(() => vi.useRealTimers());

const sent = () => unaryCall.mock.calls.map(([, { actions }]) => actions.map((action: { typ: string }) => action.typ));

test('the tenth event sends all; what the server did not get goes first next time', async () => {
  for (let id = 1; id < 10; id++) tracking.track('click_banner', { id });
  expect(unaryCall).not.toHaveBeenCalled();
  unaryCall.mockRejectedValueOnce(new Error('offline'));
  tracking.track('take_front_app');
  // A flush is running, so this one only queues. The failed ten stay in front of it, and the next
  // batch has eleven.
  tracking.track('show_check_in'); // while the batch is on its way
  await vi.advanceTimersByTimeAsync(0);
  await tracking.flush();
  const first = [...Array(9).fill('banner'), 'app'];
  expect(sent()).toEqual([first, [...first, 'check_in']]);
  // Nothing waits any more, so this makes no third call.
  await tracking.flush();
  expect(unaryCall).toHaveBeenCalledTimes(2);
});

test('only known events and values of the right kind are sent, every five seconds', async () => {
  tracking.startTracking(scope);
  // Values of the wrong type or with an unknown name are dropped one by one and the event still
  // goes; an unknown event is dropped whole.
  tracking.track('click_banner', { room_id: 12, type_list: ['a'], tab: 3 as never, price: '3' as never, nonsense: 1 } as never);
  tracking.track('click_nothing' as never);
  await vi.advanceTimersByTimeAsync(5000);
  expect(unaryCall.mock.calls[0]?.[1].actions).toEqual([
    { action: 'click', typ: 'banner', properties: { room_id: 12, type_list: ['a'] }, createdAt: expect.any(BigInt) },
  ]);
  scope.end();
});

test('going to the background sends at once', async () => {
  // Imported after the reset, so that it is the same signal that the fresh `track` watches.
  const { isForeground } = await import('#platform/foreground');
  tracking.startTracking(createScope('test'));
  isForeground.value = false;
  expect(unaryCall.mock.calls[0]?.[1].actions).toMatchObject([{ action: 'take_back', typ: 'app' }]);
});

test('who signs out takes along what they did', async () => {
  const { signingOut } = await import('#core/session');
  const { postEvent } = await import('#core/events');
  tracking.startTracking(createScope('test'));
  tracking.track('show_check_in');
  // The send at sign-out fails, yet the queue is emptied once it has settled, so the later `flush`
  // finds nothing to send.
  unaryCall.mockRejectedValueOnce(new Error('offline'));
  const work: Promise<unknown>[] = [];
  postEvent(signingOut, (promise) => work.push(promise));
  await Promise.all(work);
  await tracking.flush();
  expect(sent()).toEqual([['check_in']]);
});
