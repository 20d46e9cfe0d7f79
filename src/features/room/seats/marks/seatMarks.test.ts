/*
 * Tests the marks on seats without a service: a test ground stands in for the room, `tell` plays
 * its events and `seated` decides who sits. Timers are faked, so minutes of showing pass at once.
 * Each test builds its own ground and only the part it looks at.
 */
import { create } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { dispatchPush } from '#core/push/subscribe';
import { GiftPushMessageSchema } from '#proto/gift/pushes_pb';
import { createTestGround } from '../../testing';
import { createCharm } from './charm';
import { createCouples } from './couples';
import { createDraw } from './draw';
import { createGameIds } from './gameIds';

// `createGameIds` works out the time left from Date.now(), which the fake timers move along with
// the timeouts.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A room in which the people 1, 2 and 3 sit. */
function prepare() {
  const room = createTestGround();
  room.seated.value = [1n, 2n, 3n];
  return room;
}

test('a line between partners shows as long as it says, for both of them, and not for who has no seat', () => {
  const { ground, tell } = prepare();
  const { lineOf } = createCouples(ground);
  const show = (uid: bigint, coupleUid: bigint, seconds = 10n) =>
    tell({ case: 'onMicShowHeartbeatLine', value: { uid, coupleUid, showDuration: { seconds } } });
  // Neither of these may leave a line: 9n has no seat, and the other lasts zero seconds.
  show(9n, 3n);
  show(3n, 9n, 0n);
  expect(lineOf(3n)).toBeUndefined();
  show(1n, 2n);
  vi.advanceTimersByTime(9000);
  // Showing it again at 9 s starts the ten seconds anew. The line therefore still stands at 18 s
  // and ends at 19 s.
  show(1n, 2n);
  vi.advanceTimersByTime(9000);
  // The line is stored under 1n alone; for 2n it is found by its `coupleUid`.
  expect([lineOf(1n)?.coupleUid, lineOf(2n)?.uid]).toEqual([2n, 1n]);
  vi.advanceTimersByTime(1000);
  expect(lineOf(2n)).toBeUndefined();
});

test('the name in a game stands over the seat until the person leaves it, three minutes at most', () => {
  const { ground, seated, tell } = prepare();
  const { idOf } = createGameIds(ground);
  const say = (uid: bigint, copyString: string) =>
    tell({ case: 'channelImMessage', value: { sender: { uid }, message: { content: { case: 'gameId', value: { copyString } } } } });
  say(1n, 'first');
  say(2n, 'second');
  say(9n, 'no seat');
  vi.advanceTimersByTime(100_000);
  say(2n, 'newer');
  // Takes 1n off the seats, which must drop the name at once, long before its three minutes are
  // over.
  seated.value = seated.value.slice(1);
  expect([idOf(1n), idOf(2n), idOf(9n)]).toEqual([undefined, 'newer', undefined]);
  // 'newer' was told at 100 s, so it ends at 280 s, which is exactly now.
  vi.advanceTimersByTime(180_000);
  expect(idOf(2n)).toBeUndefined();
});

test('whoever comes back to a seat has no charm from before', () => {
  const { ground, seated } = prepare();
  const { charmOf } = createCharm(ground);
  const value = { channelId: ground.id, changeList: [1n, 2n].map((uid) => ({ uid, value: 70 })) };
  // Charm listens to the gift pushes themselves and not to room events, so `tell` would not reach
  // it.
  dispatchPush(anyPack(GiftPushMessageSchema, create(GiftPushMessageSchema, { event: { case: 'onMicCharmChange', value } })));
  expect(charmOf(1n)?.value).toBe(70);
  // The charm goes at this step, when 1n is missing from the seats. Coming back finds nothing to
  // restore.
  seated.value = [2n, 3n];
  seated.value = [2n, 3n, 1n];
  expect([charmOf(1n), charmOf(2n)?.value]).toEqual([undefined, 70]);
});

test('a draw names the seat as people read it: the first is the host’s', () => {
  const { chat, ground, tell } = prepare();
  createDraw(ground);
  tell({ case: 'channelBallot', value: { channelId: ground.id, micId: 2 } });
  // Longer than a draw among three can take: three rounds of 3 × 200, 3 × 250 and 3 × 300 ms, at
  // most two more steps of 300 ms, and 6000 ms at the chosen seat make 8850 ms.
  vi.advanceTimersByTime(20_000);
  expect(chat.notice).toHaveBeenCalledWith({ about: 'drawResult', position: 1 });
});
