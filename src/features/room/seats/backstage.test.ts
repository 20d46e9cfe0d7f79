import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endSession, startSession } from '#core/session';
import { isForeground } from '#platform/foreground';
import { createTestGround } from '../testing';
import { tellWhenPlaying } from './backstage';

const calls = vi.hoisted(() => ({ told: [] as boolean[], isLost: false }));
vi.mock('#core/rpc', async (original) => {
  const rpc = await original<typeof import('#core/rpc')>();
  const unaryCall = async (_: unknown, { inBackstage }: { inBackstage: boolean }) => {
    if (calls.isLost) throw new rpc.ServiceError(rpc.StatusCode.unavailable, 'no network yet');
    calls.told.push(inBackstage);
  };
  return { ...rpc, unaryCall };
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  endSession();
  isForeground.value = true;
  vi.useRealTimers();
});

test('who is back from their game is shown so, also when the network comes back after them', async () => {
  startSession(1n, 'token');
  const { ground, scope, seated } = createTestGround();
  tellWhenPlaying(ground);
  seated.value = [1n];
  isForeground.value = false;
  await vi.advanceTimersByTimeAsync(0);
  expect(calls.told).toEqual([true]);
  calls.isLost = true;
  isForeground.value = true;
  await vi.advanceTimersByTimeAsync(1000);
  calls.isLost = false;
  await vi.advanceTimersByTimeAsync(10_000);
  expect(calls.told).toEqual([true, false]);
  scope.end();
});
