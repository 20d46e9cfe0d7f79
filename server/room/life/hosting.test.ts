/*
 * Checks when a waiting guest is brought up to a seat, by asking for the hosts' turn at chosen
 * moments after the request. The first test fills a room owned by one of the world's people, so
 * that a seat must be given up; the second uses a room whose owner is a signed-in person. Both
 * share one service and its database.
 */
import { expect, test } from 'vitest';
import { Channel } from '#proto/channel/channel_pb';
import { createRandom } from '#server/base/random';
import { signedInPerson, useService } from '#server/testing';
import { whoIsIn } from '#server/world/life';
import { enterRoom } from '../presence';
import { createRoom, roomOf } from '../rooms';
import { takeSeat } from '../seats';
import { giveSeats } from './hosting';

const service = await useService({ world: 'still' });
const roomCalled = (name: string) => service.database.get<{ id: bigint }>('SELECT id FROM room WHERE name = ?', [name])!.id;
const isSeated = (uid: bigint) => Boolean(service.database.get('SELECT 1 FROM seat WHERE uid = ?', [uid]));

/** Lets the hosts have their turn, so long after now. */
const later = (seconds: number, roomId: bigint) =>
  giveSeats({ ...service, now: () => Date.now() + seconds * 1000 }, createRandom(1), whoIsIn(service, roomId));

test('who asks a host of the world for a seat has one within ten seconds, also where all were taken', async () => {
  const roomId = roomCalled('Tea and talk');
  // Takes only people who are in no room yet, and stops seating them once no seat is free.
  for (const { uid } of service.database.all<{ uid: bigint }>(
    'SELECT uid FROM world_person WHERE uid NOT IN (SELECT uid FROM presence) LIMIT 12',
  )) {
    enterRoom(service, roomOf(service, roomId), uid);
    const isFree = service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid IS NULL', [roomId]);
    if (isFree) takeSeat(service, roomId, uid, { byUid: roomOf(service, roomId).owner_uid });
  }
  // Proves that the room is full, apart from seats of kind 1; otherwise the guest could sit down
  // without anybody leaving.
  expect(service.database.get('SELECT 1 FROM seat WHERE room_id = ? AND uid IS NULL AND kind <> 1', [roomId])).toBeUndefined();
  const ana = signedInPerson(service, { nickname: 'Ana' }, { room: Channel });
  enterRoom(service, roomOf(service, roomId), ana.uid);
  await ana.room.joinWaitMicList({ channelId: roomId });
  // One second is under the 2.5 seconds a host waits, so the request is passed over; eight seconds
  // are past it.
  later(1, roomId);
  expect(isSeated(ana.uid)).toBe(false);
  later(8, roomId);
  expect(isSeated(ana.uid)).toBe(true);
});

test('real hosts decide by themselves', async () => {
  const [host, guest] = [signedInPerson(service), signedInPerson(service, {}, { room: Channel })];
  const roomId = createRoom(service, { ownerUid: host.uid, name: 'Mine', tabId: 106 });
  for (const { uid } of [host, guest]) enterRoom(service, roomOf(service, roomId), uid);
  await guest.room.joinWaitMicList({ channelId: roomId });
  // A minute is far beyond the wait, so only the check on the room's owner keeps the guest from
  // being seated.
  later(60, roomId);
  expect(isSeated(guest.uid)).toBe(false);
});
