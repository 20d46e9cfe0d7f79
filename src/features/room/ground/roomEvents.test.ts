import { expect, test, vi } from 'vitest';
import { ServiceError, StatusCode } from '#core/rpc';
import { createScope } from '#core/scope';
import { listenToRoom } from './roomEvents';

let hear = () => {};
vi.mock('#core/push', async (original) => ({
  ...(await original<typeof import('#core/push')>()),
  subscribePush() {},
  subscribeRoomPush: (_id: bigint, _scope: unknown, onSubscribed: () => void) => {
    hear = onSubscribed;
  },
}));

test('a part of a room that got no answer asks again, and one that was refused does not', async () => {
  vi.useFakeTimers();
  const scope = createScope('room');
  const { whenHeard } = listenToRoom(1n, scope);
  const lost = vi.fn().mockRejectedValueOnce(new ServiceError(StatusCode.deadlineExceeded, 'no answer'));
  const refused = vi.fn().mockRejectedValue(new ServiceError(StatusCode.permissionDenied, 'not yours'));
  whenHeard(lost);
  whenHeard(refused);
  hear();
  await vi.advanceTimersByTimeAsync(60_000);
  expect([lost, refused].map(({ mock }) => mock.calls.length)).toEqual([2, 1]);
  scope.end();
  vi.useRealTimers();
});
