/*
 * Checks how the strip is put together and how pushes alone change the lists of the store, with
 * the service replaced by a mock.
 */
import { create } from '@bufbuild/protobuf';
import { anyPack } from '@bufbuild/protobuf/wkt';
import { expect, test, vi } from 'vitest';
import { dispatchPush } from '#core/push/subscribe';
import { createScope } from '#core/scope';
import { OnlinePushSchema } from '#proto/friendship/online_pb';
import { type Attention, createWhoIsOn, stripOf } from './whoIsOn';

/**
 * Hoisted because vi.mock is moved above the imports and its factory needs this function by then.
 */
const unaryCall = vi.hoisted(() => vi.fn());
vi.mock('#core/rpc', () => ({ unaryCall }));

/**
 * Only kind and id are filled in, which is enough for stripOf, as it cuts and joins without
 * looking inside.
 */
const some = (kind: Attention['kind'], count: number) =>
  Array.from({ length: count }, (_, id) => ({ kind, id: BigInt(id + 1) }) as Attention);

// First row: 2 rooms, 15 friends and 3 followed make 20, cut to 11, which leaves 9 friends and
// nobody followed. Kinds that don't occur have no key.
test.each([
  [2, 15, 3, { room: 2, friend: 9 }],
  [0, 30, 3, { friend: 11 }],
  [12, 2, 9, { room: 2, friend: 2, followed: 3 }],
  [0, 0, 0, {}],
])('of %i rooms, %i friends and %i others home shows the best', (rooms, friends, followed, shown) => {
  const strip = stripOf(some('room', rooms), some('friend', friends), some('followed', followed));
  const counts: Record<string, number> = {};
  for (const { kind } of strip) counts[kind] = (counts[kind] ?? 0) + 1;
  expect(counts).toEqual(shown);
});

test('the followers of somebody who moves see it, and none of them asks the service', () => {
  const scope = createScope('home');
  const { rooms, friends, followed, follow } = createWhoIsOn(scope);
  // Nothing has been refreshed, so follow doesn't ask at once, and the test ends long before its
  // first interval.
  follow(scope);
  const move = (uid: bigint, isOnline: boolean, isFriend = false) =>
    dispatchPush(
      anyPack(OnlinePushSchema, create(OnlinePushSchema, { event: { case: 'onlineEvent', value: { uid, isOnline, isFriend } } })),
    );
  move(7n, true);
  move(8n, true, true);
  move(9n, true);
  move(7n, false);
  expect([friends.value, followed.value].map((people) => people.map(({ id }) => id))).toEqual([[8n], [9n]]);
  const tell = (name: 'channelOnline' | 'channelOffline', channelId: bigint) =>
    dispatchPush(anyPack(OnlinePushSchema, create(OnlinePushSchema, { event: { case: name, value: { channel: { channelId } } } })));
  tell('channelOnline', 3n);
  tell('channelOnline', 4n);
  tell('channelOffline', 3n);
  expect(rooms.value.map(({ id }) => id)).toEqual([4n]);
  expect(unaryCall).not.toHaveBeenCalled();
  scope.end();
});
