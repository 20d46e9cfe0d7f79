import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { signal } from '@preact/signals';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createScope } from '#core/scope';
import { type MicSpace, MicSpaceSchema } from '#proto/channel/mic_space_pb';
import { ChannelNotifyMessageSchema } from '#proto/channel/notify_pb';
import type { OnRoomEvent } from '../../roomEvents';
import { createCouples } from './couples';
import { createGameIds } from './gameIds';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Seats for the people 1, 2 and 3, and a way to tell the room something. */
function prepare() {
  const handlers = new Map<string, (value: never) => void>();
  const on: OnRoomEvent = (name, handler) => void handlers.set(name, handler);
  const tell = (event: NonNullable<MessageInitShape<typeof ChannelNotifyMessageSchema>['event']>) => {
    const { event: told } = create(ChannelNotifyMessageSchema, { event });
    handlers.get(told.case!)?.(told.value as never);
  };
  const seats = signal<readonly MicSpace[]>([1n, 2n, 3n].map((micUid) => create(MicSpaceSchema, { micId: Number(micUid), micUid })));
  return { on, tell, seats, scope: createScope('test') };
}

test('a line between partners shows as long as it says, for both of them, and not for who has no seat', () => {
  const { on, tell, seats, scope } = prepare();
  const { lineOf } = createCouples({ on, scope, seats, isLoaded: signal(false) });
  const show = (uid: bigint, coupleUid: bigint, seconds = 10n) =>
    tell({ case: 'onMicShowHeartbeatLine', value: { uid, coupleUid, showDuration: { seconds } } });
  show(9n, 3n);
  show(3n, 9n, 0n);
  expect(lineOf(3n)).toBeUndefined();
  show(1n, 2n);
  vi.advanceTimersByTime(9000);
  show(1n, 2n);
  vi.advanceTimersByTime(9000);
  expect([lineOf(1n)?.coupleUid, lineOf(2n)?.uid]).toEqual([2n, 1n]);
  vi.advanceTimersByTime(1000);
  expect(lineOf(2n)).toBeUndefined();
});

test('the name in a game stands over the seat until the person leaves it, three minutes at most', () => {
  const { on, tell, seats, scope } = prepare();
  const { idOf } = createGameIds({ on, scope, seats });
  const say = (uid: bigint, copyString: string) =>
    tell({ case: 'channelImMessage', value: { sender: { uid }, message: { content: { case: 'gameId', value: { copyString } } } } });
  say(1n, 'first');
  say(2n, 'second');
  say(9n, 'no seat');
  vi.advanceTimersByTime(100_000);
  say(2n, 'newer');
  seats.value = seats.value.slice(1);
  expect([idOf(1n), idOf(2n), idOf(9n)]).toEqual([undefined, 'newer', undefined]);
  vi.advanceTimersByTime(180_000);
  expect(idOf(2n)).toBeUndefined();
});
