/*
 * Runs the seats against a test ground, with `unaryCall` mocked and time faked, so no service and
 * no real waiting is needed. Each test starts from one seat in a list of version 5, feeds a push
 * through `tell`, and compares what the signals hold afterwards.
 */
import { create, type MessageInitShape } from '@bufbuild/protobuf';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ServiceError, StatusCode, unaryCall } from '#core/rpc';
import { MicStatus } from '#proto/channel/enums_pb';
import { GetMicListRespSchema } from '#proto/channel/seats_pb';
import { createTestGround } from '../testing';
import { createSeats } from './seats';

vi.mock('#core/rpc', async (original) => ({ ...(await original<object>()), unaryCall: vi.fn() }));
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const listOf = (version: bigint, micStatus: MicStatus) =>
  create(GetMicListRespSchema, { version, spaces: [{ micId: 1, micStatus }] } satisfies MessageInitShape<typeof GetMicListRespSchema>);

function prepare() {
  const { ground, tell } = createTestGround();
  const seats = createSeats({ ...ground, firstSeats: listOf(5n, MicStatus.NORMAL) });
  return { seats, tell, statusNow: () => seats.all.value[0]?.micStatus };
}

test('a late push changes what holds for all seats, but no seat that is known better', () => {
  const { seats, tell, statusNow } = prepare();
  const value = { autoLock: true, spaces: [{ micId: 1, micStatus: MicStatus.LOCK }] };
  // 4 is below the known 5, so handling ends after the settings: `autoLock` turns true, but the
  // locked seat is never put in place.
  tell({ case: 'channelOpMic', value: { channelId: 1n, version: 4n, operation: { case: 'autoLockMic', value } } });
  expect([seats.autoLock.value, statusNow()]).toEqual([true, MicStatus.NORMAL]);
});

test('seats of which a change was missed are asked for until an answer comes', async () => {
  const { tell, statusNow } = prepare();
  const ask = vi.mocked(unaryCall);
  ask.mockRejectedValueOnce(new ServiceError(StatusCode.unavailable, 'no network'));
  ask.mockResolvedValueOnce(listOf(8n, MicStatus.MUTE));
  // 8 is above 5 + 1, so a fetch is due in 3000 ms. Without an operation the push itself changes
  // no seat.
  tell({ case: 'channelOpMic', value: { channelId: 1n, version: 8n } });
  await vi.advanceTimersByTimeAsync(3000);
  expect([ask.mock.calls.length, statusNow()]).toEqual([1, MicStatus.NORMAL]);
  // The refused first call left the seat as it was; the second answer arrives within this wait.
  await vi.advanceTimersByTimeAsync(3000);
  expect(statusNow()).toBe(MicStatus.MUTE);
});
